// tour SCRIPT FOLDER: plays one tour and leaves its pictures and its log in the folder.
//   --frames         also draws every frame, and writes how long they took into frames.txt
//   --size 1280x800  on a screen of this size, and
//   --language en    in this language: a tour then goes on after steps that fail
#include "test/support/temp_folders.h"
#include "test/support/work_clock.h"
#include "test/tours/frame_log.h"
#include "test/tours/tour.h"

/// fontconfig keeps its pointers as distances, which the leak check can't follow.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    std::map<std::string, std::string> options;
    bool timesFrames = false;
    std::vector<std::string> files;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--frames")
            timesFrames = true;
        else if ((word == "--size" || word == "--language") && i + 1 < count)
            options[word] = words[++i];
        else
            files.push_back(word);
    }
    if (files.size() != 2) {
        std::fputs("usage: tour [--frames] [--size 1280x800] [--language en] SCRIPT FOLDER\n", stderr);
        return 2;
    }
    const std::filesystem::path script = files[0], folder = files[1];
    std::filesystem::create_directories(folder);
    setenv("PICTURES", folder.c_str(), 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    engine::Resources::AddRootsBesideProgram();
    test::GiveEachTestItsFolders();
    testing::RegisterTest("Tour", script.stem().c_str(), nullptr, nullptr, __FILE__, __LINE__, [=]() mutable {
        return new test::Tour(script, folder, {options["--size"], options["--language"]});
    });
    std::optional<test::FrameLog> frames;
    if (timesFrames)
        frames.emplace(folder / "frames.txt");
    else
        test::UseSteppedWorkClock();
    return RUN_ALL_TESTS();
}
