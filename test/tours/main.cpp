// tour SCRIPT FOLDER: plays one tour and leaves its pictures and its log in the folder.
#include "test/support/temp_folders.h"
#include "test/support/work_clock.h"
#include "test/tours/tour.h"

/// fontconfig keeps its pointers as distances, which the leak check can't follow.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    if (count != 3) {
        std::fputs("usage: tour SCRIPT FOLDER\n", stderr);
        return 2;
    }
    const std::filesystem::path script = words[1], folder = words[2];
    std::filesystem::create_directories(folder);
    setenv("PICTURES", folder.c_str(), 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    engine::Resources::AddRootsBesideProgram();
    test::GiveEachTestItsFolders();
    testing::RegisterTest("Tour", script.stem().c_str(), nullptr, nullptr, __FILE__, __LINE__,
                          [=] { return new test::Tour(script, folder); });
    test::UseSteppedWorkClock();
    return RUN_ALL_TESTS();
}
