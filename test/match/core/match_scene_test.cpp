#include "match/core/entry/ending.h"
#include "match/core/views/match_screen.h"
#include "match/core/views/message_dialog_view.h"
#include "match/core/views/seat_views.h"
#include "test/support/match_test.h"

namespace match {
namespace {

// ---- the feature of src/match/README.md

class SpeakerView final : public VornView {
public:
    static const engine::TypeOf<SpeakerView> type;
    static constexpr auto place = &MatchScreen::table;
    void ShowSpeaker(int seat) { name->SetText("بازیکن " + std::to_string(seat + 1)); }
    engine::Ref<engine::Label> name;
    engine::Ref<engine::Button> like;
};
const engine::TypeOf<SpeakerView> SpeakerView::type{
    "Test.SpeakerView",
    {engine::Base<VornView>(), engine::Field("name", &SpeakerView::name), engine::Field("like", &SpeakerView::like)}};

class SpeakerPresenter final : public engine::Object {
public:
    void Present(const DayPlayerSpeakingResponse& speaking) {
        auto& view = screen_->GetOrCreate<SpeakerView>();
        view.ShowSpeaker(speaking.PlayerTurnDto.CurrentTurn);
        view.like->SetClick(this, [this] { server_->SendRequest(model_->FromMe(PlayerLikeRequest())); });
    }

private:
    Needs<MatchScreen> screen_;
    Needs<GameServer> server_;
    Needs<GameModel> model_;
};

struct OneFeature : test::MatchTest {
    OneFeature() : MatchTest({{Feature<GameModel>(), Feature<SpeakerPresenter, DayPlayerSpeakingResponse>()}}) {}
};

TEST_F(OneFeature, HearsShowsAndAsks) {
    StartGame();
    MatchObjects::TryFind<GameModel>()->MyLogicalId = 4;
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(3)});
    EXPECT_TRUE(Shows("بازیکن 4"));
    Tap("like");
    const auto likes = Sent<PlayerLikeRequest>();
    ASSERT_EQ(likes.size(), 1u);
    EXPECT_EQ(likes[0].requesterId, 4);
    Picture("one_feature");
}

}  // namespace
}  // namespace match
