/*
 * Builds a small popup from JSON with the clips under test, runs the fake clock and compares node
 * fields with values worked out by hand. Listeners added in Build write events and clip ends into
 * one string, so a single comparison covers both content and order. The later tests cover
 * interruption, waiting coroutines, malformed clips and the clip files that ship as resources.
 */
#include "engine/motion/animation.h"

#include "engine/kernel/resources.h"
#include "engine/kernel/template.h"
#include "engine/view/graphics.h"
#include "test/support/game_test.h"

namespace {
using namespace engine;

struct AnimationTest : test::GameTest {
    Animation& Build(std::string clips) {
        auto json = Json::Parse(R"({"name": "Popup", "Animation": {}, "children": [
            {"name": "Card", "at": [5, 5], "Image": {}, "children": [{"name": "Glow", "CanvasGroup": {}}]}]})");
        // Index 1 is the "Animation" member, so it has to stay second in the JSON above.
        json.MutableMembers()[1].second.Set("clips", Json::Parse(clips));
        auto& made = *Template(json).Build(Root()).Find<Animation>();
        made.event.Add(&made, [this](std::string name) { heard += name + " "; });
        made.ended.Add(&made, [this](std::string name) { heard += "/" + name + " "; });
        return made;
    }
    // An event adds its name and a finished clip adds "/" and its name, each followed by a space.
    std::string heard;
};

TEST_F(AnimationTest, MovesEachFieldAlongItsKeys) {
    // A key is time, value and an optional easing, which shapes the stretch leading up to that
    // key. A single number for scale fills both axes.
    auto& popup = Build(R"({"open": {"seconds": 1, "nodes": {
        "": {"scale": [[0, 0.5], [0.5, [1, 2]]], "turn": [[0, 0], [1, 720]]},
        "Card": {"x": [[0.5, 0], [1, 100, "InQuad"]], "color": [[0, "#000000"], [1, "#FFFFFF80"]], "alpha": [[0.9, 0.25]],
                 "amount": [[0, 0], [1, 1]], "sprite": [[0, ""], [0.5, ""]]},
        "Card/Glow": {"alpha": [[0, 1], [0.5, 0, "Hold"]], "active": [[0, true], [0.75, false]]}}}})");
    Node& card = popup.GetNode().At("Card");
    Node& glow = card.At("Glow");
    popup.Play();
    EXPECT_EQ(popup.GetNode().rect.scale, (Vec2{0.5, 0.5}));  // at once, not a frame later
    loop.Run(0.25);
    // Halfway between the keys at 0 and 0.5, y is halfway from 0.5 to 2.
    EXPECT_NEAR(popup.GetNode().rect.scale.y, 1.25, 1e-6);
    EXPECT_NEAR(popup.GetNode().rect.rotation, 180, 1e-4);
    // Before its first key a track already gives that key's value, so x is 0; y has no track and
    // keeps the 5 it was built with.
    EXPECT_EQ(card.rect.position, (Vec2{0, 5}));
    // "Hold" keeps the old value until its key is reached, instead of blending towards 0.
    EXPECT_EQ(glow.Find<CanvasGroup>()->alpha, 1);
    loop.Run(0.5);
    // At 0.75 the stretch from 0.5 to 1 is half done; InQuad squares that to 0.25, which gives 25
    // of 100.
    EXPECT_NEAR(card.rect.position.x, 25, 1e-4);
    EXPECT_NEAR(card.Find<Image>()->amount, 0.75, 1e-6);
    EXPECT_NEAR(card.Find<Image>()->color.r, 0.75, 1e-6);
    // The separate alpha track wins over the alpha within the color track.
    EXPECT_EQ(card.Find<Image>()->color.a, 0.25);
    EXPECT_EQ(glow.Find<CanvasGroup>()->alpha, 0);
    EXPECT_FALSE(glow.ActiveSelf());
    popup.Stop();
    // Stopping leaves the fields as they were, and further time doesn't move them.
    loop.Run(1);
    EXPECT_NEAR(card.rect.position.x, 25, 1e-4);
    // Sample poses the nodes at a given time without starting playback, so going back before 0.75
    // makes the glow active again.
    popup.Sample("open", 0.5);
    EXPECT_TRUE(glow.ActiveSelf());
    EXPECT_FALSE(popup.Playing());
}

