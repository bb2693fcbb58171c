/*
 * Shows one live match as a row, with its entrance and the foldable grid of further players.
 * Configure resets the row for a match and leaves it visible and folded; PrepareHidden and PlayIn
 * may follow to animate it in, or RestoreOthersExpanded to unfold it without motion. Players
 * beyond the top ones wait in unbuiltOthers_ until the grid is first opened. Clicks leave through
 * watchClicked and othersToggled, so the owner can act on them and remember the state.
 */
#include "matchside/tv/reduv_od_match_row_view.h"

#include <span>

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/template.h"
#include "ui/util/clock_text.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace matchside {
namespace {

using MatchRow = ReduvOdMatchRowView;

constexpr double kExpandSeconds = 0.3, kPopSeconds = 0.24;
constexpr double kArrowUp = 180;

void Populate(Node& parent, std::span<const ReduvOdPlayer> players) {
    // Switched off before they are destroyed, as ExpandedHeight counts the active children and
    // must not include old ones.
    for (auto& old : parent.Children())
        old->SetActive(false);
    parent.DestroyChildren();
    for (auto& player : players)
        Templates::Build<ReduvOdPlayerAvatarItem>(parent).Set(player);
}

/// Shrinks the node to nothing now, and returns the motion that brings it back.
Tween PopIn(Node& node, double seconds, double overshoot) {
    // An earlier motion on the node would go on writing its scale against the new one.
    Tween::Kill(node);
    node.rect.scale = {0, 0};
    return Tween::Scale(node, {1, 1}, seconds).SetEase(Ease::OutBack, overshoot);
}

}  // namespace

const TypeOf<ReduvOdPlayerAvatarItem> ReduvOdPlayerAvatarItem::type{
    "Features.ReduvOd.ReduvOdPlayerAvatarItem",
    {Field("avatarImage", &ReduvOdPlayerAvatarItem::avatarImage), Field("nameText", &ReduvOdPlayerAvatarItem::nameText),
     Field("cupText", &ReduvOdPlayerAvatarItem::cupText)}};

const TypeOf<MatchRow> MatchRow::type{"Features.ReduvOd.ReduvOdMatchRowView",
                                      {Field("group", &MatchRow::group),
                                       Field("background", &MatchRow::background),
                                       Field("titleText", &MatchRow::titleText),
                                       Field("ageText", &MatchRow::ageText),
                                       Field("timeText", &MatchRow::timeText),
                                       Field("spectatorCountText", &MatchRow::spectatorCountText),
                                       Field("totalCupText", &MatchRow::totalCupText),
                                       Field("vipBadge", &MatchRow::vipBadge),
                                       Field("ageRoot", &MatchRow::ageRoot),
                                       Field("godRoot", &MatchRow::godRoot),
                                       Field("godDivider", &MatchRow::godDivider),
                                       Field("godItem", &MatchRow::godItem),
                                       Field("topPlayersParent", &MatchRow::topPlayersParent),
                                       Field("otherPlayersParent", &MatchRow::otherPlayersParent),
                                       Field("othersRoot", &MatchRow::othersRoot),
                                       Field("arrow", &MatchRow::arrow),
                                       Field("toggleOthersButton", &MatchRow::toggleOthersButton),
                                       Field("watchButton", &MatchRow::watchButton),
                                       Operation("Watch", &MatchRow::Watch),
                                       Operation("ToggleOthers", &MatchRow::ToggleOthers)}};

void ReduvOdPlayerAvatarItem::Set(const ReduvOdPlayer& player) {
    assets::AvatarImage::SetAvatarIcon(*avatarImage, player.AvatarId);
    nameText->SetText(player.ProfileName);
    cupText->SetText(ui::NumberText(player.CupCount));
}

