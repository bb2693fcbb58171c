#include "foundation/settings/narrator.h"
#include "match/core/assets/sounds.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

/// Listens to the narrator in matches by the real rules.
struct PlayedSounds : test::PlayedMatchTest {
    PlayedSounds() {
        loop.update.Add(listener_.get(), [this](double) { Listen(); });
    }
    void Listen() {
        constexpr double kEcho = 0.4;  // seconds after the last word
        auto* sounds = MatchObjects::TryFind<SFXViewManager>();
        const std::string clip = sounds ? sounds->Player().ClipOn(SFXSoundLayers::SFXLayer) : "";
        if (clip == line_) return;
        const double heard = loop.real.now - began_;
        if (foundation::IsNarrated(line_) && heard < engine::Sound::Length(line_) - kEcho)
            cut_.push_back(fmt::format("{} after {:.1f} seconds by {}", line_, heard, clip));
        line_ = clip;
        began_ = loop.real.now;
        lines_.insert(clip);
    }

    std::vector<std::string> cut_;
    std::set<std::string> lines_;

private:
    std::string line_;
    double began_ = 0;
    engine::Own<engine::Object> listener_ = engine::Make<engine::Object>();  // ends before what it writes
};

TEST_F(PlayedSounds, EveryLineIsSpokenToItsEnd) {
    for (auto [seed, role] : {std::pair(73, RoleType::DieHardRoleType), {32, RoleType::MayorRoleType}}) {
        Deal(std::uint64_t(seed), role);
        EXPECT_TRUE(PlayToTheEnd());
        loop.Run(5, 0.1);  // who has won
        GoHome();
    }
    EXPECT_EQ(cut_, std::vector<std::string>());
    for (const char* line : {"AskMayor", "ActionDecision", "FinalShot", "FinalShotTip", "StartNight", "EndOfNight"})
        EXPECT_TRUE(lines_.contains("narrator/fa/" + std::string(line))) << line;
}

}  // namespace
}  // namespace match
