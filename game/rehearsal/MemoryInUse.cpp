/*
 * Asks Linux and glibc how much memory the process uses, in millions of bytes.
 */
#include "game/rehearsal/MemoryInUse.h"

#include <fstream>
#include <malloc.h>
#include <unistd.h>

namespace KV
{

double MemoryInUse()
{
    // Hands free heap pages back first, or they would count as resident.
    malloc_trim(0);
    long all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / 1e6;
}

double MemoryHeld()
{
    const struct mallinfo2 heap = mallinfo2();
    // hblkhd adds the blocks that were mmapped one by one, which uordblks leaves out.
    return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
}

} // namespace KV
