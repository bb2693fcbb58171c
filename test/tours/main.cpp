// tour SCRIPT... FOLDER: plays tours one after the other and leaves their pictures and logs in the folder.
//   --frames         also draws every frame, and writes how long they took into frames.txt
//   --memory         does so too, and writes how many megabytes the program takes after each tour into memory.txt
//   --size 1280x800  on a screen of this size, and
//   --language en    in this language: a tour then goes on after steps that fail
#include "test/support/temp_folders.h"
#include "test/support/work_clock.h"
#include "test/tours/frame_log.h"
#include "test/tours/tour.h"

/// fontconfig keeps its pointers as distances, which the leak check can't follow.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }

namespace {

/// What the program and the practice server inside it take from the machine.
class MemoryLog final : public testing::EmptyTestEventListener {
public:
    explicit MemoryLog(const std::filesystem::path& file) : file_(file) {}
    void OnTestEnd(const testing::TestInfo& tour) override {
        constexpr double kPage = 4096, kMegabyte = 1e6;
        std::size_t all = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> all >> resident;
        file_ << std::lround(double(resident) * kPage / kMegabyte) << ' ' << tour.name() << std::endl;
    }

private:
    std::ofstream file_;
};

}  // namespace

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    std::map<std::string, std::string> options;
    bool timesFrames = false, weighs = false;
    std::vector<std::string> files;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--frames")
            timesFrames = true;
        else if (word == "--memory")
            weighs = true;
        else if ((word == "--size" || word == "--language") && i + 1 < count)
            options[word] = words[++i];
        else
            files.push_back(word);
    }
    if (files.size() < 2) {
        std::fputs("usage: tour [--frames] [--memory] [--size 1280x800] [--language en] SCRIPT... FOLDER\n", stderr);
        return 2;
    }
    const std::filesystem::path folder = files.back();
    files.pop_back();
    std::filesystem::create_directories(folder);
    setenv("PICTURES", folder.c_str(), 1);
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    engine::Resources::AddRootsBesideProgram();
    test::GiveEachTestItsFolders();
    for (const std::filesystem::path script : files)
        testing::RegisterTest("Tour", script.stem().c_str(), nullptr, nullptr, __FILE__, __LINE__, [=]() mutable {
            return new test::Tour(script, folder, {options["--size"], options["--language"]});
        });
    if (weighs) testing::UnitTest::GetInstance()->listeners().Append(new MemoryLog(folder / "memory.txt"));
    std::optional<test::FrameLog> frames;
    if (timesFrames || weighs)
        frames.emplace(folder / "frames.txt");
    else
        test::UseSteppedWorkClock();
    return RUN_ALL_TESTS();
}
