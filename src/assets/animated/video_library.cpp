#include "assets/animated/video_library.h"

#include <dlfcn.h>

namespace assets {
namespace {

constexpr std::size_t kMaxAllocation = 32 << 20;  // bytes at once; the largest frame takes 27 MB

}  // namespace

VideoLibrary::VideoLibrary() {
    av_log_set_level(AV_LOG_QUIET);
    av_max_alloc(kMaxAllocation);
}

const VideoLibrary& VideoLibrary::Get() {
    static const VideoLibrary library;
    return library;
}

void* VideoLibrary::Open(const char* file) {
    if (void* library = dlopen(file, RTLD_LAZY | RTLD_LOCAL)) return library;
    throw std::runtime_error(std::string(file) + " is not installed");
}

/// Also finds the functions of the libraries that these two depend on.
void* VideoLibrary::Find(const char* function) const {
    for (void* library : {format_, scale_})
        if (void* address = dlsym(library, function)) return address;
    throw std::runtime_error(std::string("the video libraries lack ") + function);
}

}  // namespace assets
