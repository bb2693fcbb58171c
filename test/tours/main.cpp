// tour SCRIPT FOLDER: plays one tour and leaves its pictures and its log in the folder.
// tour --frames SCRIPT FOLDER: also draws every frame and writes how long they took into frames.txt.
#include "test/support/temp_folders.h"
#include "test/support/work_clock.h"
#include "test/tours/frame_log.h"
#include "test/tours/tour.h"

/// fontconfig keeps its pointers as distances, which the leak check can't follow.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    const bool timesFrames = count == 4 && std::string_view(words[1]) == "--frames";
    if (timesFrames) {
        --count;
        ++words;
    }
    if (count != 3) {
        std::fputs("usage: tour [--frames] SCRIPT FOLDER\n", stderr);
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
    std::optional<test::FrameLog> frames;
    if (timesFrames)
        frames.emplace(folder / "frames.txt");
    else
        test::UseSteppedWorkClock();
    return RUN_ALL_TESTS();
}
