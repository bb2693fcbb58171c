#include "test/support/temp_folders.h"

#include <unistd.h>

#include <gtest/gtest.h>

#include "engine/kernel/chance.h"

namespace test {

TempFolders::TempFolders() : oldPersistent_(engine::Folders::Persistent()), oldCache_(engine::Folders::Cache()) {
    static int count = 0;
    // In memory where the system has such a folder: nobody waits for a disk.
    auto place =
        access("/dev/shm", W_OK) == 0 ? std::filesystem::path("/dev/shm") : std::filesystem::temp_directory_path();
    root_ = place / (fmt::format("game-test-{}-{}", getpid(), ++count));
    std::filesystem::remove_all(root_);  // a killed run may have had the same process number
    engine::Folders::Set(Persistent(), Cache());
}

TempFolders::~TempFolders() {
    engine::Folders::Set(oldPersistent_, oldCache_);
    std::error_code none;
    std::filesystem::remove_all(root_, none);
}

void GiveEachTestItsFolders() {
    struct Listener : testing::EmptyTestEventListener {
        void OnTestStart(const testing::TestInfo&) override {
            folders.emplace();
            engine::Chance().seed(1);  // each run takes the same course
        }
        void OnTestEnd(const testing::TestInfo&) override { folders.reset(); }
        std::optional<TempFolders> folders;
    };
    testing::UnitTest::GetInstance()->listeners().Append(new Listener);
}

}  // namespace test
