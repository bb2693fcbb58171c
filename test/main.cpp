#include <gtest/gtest.h>

#include "engine/kernel/resources.h"
#include "test/support/temp_folders.h"
#include "test/support/work_clock.h"

/// fontconfig keeps its pointers as distances, which the leak check can't follow.
/// libsrt, which libavformat brings along, never frees a block that it allocates when it is loaded.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig\nleak:libsrt"; }

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    engine::Resources::AddRootsBesideProgram();
    test::GiveEachTestItsFolders();
    test::UseSteppedWorkClock();
    return RUN_ALL_TESTS();
}
