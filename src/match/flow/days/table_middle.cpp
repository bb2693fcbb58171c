#include "match/flow/days/table_middle.h"

#include "engine/motion/tween.h"
#include "match/core/texts/localized_text_provider.h"
#include "match/flow/speaking/speaker_views.h"

using namespace engine;

namespace match {

const TypeOf<TableMiddleView> TableMiddleView::type{
    "Vorn.TableMiddleView",
    {Base<VornView>(), Field("group", &TableMiddleView::group), Field("emblem", &TableMiddleView::emblem),
     Field("cards", &TableMiddleView::cards), Field("picture", &TableMiddleView::picture),
     Field("headline", &TableMiddleView::headline), Field("note", &TableMiddleView::note)}};

void TableMiddleView::Show(const std::string& pictureName, const std::string& headlineText,
                           const std::string& noteText) {
    GetNode().SetActive(true);
    headline->SetText(headlineText);
    note->SetText(noteText);
    if (std::exchange(shown_, pictureName) == pictureName) return;
    cards->SetActive(pictureName.empty());
    picture->GetNode().SetActive(!pictureName.empty());
    if (!pictureName.empty()) picture->sprite = Sprite::Named(pictureName);
    Tween::Kill(*emblem);
    emblem->rect.scale = {0, 0};
    Tween::Scale(*emblem, {1, 1}, 0.35).SetEase(Ease::OutBack);
}

void TableMiddleView::ResetView() {
    shown_.reset();
    VornView::ResetView();
}

void TableMiddleView::OnFrame(double seconds) {
    constexpr double kFade = 0.15;
    const bool covered = std::ranges::any_of(GetNode().Parent()->Children(), [this](auto& other) {
        return &*other != &GetNode() && other->Active() && !other->template Find<SpeakerTitleView>();
    });
    group->alpha = std::clamp(group->alpha + (covered ? -seconds : seconds) / kFade, 0.0, 1.0);
}

void TableMiddlePresenter::BeginPhase(const Message& phase) {
    const auto* card = phase.Body<LastMoveCardAnnouncement>();
    if (card && model_->IsMe(card->PlayerToChooseCard)) return Show("crystal_ball", "own_last_move");
    Show(model_->Phase);
}

void TableMiddlePresenter::Show(Phase phase) {
    struct Moment {
        const char *picture, *texts;
    };
    // Without texts, others have something to say there.
    static const std::map<Phase, Moment> kMoments{
        {Phase::Introduction, {"", ""}},
        {Phase::Speech, {"", ""}},
        {Phase::AuctionedSpeech, {"", ""}},
        {Phase::GameMasterSpeech, {"", ""}},
        {Phase::Defence, {"scales", ""}},
        {Phase::FirstDay, {"", "blind_day"}},
        {Phase::Day, {"", "day"}},
        {Phase::DayWithoutNight, {"owl", "insomnia"}},
        {Phase::VoteCall, {"vote", "voting"}},
        {Phase::HandVote, {"vote", ""}},
        {Phase::SecretVoteCall, {"vote", "last_vote"}},
        {Phase::MayorDecision, {"scales", ""}},
        {Phase::SecretVote, {"vote", "last_vote"}},
        {Phase::VoteResult, {"scales", ""}},
        {Phase::Lottery, {"dice", "lottery"}},
        {Phase::Farewell, {"candle", "farewell"}},
        {Phase::LastMoveCard, {"crystal_ball", "last_move"}},
        {Phase::Chaos, {"explosion", "chaos"}},
        {Phase::Handshake, {"handshake", "handshake"}},
        {Phase::Dusk, {"sunset", "dusk"}},
        {Phase::IntroNight, {"wolf", "intro_night"}},
        {Phase::Night, {"owl", "night"}},
        {Phase::Dawn, {"sunrise", "dawn"}},
    };
    if (phase == Phase::End) return View().ResetView();
    const auto moment = kMoments.find(phase);
    if (moment == kMoments.end()) return;  // the last one's picture fits
    const auto& [picture, texts] = moment->second;
    if (*texts)
        Show(picture, texts);
    else
        View().Show(picture);
}

void TableMiddlePresenter::Show(const std::string& picture, const std::string& moment) {
    const std::string key = "match_flow.middle." + moment;
    View().Show(picture, Texts::Get(key + ".headline"), Texts::Get(key + ".note"));
}

}  // namespace match