void ReduvOdMatchRowView::Configure(const ReduvOdMatch& match) {
    // Comes before the fields are set, since a running count or expansion would write its old
    // values over the new match's.
    StopMotions();
    matchGuid_ = match.MatchGuid;
    // Undoes PrepareHidden, in case the row was reused before it had played in.
    hidden_ = false;
    group->alpha = 1;
    background->style = match.IsVip ? "row.vip" : "row";
    vipBadge->SetActive(match.IsVip);
    titleText->SetKey(match.IsGodMatch() ? "tv.with_god" : "tv.without_god");
    ageRoot->SetActive(match.MinimumAge > 0);
    ageText->SetText(ReduvOdLiveTexts::AgeLabel(match.MinimumAge));
    // Adds the whole minutes since the listing to the server's figure: 4 minutes, listed 130
    // seconds ago, reads as 6. The values are captured by copy, so the clock doesn't depend on the
    // match object.
    ui::ShowByClock(*timeText, {this, [minutes = match.MinutesAgo, listedAt = match.ListedAt] {
                                    const auto since = foundation::Utility::GetDateTimeUtc() - listedAt;
                                    const auto more = std::chrono::floor<std::chrono::minutes>(since).count();
                                    return ReduvOdLiveTexts::MinutesAgoLabel(minutes + int(more));
                                }});
    spectatorCountText->SetText(ui::NumberText(match.SpectatorCount));

    godRoot->SetActive(match.IsGodMatch());
    godDivider->SetActive(match.IsGodMatch());
    if (match.God) godItem->Set(*match.God);

    const std::vector<ReduvOdPlayer> players = match.WithoutGod();
    // The min keeps the iterator within the list. When there are fewer players than top places it
    // is the end, and no others remain.
    const auto others = players.begin() + std::ptrdiff_t(std::min(players.size(), kTopPlayersCount));
    // Counts the top players and the folded ones, without the game master. PlayIn needs the sum
    // again as the target of its count.
    totalCups_ = TotalCups(players);
    ShowTotalCups(totalCups_);
    Populate(*topPlayersParent, {players.begin(), others});
    unbuiltOthers_.assign(others, players.end());
    // With nobody left to unfold, the button goes too, and PlayIn then passes it over.
    toggleOthersButton->GetNode().SetActive(!unbuiltOthers_.empty());
    othersExpanded_ = false;
    arrow->rect.rotation = 0;
    ApplyExpansion(0);
}

void ReduvOdMatchRowView::StopMotions() {
    if (entrance_) entrance_->Kill(true);
    if (expansion_) expansion_->Kill(true);
    Tween::Kill(*arrow);
}

void ReduvOdMatchRowView::ShowTotalCups(double cups) { totalCupText->SetText(ui::NumberText(int(cups))); }

void ReduvOdMatchRowView::Watch() {
    constexpr double kPunch = 0.12, kPunchSeconds = 0.25;
    Node& button = watchButton->GetNode();
    // Quick clicks would otherwise start the punch from a half-finished scale, so the button
    // returns to full size first.
    Tween::Kill(button);
    button.rect.scale = {1, 1};
    Tween::PunchScale(button, {kPunch, kPunch}, kPunchSeconds);
    watchClicked.Raise();
}

void ReduvOdMatchRowView::PrepareHidden() {
    hidden_ = true;
    group->alpha = 0;
}

