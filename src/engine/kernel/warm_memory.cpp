#include "engine/kernel/warm_memory.h"

#include <malloc.h>
#include <sys/mman.h>

#include <atomic>
#include <cstdlib>
#include <mutex>
#include <thread>

namespace engine {
namespace {

constexpr std::size_t kBlock = 4 << 20, kPage = 4096;

/// Whether all pages of the block have been touched before.
bool IsWarm(char* block) {
    const std::size_t start = kPage - reinterpret_cast<std::uintptr_t>(block) % kPage;
    std::array<unsigned char, kBlock / kPage - 1> pages{};
    if (mincore(block + start, pages.size() * kPage, pages.data()) != 0) return false;
    return std::ranges::all_of(pages, [](unsigned char page) { return page & 1; });
}

/// One touch is enough for a large page. Such a page may also lie across two blocks.
void PreferLargePages(char* block) {
    const std::size_t before = reinterpret_cast<std::uintptr_t>(block) % kPage;
    madvise(block - before, kBlock + kPage, MADV_HUGEPAGE);
}

/// Blocks up to `largest` bytes come from the heap, at whose end up to `free` bytes stay free.
void SetHeap(int largest, int free) {
    mallopt(M_ARENA_MAX, 1);  // what threads take from heaps of their own hardly comes back
    mallopt(M_MMAP_THRESHOLD, largest);
    mallopt(M_TRIM_THRESHOLD, free);
}

/// Large blocks come from the heap too, and what is freed stays there; or neither.
void KeepFreeMemory(bool keeps) {
    static std::optional<bool> kept;
    if (std::exchange(kept, keeps) == keeps) return;
    constexpr int kMostThatTheLibraryAllows = 32 << 20;
    if (keeps) return SetHeap(kMostThatTheLibraryAllows, 256 << 20);
    SetHeap(128 << 10, 2 << 20);
    malloc_trim(0);
}

}  // namespace

bool WarmMemory(std::size_t room, std::size_t bytes) {
    constexpr std::size_t kLittleRoom = 80 << 20;
    static std::atomic<bool> atWork = false;
    KeepFreeMemory(room > kLittleRoom);
    if (room <= kLittleRoom) return true;
    if (atWork.exchange(true)) return false;
    std::vector<char*> blocks;
    for (std::size_t size = 0; size < bytes; size += kBlock)
        if (void* block = std::malloc(kBlock)) blocks.push_back(static_cast<char*>(block));
    std::erase_if(blocks, [](char* block) {
        const bool isWarm = IsWarm(block);
        if (isWarm) std::free(block);  // at once, since the next frame may need it
        return isWarm;
    });
    if (blocks.empty()) {
        atWork = false;
        return true;
    }
    for (char* block : blocks)
        PreferLargePages(block);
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
