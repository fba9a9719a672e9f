#pragma once

#include <cstddef>
#include <pthread.h>

/// While this lives, nobody gets a thread, not even root: there is no room for such a stack.
class RefusedThreads
{
public:
    RefusedThreads()
    {
        pthread_getattr_default_np(&before);
        pthread_attr_t demands;
        pthread_attr_init(&demands);
        pthread_attr_setstacksize(&demands, std::size_t(1) << 50);
        pthread_setattr_default_np(&demands);
        pthread_attr_destroy(&demands);
    }

    ~RefusedThreads()
    {
        pthread_setattr_default_np(&before);
        pthread_attr_destroy(&before);
    }

    RefusedThreads(const RefusedThreads&) = delete;
    RefusedThreads& operator=(const RefusedThreads&) = delete;

private:
    pthread_attr_t before;
};
