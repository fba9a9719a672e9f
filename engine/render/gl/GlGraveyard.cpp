/*
 * Collects the names of driver objects that were dropped on other threads or in mid-frame, and
 * deletes them together in Free. Names of a display that has ended are discarded, as they went
 * with it.
 */
#include "engine/render/gl/GlGraveyard.h"

#include <GLES3/gl3.h>
#include <atomic>
#include <mutex>
#include <vector>

namespace Engine
{

namespace
{

struct Dead
{
    GlObject::Kind Kind;
    unsigned Name;
};

std::atomic<int> display = 0;
int lastDisplay = 0;
std::mutex mutex;
std::vector<Dead> dead; // of the present display

void Delete(const Dead& object)
{
    switch (object.Kind)
    {
    case GlObject::Kind::Buffer:
        glDeleteBuffers(1, &object.Name);
        break;
    case GlObject::Kind::Texture:
        glDeleteTextures(1, &object.Name);
        break;
    case GlObject::Kind::VertexArray:
        glDeleteVertexArrays(1, &object.Name);
        break;
    case GlObject::Kind::Framebuffer:
        glDeleteFramebuffers(1, &object.Name);
        break;
    case GlObject::Kind::Program:
        glDeleteProgram(object.Name);
        break;
    }
}

} // namespace

int GlGraveyard::Display()
{
    return display;
}

void GlGraveyard::BeginDisplay()
{
    // Counting on keeps handles of an earlier display from matching a later one.
    display = ++lastDisplay;
}

void GlGraveyard::EndDisplay()
{
    // Add compares the display under the same lock, so no old name can slip in after the list is
    // cleared.
    std::scoped_lock lock(mutex);
    display = 0;
    dead.clear();
}

void GlGraveyard::Add(GlObject::Kind kind, unsigned name, int itsDisplay)
{
    std::scoped_lock lock(mutex);
    if (itsDisplay == display) dead.push_back({kind, name});
}

void GlGraveyard::Free()
{
    // The list is taken over under the lock, but deleted outside it, so threads that drop handles
    // don't wait for the driver.
    std::vector<Dead> now;
    {
        std::scoped_lock lock(mutex);
        now.swap(dead);
    }
    for (const Dead& object : now)
        Delete(object);
}

} // namespace Engine