TEST_F(AnimationTest, AnnouncesEventsOnceInOrderWhateverTheFrames) {
    const std::string events =
        R"("seconds": 1, "events": [[0, "a"], [0.4, "b"], [1, "c"]], "nodes": {"": {"x": [[0, 0], [1, 10]]}})";
    // x is ten times the position in the clip: 0.3 seconds at speed 2 reach 0.6, so x is 6. Speed
    // -1 starts at the end and runs to 0. BackAndForth announces the event at the turning point
    // once, not once per direction.
    struct {
        const char* wrap;
        double speed, seconds, x;
        const char* heard;
    } table[] = {
        {"Once", 1, 3, 10, "a b c /it "},
        {"Once", 2, 0.3, 6, "a b "},
        {"Once", -1, 3, 0, "c b a /it "},
        {"Loop", 1, 2.5, 5, "a b c a b c a b "},
        {"BackAndForth", 1, 2.5, 5, "a b c b a b "},
    };
    // The last frame length covers the whole run in one step, so several events, and even several
    // passes, must come out of a single update.
    for (auto& row : table)
        for (double frame : {1 / 60., 0.05, row.seconds}) {
            SCOPED_TRACE(fmt::format("{} in frames of {}", row.wrap, frame));
            heard.clear();
            auto& popup = Build("{\"it\": {\"wrap\": \"" + std::string(row.wrap) + "\", " + events + "}}");
            popup.speed = row.speed;
            popup.Play("it");
            loop.Run(row.seconds, frame);
            EXPECT_EQ(heard, row.heard);
            EXPECT_NEAR(popup.GetNode().rect.position.x, row.x, 1e-4);
            popup.Stop();
            popup.GetNode().Destroy();
        }
}

// The flag is shared by value so that the suspended coroutine keeps it alive; popup is only a
// reference and must outlive the wait.
Task<> AwaitClip(Animation& popup, std::shared_ptr<bool> done) {
    co_await popup.Finished();
    *done = true;
}

TEST_F(AnimationTest, ListenersMayPlayAnotherClipAndWaitersHearEveryEnd) {
    auto& popup = Build(R"({"open": {"seconds": 1, "events": [[0.5, "half"], [0.5, "never heard"]], "nodes": {}},
                            "close": {"seconds": 0.5, "nodes": {"": {"x": [[0, 7]]}}}})");
    // Playing "close" from inside the first event replaces "open", so the second event at the same
    // time is dropped.
    popup.event.Add(&popup, [&](std::string) { popup.Play("close"); });
    auto done = std::make_shared<bool>(false);
    popup.Play("open");
    AwaitClip(popup, done).Forget();
    loop.Run(0.6);
    // An interrupted clip releases its waiters as well, although it never reached its end.
    EXPECT_TRUE(*done);
    EXPECT_EQ(popup.Current(), "close");
    EXPECT_EQ(popup.GetNode().rect.position.x, 7);
    *done = false;
    AwaitClip(popup, done).Forget();
    popup.GetNode().SetActive(false);  // stops with its node
    loop.Frame();
    EXPECT_TRUE(*done);
    // Neither clip ran to its end, so no "/" entry was written.
    EXPECT_EQ(heard, "half ");
    *done = false;
    AwaitClip(popup, done).Forget();
    loop.Frame();
    EXPECT_TRUE(*done);  // nothing plays, nothing to wait for
}

TEST_F(AnimationTest, ClipsCanBeAddedLaterAndFaultsSayWhere) {
    auto& popup = Build("{}");
    EXPECT_THROW(popup.Play(), std::runtime_error);
    EXPECT_THROW(popup.Play("gone"), std::runtime_error);
    popup.Play(Clip::Parse(
        Json::Parse(R"({"nodes": {"": {"y": [[0, 3]]}, "Nowhere": {"x": [[0, 1]]}, "Card": {"amount": [[0, 0.5]]}}})"),
        "late"));
    EXPECT_EQ(popup.GetNode().rect.position.y, 3);
    EXPECT_EQ(TakeErrors().size(), 1u);  // the missing node; the others move
    EXPECT_EQ(popup.GetNode().At("Card").Find<Image>()->amount, 0.5);
    for (const char* bad : {R"({"nodes": {"A": {"size of": [[0, 1]]}}})", R"({"nodes": {"A": {"x": []}}})",
                            R"({"nodes": {"A": {"x": [[1, 1], [0, 1]]}}})", R"({"nodes": {"A": {"x": [[0, "wide"]]}}})",
                            R"({"nodes": {"A": {"x": [[0, 1, "Springy"]]}}})"}) {
        try {
            Clip::Parse(Json::Parse(bad), "bad");
            // Reached only if Parse accepted the bad clip; this records a failure without
            // throwing, so the loop goes on.
            ADD_FAILURE() << bad;
        } catch (const std::runtime_error& e) {
            // The message has to carry both the clip's name and the node's path.
            EXPECT_NE(std::string(e.what()).find("clip 'bad', node 'A'"), std::string::npos) << e.what();
        }
    }
}

TEST_F(AnimationTest, EveryClipOfTheBuildPlays) {
    for (auto& file : Resources::List("clips")) {
        SCOPED_TRACE(file);
        // Cuts "clips/" (6 characters) and ".json" (5) off the path: "clips/Open.json" has 15,
        // which leaves the 4 of "Open". Here the clips are given as a list of names rather than
        // inline.
        auto& popup = Build("[\"" + file.substr(6, file.size() - 11) + "\"]");
        // The popup's root is built without a CanvasGroup, so a clip that fades the root needs one
        // added before it plays.
        popup.GetNode().Add<CanvasGroup>();
        popup.Play();
        loop.Run(0.1);
        EXPECT_GT(popup.Length(popup.Current()), 0);
    }
}

}  // namespace
