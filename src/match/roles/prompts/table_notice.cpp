#include "match/roles/prompts/table_notice.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {
namespace {
constexpr double kNoticeFade = 0.25;
}

const TypeOf<TableNoticeView> TableNoticeView::type{
    "Vorn.TableNoticeView",
    {Base<VornView>(), Field("group", &TableNoticeView::group), Field("title", &TableNoticeView::title),
     Field("text", &TableNoticeView::text), Field("picture", &TableNoticeView::picture),
     Field("players", &TableNoticeView::players), Field("hands", &TableNoticeView::hands),
     Field("voters", &TableNoticeView::voters), Field("noHands", &TableNoticeView::noHands)}};

void TableNoticeView::Show(const TableNotice& notice) {
    title->SetText(notice.Title);
    text->SetText(notice.Text);
    picture->sprite = notice.Picture;
    picture->GetNode().SetActive(bool(notice.Picture));
    hands->SetActive(notice.ShowsHands);
    AddPlayers(notice.Players);
    group->alpha = 0;
    Tween::Fade(*group, 1, kNoticeFade);
}

/// Side by side from the right, and smaller when they are many.
void TableNoticeView::AddPlayers(const std::vector<int>& logicalIds) {
    constexpr double kPitch = 190, kRoom = 490;
    const double count = double(logicalIds.size()), scale = std::min(1.0, kRoom / (kPitch * std::max(count, 1.0)));
    double column = (count - 1) / 2;
    for (int player : logicalIds) {
        auto& portrait = Templates::Build<PlayerPortraitView>(*players);
        portrait.GetNode().rect.position.x = column-- * kPitch * scale;
        portrait.GetNode().rect.scale = {scale, scale};
        portrait.SetPlayer(player);
        portraits_[player] = &portrait;
    }
}

void TableNoticeView::AddHand(int voter) {
    if (std::ranges::find(voters_, voter) != voters_.end()) return;
    voters_.push_back(voter);
    noHands->SetActive(false);
    Templates::Build("TableNotice_Voter", *voters).FindBelow<PlayerPortraitView>()->SetPlayer(voter);
}

void TableNoticeView::SetVotesCount(int player, int count) {
    if (auto portrait = portraits_.find(player); portrait != portraits_.end()) portrait->second->SetVotesCount(count);
}

void TableNoticeView::Close() {
    if (std::exchange(closing_, true)) return;
    Tween::Kill(*group);
    Tween::Fade(*group, 0, kNoticeFade).OnComplete(this, [this] { GetNode().Destroy(); });
}

TableNoticeView& TableNotices::Show(const TableNotice& notice) {
    if (shown_) shown_->Close();
    shown_ = &screen_->Create<TableNoticeView>();
    shown_->Show(notice);
    return *shown_;
}

}  // namespace match
