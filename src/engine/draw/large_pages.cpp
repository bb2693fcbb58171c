/*
 * Rounds the start up and the end down to multiples of 2 MiB and asks for huge pages between them,
 * if anything is left.
 */
#include "engine/draw/large_pages.h"

#include <sys/mman.h>

#include <cstdint>

namespace engine {

void UseLargePages(void* memory, std::size_t bytes) {
    constexpr std::uintptr_t kPage = 2 << 20;
    const auto start = reinterpret_cast<std::uintptr_t>(memory), end = (start + bytes) / kPage * kPage,
               begin = (start + kPage - 1) / kPage * kPage;
    if (begin < end) madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
}

}  // namespace engine
