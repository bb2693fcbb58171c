/*
 * Plays a script line by line against the running game and fails the test when a line can't be
 * done. Play reads the lines and Do sends each to a translated lookup, to a registered step or, if
 * no step has its word, to the engine's own scripts through Touch. Steps get the tour back and
 * wait through WaitUntil, which takes its limit from the shared `patience`. Failures travel as
 * exceptions: Play adds the script's name and line, then passes them on or, under other
 * conditions, reports them and continues. With a translation, Do and Says also accept the words of
 * the other language.
 */
#include "test/tours/tour.h"

#include "app/scenes/city_scene_loader.h"
#include "engine/app/script.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "test/support/text_faults.h"
#include "test/tours/frame_log.h"

namespace test {
namespace {

// kStepSeconds is also the border at which WaitUntil turns to long frames.
constexpr double kStepSeconds = 30, kLongestMotion = 3;
/// Long waits take the longest frames that the game takes on a slow phone.
constexpr double kFrame = 1.0 / 30, kLongFrame = 0.1;

// The map is built on the first call, because TourStep constants in several sources register
// themselves before main, in an order that C++ leaves open between sources.
std::map<std::string, TourStep::Function>& Steps() {
    static std::map<std::string, TourStep::Function> steps;
    return steps;
}

bool IsVisible(const engine::Graphic* graphic) { return graphic->color.a > 0 && graphic->OnScreen(); }

// Adds to a failure what could be seen: texts as " [Start]", controls as " Buy/PurchaseButton",
// the parent's name first. A control counts when some graphic in its node is visible.
std::string DescribeScreen() {
    std::string texts, controls;
    for (auto* label : engine::World::Get().FindAll<engine::Label>())
        if (IsVisible(label) && !label->Text().empty()) texts += " [" + label->Text() + "]";
    for (auto* control : engine::World::Get().FindAll<engine::Selectable>())
        if (std::ranges::any_of(control->GetNode().FindAll<engine::Graphic>(false), IsVisible))
            controls += " " + control->GetNode().Parent()->name + "/" + control->GetNode().name;
    return "\ntexts:" + texts + "\ncontrols:" + controls;
}

}  // namespace

TourStep::TourStep(const std::string& word, Function function) {
    // emplace keeps the first step of a word and returns false for a second. Thrown while
    // namespace constants are set up, this ends the program before a tour starts.
    if (!Steps().emplace(word, std::move(function)).second) throw std::logic_error("two steps are called " + word);
}

// Blanks around both parts go, also the "\r" of a Windows line end, while those inside the rest
// stay: "  tap  Start now \r" gives "tap" and "Start now". A blank line gives two empty strings;
// there find_last_not_of returns npos, and npos + 1 is 0.
std::pair<std::string, std::string> SplitWord(const std::string& line) {
    std::istringstream words(line);
    std::string word, rest;
    std::getline(words >> word >> std::ws, rest);
    return {word, rest.substr(0, rest.find_last_not_of(" \t\r") + 1)};
}

void Tour::TestBody() {
    patience = kStepSeconds;
    device.granted = {engine::Device::Permission::Microphone};  // as on a desktop
    if (!conditions_.size.empty()) Do("size " + conditions_.size);
    if (!conditions_.language.empty()) translation_ = engine::Make<Translation>(conditions_.language);
    try {
        Play(script_);
    } catch (const std::exception& error) {
        ReportFailure(error.what());
    }
    // Failures of the script are caught above, so the log is written after a failed tour too.
    std::ofstream(folder_ / "log.txt") << log;
}

void Tour::Play(const std::filesystem::path& script) {
    std::ifstream file(script);
    if (!file) throw std::runtime_error("can't read " + script.string());
    int number = 0;
    for (std::string line; std::getline(file, line);) {
        const std::string place = fmt::format("{}:{}: ", script.filename().string(), ++number);
        try {
            FrameLog::Begin(place + line);
            Do(line);
            CheckLog();
        } catch (const std::exception& error) {
            const std::string what = place + line + "\n" + error.what();
            // Without other conditions, the first failure ends the tour. When it happens in a
            // part, the `do` line that called the part puts its own place in front, so the message
            // reads from the outer script to the inner one.
            if (conditions_.size.empty() && conditions_.language.empty()) throw std::runtime_error(what);
            ReportFailure(what);
        }
    }
}

void Tour::Do(const std::string& line) {
    const auto [word, rest] = SplitWord(line);
    if (word.empty() || word.starts_with('#')) return;
    // In UTF-8, letters outside ASCII consist of bytes from 0x80 on, so English node names are
    // never translated. The bytes are taken as unsigned because a plain char may be negative.
    const bool isPersian = std::ranges::any_of(rest, [](unsigned char letter) { return letter >= 0x80; });
    if (translation_ && isPersian && (word == "tap" || word == "see")) {
        const auto candidates = translation_->Of(rest);
        // `finds` leaves the first candidate on the screen here. WaitUntil throws if none comes,
        // so `shown` can be dereferenced after it.
        auto shown = candidates.end();
        const auto finds = [&] {
            shown = std::ranges::find_if(candidates, [this](auto& text) { return Sees(text); });
            return shown != candidates.end();
        };
        WaitUntil(finds, "no translation of it came");
        if (word == "see") return;
        return Touch("tap " + *shown);
    }
    // Here only exact translations are tried. The looser candidates of Of may belong to other
    // texts that are rightly on the screen, and would make the step fail.
    if (translation_ && isPersian && (word == "gone" || word == "absent")) {
        for (const std::string& text : translation_->Exactly(rest))
            Steps().at(word)(*this, text);
        return;
    }
    // "launch" is tested before the registered steps, so a TourStep of that name would not be
    // reached. An unknown word isn't an error yet: Touch hands the whole line to the engine.
    if (word == "launch") return Launch();
    if (auto step = Steps().find(word); step != Steps().end()) return step->second(*this, rest);
    Touch(line);
}

void Tour::Touch(const std::string& line) {
    const auto touch = engine::PlayScript({{0, line}});
    WaitUntil([&] { return touch.Done(); }, "the step doesn't end");
    // This isn't a coroutine, so the result is taken by hand, and only once the script is done.
    touch.await_resume();
    RunFor(0.5, kFrame);  // as a hand takes
}

// The folder is that of the tour's main script, even when a part calls another part: "do login" in
// either reads parts/login.txt next to the main script.
void Tour::DoPart(const std::string& name) { Play(script_.parent_path() / "parts" / (name + ".txt")); }

void Tour::WaitUntil(const std::function<bool()>& done, const std::string& otherwise) {
    // A wait of 60 seconds takes about 600 long frames instead of 1800 short ones. Exactly 30
    // seconds still uses short ones.
    if (!test::RunUntil(done, patience, patience > kStepSeconds ? kLongFrame : kFrame))
        throw std::runtime_error(otherwise);
}

void Tour::DoWithin(double seconds, const std::string& line) {
    const double before = std::exchange(patience, seconds);
    Do(line);
    patience = before;
}

bool Tour::Says(const engine::Label& label, const std::string& text) const {
    // A label that reads "Buy\nnow" has to match "Buy now", so line breaks become spaces in a
    // copy.
    std::string words = label.Text();
    std::ranges::replace(words, '\n', ' ');
    if (!translation_) return words.find(text) != std::string::npos;
    // Other languages than Persian are drawn with Latin digits, whichever the text has.
    return engine::utf8::LatinDigits(words).find(engine::utf8::LatinDigits(text)) != std::string::npos;
}

bool Tour::Sees(const std::string& text) const {
    for (auto* label : world.FindAll<engine::Label>())
        if (Says(*label, text) && IsVisible(label)) return true;
    if (!std::isalpha(static_cast<unsigned char>(text[0]))) return false;  // nodes have English names
    // A node's name alone isn't enough: some graphic in it must be visible.
    return std::ranges::any_of(engine::FindNodes(text), [](auto* node) {
        return std::ranges::any_of(node->template FindAll<engine::Graphic>(false), IsVisible);
    });
}

void Tour::TakePicture(const std::string& name) {
    WaitUntil([this] { return !world.Find<app::CitySceneLoader>(); }, "the curtain stays closed");
    Settle();
    // The result is ignored on purpose of the flow: after three seconds the picture is taken even
    // if faults remain.
    RunUntil([] { return TextFaults().empty(); }, kLongestMotion);  // texts may still be sliding in
    FrameLog::Begin("still: " + name);
    if (FrameLog::IsOn()) RunFor(0.5, kFrame);
    ++pictures_;
    engine::App::Picture();  // what has come to rest is drawn sharply from its second frame on
    // The zero keeps names in order up to 99: the seventh picture, "shop", becomes "07_shop".
    Picture(fmt::format("{}{}_{}", pictures_ < 10 ? "0" : "", pictures_, name));
}

// The line goes straight to the engine, not through Do, so registered steps and translations don't
// apply to it. Sixty frames of 1/60 second are saved as NAME_00.png to NAME_59.png, and a line
// that takes longer than this second throws after they are written.
void Tour::Film(const std::string& name, const std::string& line) {
    constexpr int kFrames = 60;
    const auto touch = engine::PlayScript({{0, line}});
    for (int frame = 0; frame < kFrames; ++frame) {
        RunFor(1.0 / kFrames, 1.0 / kFrames);
        std::ofstream(folder_ / fmt::format("{}_{:02}.png", name, frame), std::ios::binary)
            << engine::App::Picture()->Png();
    }
    if (!touch.Done()) throw std::runtime_error("the step doesn't end");
    touch.await_resume();
}

std::vector<std::string> Tour::Translations(const std::string& words) const {
    return translation_ ? translation_->Of(words) : std::vector{words};
}

std::int64_t Tour::PlayerId() const { return std::stoll(foundation::Data<foundation::ID>()); }

// An error is allowed when it contains one of the allowed texts. Play checks the log after each
// line, so `allow` has to stand before the line that logs the error.
std::vector<std::string> Tour::TakeUnexpectedErrors() {
    auto logged = TakeErrors();
    std::erase_if(logged, [this](auto& error) {
        return std::ranges::any_of(allowedErrors_, [&](auto& text) { return error.find(text) != error.npos; });
    });
    return logged;
}

void Tour::CheckLog() {
    if (const auto logged = TakeUnexpectedErrors(); !logged.empty()) throw std::runtime_error("logged: " + logged[0]);
}

void Tour::ReportFailure(const std::string& what) {
    // ADD_FAILURE marks the test as failed without leaving it, so a tour can report several
    // failures. Each one overwrites failed.png, which ends up showing the last.
    ADD_FAILURE() << what << DescribeScreen();
    std::ofstream(folder_ / "failed.png", std::ios::binary) << engine::App::Picture()->Png();
}

}  // namespace test
