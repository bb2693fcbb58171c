#pragma once
#include "test/support/recording_device.h"
#include "test/support/start_test.h"
#include "test/tours/translation.h"

namespace test {

/// Other conditions than those that the scripts are written for. Steps that fail are then reported and passed over.
struct TourConditions {
    std::string size, language;
};

/// Walks the whole game through a script against a fresh practice server. README.md lists the steps.
class Tour : public StartTest {
public:
    Tour(std::filesystem::path script, std::filesystem::path folder, TourConditions conditions = {})
        : script_(std::move(script)), folder_(std::move(folder)), conditions_(std::move(conditions)) {}

    /// Does one line of a script, such as "tap Start". Throws when it can't be done.
    void Do(const std::string& line);
    /// Does the script parts/NAME.txt.
    void DoPart(const std::string& name);
    /// Lets time pass until `done` holds; throws `otherwise` when the step's time is over.
    void WaitUntil(const std::function<bool()>& done, const std::string& otherwise);
    /// Does a line that may take so many seconds.
    void DoWithin(double seconds, const std::string& line);
    /// Whether a text on the screen contains this one, or a node of this name shows something.
    bool Sees(const std::string& text) const;
    /// Whether this text is a part of the label's, wherever its lines break.
    bool Says(const engine::Label& label, const std::string& text) const;
    /// What a text of the game may read in the language that the tour is played in; the likeliest first.
    std::vector<std::string> Translations(const std::string& words) const;
    void TakePicture(const std::string& name);
    /// Does a line of taps and saves each frame of the second after it.
    void Film(const std::string& name, const std::string& line);
    /// From now on, errors in the log that contain this text don't fail the tour.
    void AllowError(const std::string& text) { allowedErrors_.push_back(text); }
    /// The errors logged since the last call, but for the allowed ones.
    std::vector<std::string> TakeUnexpectedErrors();
    const std::filesystem::path& Folder() const { return folder_; }  // of the pictures and the log
    std::int64_t PlayerId() const;                                   // of who is signed in

    using StartTest::epoch, StartTest::log, StartTest::Restart, StartTest::server;
    RecordingDevice device;

private:
    void TestBody() override;
    void Play(const std::filesystem::path& script);
    void Touch(const std::string& line);
    void CheckLog();
    void ReportFailure(const std::string& what);

    std::filesystem::path script_, folder_;
    TourConditions conditions_;
    engine::Own<Translation> translation_;
    std::vector<std::string> allowedErrors_;
    int pictures_ = 0;
};

/// Adds a step to the scripts' words. Write it at namespace scope in any source of test/tours:
///
///     const TourStep kCoins("coins", [](Tour& tour, const std::string& amount) { ... });
///
/// The function gets the rest of the line, and throws when the step can't be done.
struct TourStep {
    using Function = std::function<void(Tour&, const std::string&)>;
    TourStep(const std::string& word, Function function);
};

/// The first word of a line, and the rest.
std::pair<std::string, std::string> SplitWord(const std::string& line);

}  // namespace test
