// `roam SEED MOVES`: a player who does things at random while the server fails at random.
#include "app/scenes/city_scene_loader.h"
#include "engine/app/script.h"
#include "engine/kernel/url.h"
#include "engine/link/http.h"
#include "social/clans/screens/page/clan_page_presenter.h"
#include "test/tours/tour.h"
#include "ui/texts/message_popup_texts.h"

namespace test {
namespace {

using engine::Json;
using engine::Node;
using engine::Vec2;

// Seconds per frame. It is also the pause between the parts of a gesture, so that the game sees
// them in different frames.
constexpr double kRoamFrame = 0.1;
constexpr int kMovesOfARound = 80;  // after each round the back key must lead home
// These bounds keep a walk from going on forever in a place that it can't leave; reaching one
// leads to a restart.
constexpr int kMostBackPresses = 25, kMostMovesToLeaveAScene = 400, kMostIdleMoves = 40;
constexpr double kLongestCurtain = 20;
constexpr int kFramesToComeToRest = 30;  // without time passing: messages arrive, scenes finish loading
constexpr std::size_t kTrailLength = 4;

// Each entry is the tail of a `fail CALL = xN` step, which Sabotage puts together.
const std::vector<std::string> kFaults = {"500 server_error",
                                          "503 unavailable",
                                          "400 invalid",
                                          "403 forbidden",
                                          "404 not_found",
                                          "429 throttled",
                                          "late 2",
                                          "late 6",
                                          "late 20",
                                          "garbage",
                                          "drop",
                                          "401 token_not_valid access",
                                          "answer {}",
                                          "answer []",
                                          "answer null",
                                          R"(answer {"count": 1, "results": [{}]})",
                                          "answer [{}]",
                                          "late 4 garbage",
                                          "late 3 500 server_error"};

const std::vector<std::string> kPages = {"Home", "Shop", "Friends", "Clan", "Ranking", "Chat"};

const std::vector<std::string> kPlainWords = {"سلام", "شب‌های تهران", "نگار", "abc"};
// Texts that strain a field: numbers, one of them too big for 64 bits, blanks, letters outside the
// basic plane, markup, format signs, and a word of 300 letters.
const std::vector<std::string> kOddWords = {
    "7",    "106",        "09123456789", "-1",       "99999999999999999999", "   ",
    "😀🎭", "<b>{0}</b>", "%s'\"\\/?&#", "<color=#", std::string(300, 'w')};

/// How the game reports a failed request or a response that it can't use. Any other error in the log is a finding.
const std::vector<std::string> kFaultReports = {
    "[SERVER ERROR]:", "[VornServerConnection]: ", "the server's configuration: expected",
    "the server's configuration, ", "Parsing Server Response to Supposed ResponseBody Failed",
    "an item of a list was left out: ", "A shop package was left out: ", "A received gift was left out: ",
    "Couldn't Get Ad Network Policy", "[StarterPack] Invalid color theme ", "no picture is configured for the currency",
    "a discount needs two prices", "[seasonPass]: the user model refresh after subscribing failed",
    // The screen that asked was closed before the failure came.
    "task that nobody awaited: Chat API failed", "task that nobody awaited: Clan chat request failed",
    "task that nobody awaited: Game bridge request failed"};

/// The same for all rows of a list.
std::string KindOfControl(const Node& node) {
    // Digits are dropped, so "List/Row12/Button" and "List/Row3/Button" share one count. The
    // letter is taken as unsigned because std::isdigit is undefined for negative values, which the
    // bytes of non-ASCII names can be.
    std::string path = node.Path();
    std::erase_if(path, [](unsigned char letter) { return std::isdigit(letter); });
    return path;
}

Vec2 MiddleOnScreen(const Node& node) { return engine::LocalToScreen(node, node.rect.Local().Center()); }

bool FingerReaches(const Node& node) {
    const Vec2 middle = MiddleOnScreen(node);
    if (!engine::Area{0, 0, double(engine::Screen::width), double(engine::Screen::height)}.Contains(middle))
        return false;
    if (auto* control = node.Find<engine::Selectable>(); control && !control->Interactable()) return false;
    // The topmost graphic at that point must lead up to the node's own press handler. If something
    // else lies over the control, the tap would go there, and the control doesn't count as
    // reachable.
    const engine::Graphic* hit = engine::GraphicAt(middle);
    return hit && hit->GetNode().FindAbove<engine::PressHandler>() == node.Find<engine::PressHandler>();
}

bool LooksLikeAWayOut(const Node& node) {
    if (node.Path().starts_with("Meta/Front/")) return true;  // the bars above and below every page
    return std::ranges::any_of(std::array{"Close", "Back", "Cancel", "Shade", "Exit"},
                               [&](const char* word) { return node.name.find(word) != node.name.npos; });
}

std::string ActiveScene() { return engine::World::Get().ActiveScene(); }
bool IsInMenus() { return ActiveScene() == "Meta"; }
bool IsInMatch() { return ActiveScene() == "ServerAuthoritativeGameplay" || ActiveScene() == "VidiDarodOvuridOdar"; }

// Gathers pointers to the value and all that is nested in it, the children before their parent.
// Replacing a list or map ends the life of what it held, so the pointers must be gathered anew
// after a change.
void CollectValues(Json& value, std::vector<Json*>& values) {
    if (value.IsList())
        for (Json& item : value.MutableItems())
            CollectValues(item, values);
    if (value.IsMap())
        for (auto& member : value.MutableMembers())
            CollectValues(member.second, values);
    values.push_back(&value);
}

/// What may stand in the place of a value and still get past a parser.
std::vector<Json> OddValuesLike(const Json& value) {
    // The answers keep close to the old type: true becomes false, a number may become null, 0, -1,
    // 77 or two billion, which still fits 32 signed bits. A list turns into null or an empty list;
    // a map, and null itself, into null or an empty map.
    if (value.IsBool()) return {Json(!value.Bool())};
    if (value.IsNumber()) return {Json(), Json(0), Json(-1), Json(77), Json(2'000'000'000)};
    if (value.IsString()) return {Json(), Json(""), Json("odd"), Json("-1")};
    return {Json(), value.IsList() ? Json::Array() : Json::Object()};
}

// Walks through the game by lot. Roam alternates faults and moves and regularly demands a way
// home; Pass lets time run and turns unexpected log errors into findings. All lots come from one
// generator, so an added or dropped draw changes the whole walk that a seed stands for.
class Roamer {
public:
    // To be set before Roam; Sabotage then alters real responses instead of choosing from kFaults.
    bool twistsResponses = false;

    // The reports that faults are known to cause are allowed up front. The diary is appended to,
    // so several walks in one folder share it.
    Roamer(Tour& tour, unsigned seed) : tour_(tour), random_(seed), diary_(tour.Folder() / "roam.txt", std::ios::app) {
        for (auto& report : kFaultReports)
            tour.AllowError(report);
    }

    void Roam(int moves) {
        for (int move = 1; move <= moves; ++move) {
            if (OneIn(7)) Sabotage();
            Move();
            // With 200 moves, the way home is sought after moves 80, 160 and 200, and a page is
            // chosen after 80 and 160. The last move opens no page, so the walk ends with GoHome.
            if (move % kMovesOfARound == 0 || move == moves) GoHome();
            if (move % kMovesOfARound == 0 && move < moves) TapOnTheBar(AnyOf(kPages));
        }
        Note(fmt::format("tapped {} kinds of control", taps_.size()));
    }

private:
    // The standard distributions differ between libraries; a seed must mean the same everywhere.
    std::size_t Below(std::size_t limit) { return random_() % limit; }
    bool OneIn(std::size_t times) { return Below(times) == 0; }
    // Lies strictly between 0 and 1, as 1 is added below and 2 above. ChooseControl takes its
    // logarithm, which would be infinite at 0.
    double Share() { return (random_() + 1.0) / (std::mt19937::max() + 2.0); }
    // The list must not be empty, as Below would divide by zero. The result refers into the list,
    // so a temporary list may be used just within the same expression.
    template <class T> const T& AnyOf(const std::vector<T>& items) { return items[Below(items.size())]; }
    // The braces fix the order of the two draws, x before y, which a function call's arguments
    // wouldn't.
    Vec2 AnyPlace() { return {Share() * engine::Screen::width, Share() * engine::Screen::height}; }

    /// Written at once, so that it is there after a crash.
    void Note(const std::string& line) {
        diary_ << int(engine::Loop::Get().real.now) << ' ' << line << std::endl;
        tour_.log += "\n> " + line;
    }
    void Do(const std::string& step) {
        Note(step);
        tour_.Do(step);
    }
    /// Fails the tour, but goes on: a long run should bring all that it finds.
    void Report(const std::string& finding) {
        Note("FOUND " + finding);
        // A finding that comes again is noted in the diary again, but fails the tour just once.
        if (findings_.insert(finding).second) ADD_FAILURE() << finding;
    }
    void Pass(double seconds) {
        RunFor(seconds, kRoamFrame);
        for (auto& error : tour_.TakeUnexpectedErrors())
            Report("logged: " + error);
    }

    // One call in four mends instead, and of the others one in 25 cuts the connection. What
    // remains sets up a fault, in about half the cases for a call the game has already made,
    // otherwise for "*".
    void Sabotage() {
        if (OneIn(4)) return Mend();
        if (OneIn(25)) return Do("offline");
        if (twistsResponses) return TwistResponses();
        const auto calls = tour_.server.Calls();
        std::string call = "*";
        if (!calls.empty() && OneIn(2)) {
            auto& known = AnyOf(calls);
            call = known.method + " " + known.path;
        }
        const std::string times = "x" + std::to_string(1 + Below(3));
        Do("fail " + call + " = " + times + " " + AnyOf(kFaults));
    }

    /// Repeats some of the game's queries, and makes the server answer them like that but for a few odd values.
    void TwistResponses() {
        // Keyed by path, so a query made several times is kept once, with its last request.
        std::map<std::string, practice::WebRequest> queries;
        for (auto& call : tour_.server.Calls())
            if (call.method == "GET" && call.path.starts_with("/api/")) queries[call.path] = call.request;
        for (auto& [route, request] : queries) {
            if (!OneIn(5)) continue;
            Json response = Repeat(request);
            if (response.Size() == 0) continue;
            // One to five twists. The values are collected again for each, since the one before
            // may have replaced a branch that held some of them. The whole response is among them
            // and may be swapped too.
            for (std::size_t twists = 1 + Below(5); twists > 0; --twists) {
                std::vector<Json*> values;
                CollectValues(response, values);
                Json& value = *AnyOf(values);
                value = AnyOf(OddValuesLike(value));
            }
            Do("fail GET " + route + " = x2 answer " + response.Text());
        }
    }

    // Sends a query again under the same authorization and waits up to a second. No response, a
    // failed one and one that doesn't parse all give a null value.
    Json Repeat(const practice::WebRequest& sent) {
        engine::HttpRequest request{.url = tour_.server.Address() + sent.path + "?",
                                    .headers = {{"Authorization", sent.Header("authorization")}}};
        // A query of page 2 ends up as "?page=2&"; values are escaped, names are taken as they
        // are.
        for (auto& [name, value] : sent.query)
            request.url += name + "=" + engine::Escaped(value) + "&";
        std::optional<engine::HttpResponse> response;
        const auto waiter = engine::Make<engine::Object>();
        engine::HttpPort::Get().Send(request,
                                     {waiter.get(), [&](const engine::HttpResponse& came) { response = came; }});
        RunUntil([&] { return response.has_value(); }, 1);
        return response && response->Ok() ? Json::TryParse(response->body).value_or(Json()) : Json();
    }

    // Undoes both kinds of sabotage, the faults and the lost connection.
    void Mend() {
        Do("heal");
        Do("online");
    }

    void Move() {
        // Out of 200: 160 for typing or tapping a control, 6 for a tap anywhere, 16 for a drag, 10
        // for the back key, 5 for waiting, 2 for the background and 1 for a restart.
        const std::size_t roll = Below(200);
        if (engine::Keyboard::Focused() && roll < 160)
            Type();
        else if (roll < 160)
            TapAControl();
        else if (roll < 166)
            TapAnywhere();
        else if (roll < 182)
            Drag();
        else if (roll < 192)
            PressBack();
        else if (roll < 197)
            Do("pass " + std::to_string(1 + Below(20)));
        else if (roll < 199)
            LookAway();
        else
            Restart();
        // Long waits in a match let it come to its end. Elsewhere one pause in five is a single
        // frame, so that the next move meets the game halfway through a change.
        Pass(IsInMatch() && OneIn(2) ? 15 : OneIn(5) ? kRoamFrame : 0.7);
    }

    /// By lot, in which a control has the better chance the less it was tapped.
    Node* ChooseControl() {
        std::vector<std::pair<double, Node*>> lots;
        for (Node* root : engine::World::Get().Roots())
            root->Visit(false, [&](Node& node) {
                if (!node.Find<engine::PressHandler>()) return;
                const auto known = taps_.find(KindOfControl(node));
                const double wear = (known == taps_.end() ? 0.5 : 1 + known->second) + (LooksLikeAWayOut(node) ? 2 : 0);
                // The smallest lot wins, and the chance falls with the square of the wear. An
                // untried control has 0.5, squared 0.25; after one tap it has 2, squared 4, and is
                // 16 times less likely. An untried way out has 2.5, squared 6.25, so that screens
                // are explored before they are closed.
                lots.emplace_back(-std::log(Share()) * wear * wear, &node);
            });
        std::ranges::stable_sort(lots, {}, [](auto& lot) { return lot.first; });
        // Reach is tested in the order of the lots and stops at the first success, which spares
        // the hit test for the rest.
        const auto first = std::ranges::find_if(lots, [](auto& lot) { return FingerReaches(*lot.second); });
        return first == lots.end() ? nullptr : first->second;
    }

    void TapAControl() {
        Node* control = ChooseControl();
        if (!control) return Idle();
        idleMoves_ = 0;
        const std::string kind = KindOfControl(*control);
        // Must come before the count below, which makes the kind known. A step tapped 8 times
        // drops to 4, so its wear falls from 9 to 5.
        if (!taps_.contains(kind))
            for (auto& step : trail_)
                taps_[step] /= 2;  // the way to something new is worth taking again
        ++taps_[kind];
        trail_.push_back(kind);
        if (trail_.size() > kTrailLength) trail_.pop_front();

        // The place is kept because the first tap may destroy the control; after it the pointer
        // must not be used.
        const Vec2 place = MiddleOnScreen(*control);
        const bool twice = OneIn(8);
        Note((twice ? "tap twice " : "tap ") + control->Path());
        engine::Pointer::Tap(place);
        if (!twice) return;
        Pass(kRoamFrame);
        engine::Pointer::Tap(place);
    }

    /// Nothing can be tapped. Before the menus that may be a game that has quit, which a tour's game outlives.
    void Idle() {
        Note("nothing to tap in " + ActiveScene());
        Pass(2);
        // The count starts again with a tapped control or a restart. A match may leave the player
        // nothing to do for long, so there it goes on waiting.
        if (++idleMoves_ < kMostIdleMoves || IsInMatch()) return;
        if (IsInMenus()) ReportDeadEnd("nothing can be tapped");
        Restart();
    }

    void TapAnywhere() {
        const Vec2 place = AnyPlace();
        Note(fmt::format("tap at {} {}", int(place.x), int(place.y)));
        engine::Pointer::Tap(place);
    }

    void Type() {
        // Half the time the old text is selected first, so that the new words replace it instead
        // of joining it.
        if (OneIn(2)) engine::Keyboard::Press(engine::KeyHandler::Key::SelectAll);
        const std::string& words = AnyOf(OneIn(2) ? kPlainWords : kOddWords);
        Note("text " + words);
        engine::Keyboard::Type(words);
        if (OneIn(2)) engine::Keyboard::Press(engine::KeyHandler::Key::Enter);
        // Without this the field would keep the focus, and most of the next moves would type
        // again.
        engine::Keyboard::Focus(nullptr);
    }

    void Drag() {
        const Vec2 from = AnyPlace();
        Vec2 to = AnyPlace();
        // Three drags in four go straight up or down, the others in any direction.
        if (!OneIn(4)) to.x = from.x;
        Note("drag");
        engine::Pointer::Down(from);
        // The finger moves in steps, a frame apart: from 100 to 600 it passes 250 and 450.
        for (const double share : {0.3, 0.7, 1.0}) {
            Pass(kRoamFrame);
            engine::Pointer::Move(from + (to - from) * share);
        }
        engine::Pointer::Up(to);
    }

    void PressBack() {
        Note("back");
        // The key stays down for a frame, so that the game has time to see it pressed before it is
        // let go.
        engine::Keyboard::Back(true);
        Pass(kRoamFrame);
        engine::Keyboard::Back(false);
    }

    void LookAway() {
        Note("to the background");
        // Lifts the finger first, then takes away focus and pauses; the return goes in the
        // opposite order.
        engine::Pointer::Reset();
        engine::App::focused.Raise(false);
        engine::App::paused.Raise(true);
        if (OneIn(3) && !IsInMatch()) Do("skip " + std::to_string(1 + Below(30)));
        Pass(1);
        engine::App::paused.Raise(false);
        engine::App::focused.Raise(true);
    }

    void Restart() {
        idleMoves_ = 0;
        // A load under way would outlive the game, as the process doesn't end. The curtain holds some back.
        RunUntil([] { return !engine::World::Get().Find<app::CitySceneLoader>(); }, kLongestCurtain, kRoamFrame);
        // Frames of zero length let pending work finish without moving the game's time on. They
        // run even if the wait above gave up after its 20 seconds.
        for (int frame = 0; frame < kFramesToComeToRest; ++frame)
            engine::Loop::Get().Frame(0);
        Do("restart");
        Pass(4);
    }

    /// A match is played to its end, and a sign-in is gone through; from anywhere else the back key must do.
    void GoHome() {
        // Faults left in place could block the way home and pass for a dead end.
        Mend();
        int presses = 0;
        // Two budgets: random moves while outside the menus, and back presses inside them. Each
        // pass through the loop spends one of the two, so it comes to an end.
        for (int moves = 0; moves < kMostMovesToLeaveAScene && presses < kMostBackPresses;) {
            if (!IsInMenus()) {
                ++moves;
                Move();
                continue;
            }
            ++presses;
            const std::size_t popups = foundation::Popups().GetOpenPopupCount();
            StepBack();
            // The first 11 presses wait one second, the later ones three, in case the game is just
            // slow.
            Pass(presses < kMostBackPresses / 2 ? 1 : 3);
            // The question whether to leave the game marks the home page. One more back press
            // follows it, and the search is over.
            if (tour_.Sees(ui::MessagePopupTitleAndContentContainer::message_ExitApp)) return PressBack();
            // The number of popups is compared with that before the press: if it hasn't grown, the
            // key closed something or did nothing, and is tried again.
            if (foundation::Popups().GetOpenPopupCount() <= popups) continue;
            TapAControl();  // the key has brought a question, such as whether to leave a lobby
            Pass(1);
        }
        ReportDeadEnd(IsInMenus() ? "the back key doesn't lead home" : "there is no way out");
        Restart();
    }

    /// The back key, but for where it is off by design: a popup that insists on an answer, and the clan page.
    void StepBack() {
        const auto* popup = foundation::Popups().CurrentPopup();
        // Such a popup ignores the back key, so one of the controls within reach is tapped
        // instead.
        if (popup && !popup->backButtonWorks) return TapAControl();
        const auto* clanPage = engine::World::Get().Find<social::clans::ClanPagePresenter>();
        // A popup over the clan page takes the back key as usual; the bar is used just when the
        // page itself has the focus.
        if (popup || !clanPage || !clanPage->isFocused) return PressBack();
        TapOnTheBar("Home");
    }

    void TapOnTheBar(const std::string& page) {
        Pass(1);
        Note("to the page " + page);
        // If the bar isn't there, no node is found and nothing is tapped.
        for (const Node* button : engine::FindNodes("Bar/Background/" + page))
            engine::Pointer::Tap(*button);
        Pass(1);
    }

    void ReportDeadEnd(const std::string& what) {
        const auto* popup = foundation::Popups().CurrentPopup();
        // Named after the whole seconds of the loop's clock, 312.6 giving dead_end_312.png. The
        // name is part of the finding, so the same dead end at another time counts as a new one.
        const std::string picture = fmt::format("dead_end_{}.png", int(engine::Loop::Get().real.now));
        std::ofstream(tour_.Folder() / picture, std::ios::binary) << engine::App::Picture()->Png();
        Report(what + ": " + (popup ? popup->GetNode().name : ActiveScene()) + ", see " + picture);
    }

    Tour& tour_;
    std::mt19937 random_;
    std::ofstream diary_;
    // Fractions occur, as TapAControl halves the counts.
    std::map<std::string, double> taps_;  // by kind of control
    std::deque<std::string> trail_;       // the last kinds tapped
    std::set<std::string> findings_;
    int idleMoves_ = 0;
};

// `roam 7 400 twisted` walks 400 moves with seed 7 and twisted responses; without the third word
// the faults come from kFaults. The seed and the number of moves are required, as the conversions
// throw on an empty word.
const TourStep kRoam("roam", [](Tour& tour, const std::string& rest) {
    const auto [seed, others] = SplitWord(rest);
    const auto [moves, option] = SplitWord(others);
    Roamer roamer(tour, std::stoul(seed));
    roamer.twistsResponses = option == "twisted";
    roamer.Roam(std::stoi(moves));
});

}  // namespace
}  // namespace test