/// The row fades in, its sections pop up one after another, and the cups count up.
void ReduvOdMatchRowView::PlayIn(double delay) {
    constexpr double kFadeSeconds = 0.25, kFirstSection = 0.1, kSectionStep = 0.05, kSectionOvershoot = 2;
    constexpr double kCountSeconds = 0.6, kBadgePause = 0.04, kBadgeSeconds = 0.32, kBadgeOvershoot = 3.4;
    // A row that isn't hidden has played in already or was never prepared, so a repeated call does
    // nothing.
    if (!std::exchange(hidden_, false)) return;

    Node* cups = totalCupText->GetNode().Parent();
    Sequence entrance(GetNode());
    entrance.Insert(delay, Tween::Fade(*group, 1, kFadeSeconds));
    double start = delay + kFirstSection;
    for (Node* section :
         {&titleText->GetNode(), &timeText->GetNode(), spectatorCountText->GetNode().Parent(), ageRoot.Get(),
          godRoot.Get(), topPlayersParent.Get(), &toggleOthersButton->GetNode(), cups, &watchButton->GetNode()}) {
        // Absent sections take no time step, which keeps the rhythm even for rows without a game
        // master or an age.
        if (!section->ActiveSelf()) continue;
        entrance.Insert(start, PopIn(*section, kPopSeconds, kSectionOvershoot));
        if (section == cups) {
            // Zero at once, because the count itself starts later in the sequence and the full sum
            // would show until then.
            ShowTotalCups(0);
            auto count = Tween::Number(*this, 0, totalCups_, kCountSeconds, [this](double n) { ShowTotalCups(n); });
            entrance.Insert(start, count.SetEase(Ease::OutCubic));
        }
        start += kSectionStep;
    }
    // The badge closes the sequence. With no delay and all nine sections present, start has
    // reached 0.55, so it pops at 0.59 seconds.
    if (vipBadge->ActiveSelf()) entrance.Insert(start + kBadgePause, PopIn(*vipBadge, kBadgeSeconds, kBadgeOvershoot));
    entrance_ = entrance;
}

void ReduvOdMatchRowView::BuildOthers() {
    // The exchange empties the list, so later openings reuse the items built here.
    if (!unbuiltOthers_.empty()) Populate(*otherPlayersParent, std::exchange(unbuiltOthers_, {}));
}

double ReduvOdMatchRowView::ExpandedHeight() const {
    const auto& grid = *otherPlayersParent->Find<GridGroup>();
    const int players = int(std::ranges::count_if(otherPlayersParent->Children(), &Node::ActiveSelf));
    // Rounds up to whole rows: 7 players in 3 columns give (7 + 2) / 3 = 3.
    const int rows = (players + grid.columns - 1) / grid.columns;
    return grid.top + rows * (grid.cell.y + grid.spacing.y);
}

void ReduvOdMatchRowView::ApplyExpansion(double height) {
    // Both the preferred and the minimum height are set, so the layout can't squeeze the grid
    // below the animated value.
    othersRoot->preferred.y = height;
    othersRoot->min.y = height;
    otherPlayersParent->SetActive(height > 0);
    Layout::Mark(GetNode());
}

void ReduvOdMatchRowView::ToggleOthers() {
    othersExpanded_ = !othersExpanded_;
    // Has to come before ExpandedHeight, which counts the built items.
    BuildOthers();
    if (expansion_) expansion_->Kill();
    const double target = othersExpanded_ ? ExpandedHeight() : 0;
    // Starts from the present height and not from an end position, so a click in mid-motion turns
    // it round without a jump.
    expansion_ = Tween::Number(*this, othersRoot->preferred.y, target, kExpandSeconds, [this](double height) {
                     ApplyExpansion(height);
                 }).SetEase(Ease::OutCubic);
    if (othersExpanded_) PlayOthersReveal();
    Tween::Kill(*arrow);
    Tween::Turn(*arrow, othersExpanded_ ? kArrowUp : 0, kExpandSeconds);
    othersToggled.Raise(othersExpanded_);
}

void ReduvOdMatchRowView::PlayOthersReveal() {
    constexpr double kFirstDelay = 0.05, kDelayStep = 0.035, kOvershoot = 2.2;
    constexpr int kMaxStaggered = 16;
    // The delay stops growing at index 16, so later items start together after 0.05 + 16 × 0.035 =
    // 0.61 seconds, however many there are.
    for (int index = 0; auto& item : otherPlayersParent->Children())
        PopIn(*item, kPopSeconds, kOvershoot).SetDelay(kFirstDelay + kDelayStep * std::min(index++, kMaxStaggered));
}

// Call it after Configure, which folds the row. It raises no othersToggled, as the owner already
// knows that the row is open.
void ReduvOdMatchRowView::RestoreOthersExpanded() {
    othersExpanded_ = true;
    BuildOthers();
    ApplyExpansion(ExpandedHeight());
    arrow->rect.rotation = kArrowUp;
}

}  // namespace matchside
