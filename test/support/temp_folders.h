#pragma once
#include "engine/device/store.h"

namespace test {

/// Empty folders of their own for preferences, secrets and files; gone with everything in them at the end. Every test
/// has such folders without asking; make one to start over, or to look at the files.
class TempFolders {
public:
    TempFolders();
    ~TempFolders();
    std::filesystem::path Persistent() const { return root_ / "data"; }
    std::filesystem::path Cache() const { return root_ / "cache"; }

private:
    std::filesystem::path root_, oldPersistent_, oldCache_;
};

void GiveEachTestItsFolders();  // called once, before the tests run

}  // namespace test
