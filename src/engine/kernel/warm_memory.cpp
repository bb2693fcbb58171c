#include "engine/kernel/warm_memory.h"

#include <malloc.h>

#include <cstdlib>
#include <thread>

namespace engine {

void WarmMemory(std::size_t bytes) {
    constexpr std::size_t kBlock = 4 << 20, kPage = 4096;
    constexpr int kLargestHeapBlock = 32 << 20;  // the most that the C library allows
    static bool done = false;
    if (std::exchange(done, true)) return;
    mallopt(M_ARENA_MAX, 1);  // what threads take from heaps of their own hardly comes back
    mallopt(M_MMAP_THRESHOLD, kLargestHeapBlock);
    mallopt(M_TRIM_THRESHOLD, int(2 * bytes));
    std::vector<char*> blocks;
    for (std::size_t size = 0; size < bytes; size += kBlock)
        if (void* block = std::malloc(kBlock)) blocks.push_back(static_cast<char*>(block));
    std::thread([blocks = std::move(blocks)] {
        for (char* block : blocks) {
            for (std::size_t at = 0; at < kBlock; at += kPage)
                static_cast<volatile char*>(block)[at] = 0;
            std::free(block);
        }
    }).detach();
}

}  // namespace engine
