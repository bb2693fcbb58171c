#include "engine/kernel/warm_memory.h"

#include <malloc.h>

#include <atomic>
#include <cstdlib>
#include <mutex>
#include <thread>

namespace engine {
namespace {

/// Large blocks come from the heap too, and what is freed stays there.
void KeepHeap() {
    constexpr int kLargestHeapBlock = 32 << 20;  // the most that the C library allows
    constexpr int kMostFreeAtEnd = 256 << 20;
    mallopt(M_ARENA_MAX, 1);  // what threads take from heaps of their own hardly comes back
    mallopt(M_MMAP_THRESHOLD, kLargestHeapBlock);
    mallopt(M_TRIM_THRESHOLD, kMostFreeAtEnd);
}

}  // namespace

bool WarmMemory(std::size_t bytes) {
    constexpr std::size_t kBlock = 4 << 20, kPage = 4096;
    static std::once_flag kept;
    static std::atomic<bool> atWork = false;
    std::call_once(kept, KeepHeap);
    if (atWork.exchange(true)) return false;
    std::vector<char*> blocks;
    for (std::size_t size = 0; size < bytes; size += kBlock)
        if (void* block = std::malloc(kBlock)) blocks.push_back(static_cast<char*>(block));
    std::thread([blocks = std::move(blocks)] {
        for (char* block : blocks) {
            for (std::size_t at = 0; at < kBlock; at += kPage)
                static_cast<volatile char*>(block)[at] = 0;
            std::free(block);
        }
        atWork = false;
    }).detach();
    return true;
}

}  // namespace engine
