/*
 * Shows the reactions to a banner as a strip of chips and sends the player's taps to the server.
 * The banner's SupportReactionsAttribute is the shared state: React changes it only after the
 * server has agreed, and ShowChange then brings the chips in line with it. A player has at most
 * one reaction, so a new one replaces the last. Popup_ChooseSupportReaction offers the icons and
 * reports a tap through the action that came with the choice.
 */
#include "supporter/banner/banner_reactions.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "supporter/model/banner_texts.h"
#include "supporter/server/supporter_requesters.h"
#include "ui/toasts/failure_text.h"

using namespace engine;

namespace supporter {
namespace {

// Clears the player's choice and lowers its count: 5 becomes 4, while 1 removes the entry. If the
// slug isn't in the list, only the choice is cleared.
void TakeBackReaction(SupportReactionsAttribute& reactions) {
    const std::string previous = std::exchange(reactions.MySelectedReactionSlug, "");
    const auto entry = std::ranges::find(reactions.ReactionsData, previous, &ReactionData::ReactionSlug);
    if (entry != reactions.ReactionsData.end() && --entry->Amount <= 0) reactions.ReactionsData.erase(entry);
}

void AddReaction(SupportReactionsAttribute& reactions, const std::string& slug) {
    auto& all = reactions.ReactionsData;
    auto entry = std::ranges::find(all, slug, &ReactionData::ReactionSlug);
    // A new reaction starts at 0 because the next line counts the player. The iterator is taken
    // from insert, since the old one may no longer be valid.
    if (entry == all.end()) entry = all.insert(all.end(), {slug, 0});
    if (entry->Amount < std::numeric_limits<int>::max()) ++entry->Amount;
    reactions.MySelectedReactionSlug = slug;
}

/// Goes on when the banner has turned meanwhile, which then shows the change when it comes back.
Task<bool> React(BannerPtr banner, std::string slug) {
    // Decided before the wait, so the request and the later change to the data follow the same
    // decision. With "heart" chosen, a tap on "heart" removes it, and a tap on "star" lowers
    // "heart" and raises "star".
    const bool takesBack = slug == banner->ValueOf<SupportReactionsAttribute>().MySelectedReactionSlug;
    const net::RawReply reply =
        co_await (takesBack ? ReactOnSupportBannerRequester::RequestToRemoveReaction(banner->Id())
                            : ReactOnSupportBannerRequester::RequestToAddReaction(banner->Id(), slug));
    // The data hasn't been touched yet, so a failure leaves nothing to undo.
    if (!reply.success) {
        ui::ToastFailure(reply);
        co_return false;
    }
    if (!banner->GetAttribute<SupportReactionsAttribute>()) banner->Add(SupportReactionsAttribute());
    auto& reactions = *banner->GetAttribute<SupportReactionsAttribute>();
    // Has to come before AddReaction, which overwrites the chosen slug; otherwise the count of the
    // previous reaction would stay too high.
    TakeBackReaction(reactions);
    if (!takesBack) AddReaction(reactions, slug);
    co_return true;
}

}  // namespace

const TypeOf<SupportReactionVornView> SupportReactionVornView::type{"Features.AdvanceSupporter.SupportReactionVornView",
                                                                    {Base<SupportBannerAttributeVornView>()}};
const TypeOf<SupportReactionsSectionAttributeVornView> SupportReactionsSectionAttributeVornView::type{
    "Features.AdvanceSupporter.SupportReactionsSectionAttributeVornView", {Base<SupportBannerAttributeVornView>()}};
const TypeOf<ReactionIconInBubbleVornView> ReactionIconInBubbleVornView::type{
    "Features.AdvanceSupporter.ReactionIconInBubbleVornView",
    {Base<SupportBannerAttributeVornView>(), Field("selectedIcon", &ReactionIconInBubbleVornView::selectedIcon)}};
const TypeOf<Popup_ChooseSupportReaction> Popup_ChooseSupportReaction::type{
    "Features.AdvanceSupporter.Popup_ChooseSupportReaction",
    {Base<ui::BasePopup>(), Field("bubble", &Popup_ChooseSupportReaction::bubble)}};

void SupportReactionVornView::Show(int amount, bool isSelected) {
    text->SetText(utf8::PersianDigits(FormatAmount(amount)));
    GetNode().Find<Panel>()->style = isSelected ? "chat.chip.own" : "chat.chip";
}

void SupportReactionVornView::PlayPunchingAnimation() { Tween::PunchScale(GetNode(), {0.15, 0.15}, 0.3, 1, 0.5); }

void SupportReactionVornView::PlayParticleAnimation() {
    constexpr double kSeconds = 0.8;
    constexpr Vec2 kTargets[] = {{-70, 80}, {-36, 130}, {0, 100}, {38, 140}, {72, 84}};
    // The chip must sit inside a ScrollView that has a parent, as neither is checked here.
    Node& besideStrip = *GetNode().FindAbove<ScrollView>()->GetNode().Parent();
    for (const Vec2& target : kTargets) {
        Node& spark = image->GetNode().AddChild("Spark");
        spark.rect.SetSize(image->GetNode().rect.Size());
        spark.MoveTo(besideStrip, true);  // which would cut it off
        auto& picture = spark.Add<Image>();
        picture.sprite = image->sprite;
        // The sparks fly over the chips and would otherwise take their taps.
        picture.catches_touches = false;
        // The position is read after the move to the new parent, so the target is an offset in
        // that parent's coordinates.
        Tween::Move(spark, spark.rect.position + target, kSeconds).SetEase(Ease::OutCubic);
        Tween::Fade(picture, 0, kSeconds).SetEase(Ease::InQuad);
        // Lasts as long as both tweens, so each spark goes when it has faded out.
        spark.Destroy(kSeconds);
    }
}

// Has to run before any tap or change is handled, since the other methods use banner_ unchecked.
void SupportReactionsSectionAttributeVornView::Bind(BannerPtr banner) {
    banner_ = std::move(banner);
    for (auto& reaction : banner_->ValueOf<SupportReactionsAttribute>().ReactionsData)
        CreateReaction(reaction);
}

void SupportReactionsSectionAttributeVornView::CreateReaction(const ReactionData& reaction) {
    // A copy for the click handler, which can outlive the entry that `reaction` refers to.
    const std::string slug = reaction.ReactionSlug;
    auto& view = Templates::Build<SupportReactionVornView>(GetNode());
    view.GetNode().name = slug;
    view.Show(reaction.Amount, slug == SelectedSlug());
    view.SetOnClickAction({this, [this, slug] { OnReactionClicked(slug).Forget(); }});
    view.ShowAsset(SupporterAssetProvider::ReactionIconAssetContainer, slug).Forget();
    views_[slug] = &view;
}

// Sends one request at a time and remembers only the latest other tap. If "star" and then "moon"
// are tapped while "heart" is on its way, "moon" follows "heart" and "star" is dropped. A second
// tap on "heart" meanwhile is ignored.
Task<> SupportReactionsSectionAttributeVornView::OnReactionClicked(std::string slug) {
    if (!running_.empty()) {
        if (slug != running_) next_ = slug;
        co_return;
    }
    // Taking next_ also empties it. When nothing is waiting, running_ becomes empty, and that is
    // what lets the next tap start a new loop.
    for (running_ = slug; !running_.empty(); running_ = std::exchange(next_, "")) {
        // Caught inside the loop, so that running_ still moves on. If it kept its value, every
        // later tap would only be queued.
        try {
            if (co_await React(banner_, running_)) ShowChange(running_);
        } catch (const Cancelled&) {  // the same is still on its way since the banner was last shown
        }
    }
}

void SupportReactionsSectionAttributeVornView::ShowChange(const std::string& slug) {
    const auto& all = banner_->ValueOf<SupportReactionsAttribute>().ReactionsData;
    // Chips whose reaction has left the data go first; the loop after this updates the others and
    // creates the missing ones.
    std::erase_if(views_, [&](const auto& entry) {
        const auto& [shown, view] = entry;
        if (std::ranges::count(all, shown, &ReactionData::ReactionSlug) > 0) return false;
        if (view) view->GetNode().Destroy();
        return true;
    });
    for (const ReactionData& reaction : all) {
        // Looking up a new slug adds an empty entry, which CreateReaction then fills under the
        // same key.
        const auto& view = views_[reaction.ReactionSlug];
        if (view)
            view->Show(reaction.Amount, reaction.ReactionSlug == SelectedSlug());
        else
            CreateReaction(reaction);
    }
    // After a reaction is taken back no slug is chosen, so only an added one is scrolled to and
    // animated.
    if (slug != SelectedSlug()) return;
    GetNode().FindAbove<ScrollView>()->Reveal(views_[slug]->GetNode());
    views_[slug]->PlayPunchingAnimation();
    views_[slug]->PlayParticleAnimation();
}

void ReactionIconInBubbleVornView::SetReactionSelectionState(bool isReactionSelected) {
    const double scale = isReactionSelected ? 0.8 : 1;
    selectedIcon->SetActive(isReactionSelected);
    image->GetNode().rect.scale = {scale, scale};
}

void Popup_ChooseSupportReaction::Setup(const std::vector<ReactionIconInBubbleViewModel>& choices, const Node& plus) {
    constexpr double kRise = 44;  // from the middle of the plus to the bubble's lower edge
    constexpr int kMostInARow = 8;
    for (auto& choice : choices)
        AddReaction(choice);
    // Five choices make one row of five, and twelve make a row of eight and one of four.
    bubble->Find<GridGroup>()->columns = std::min(int(choices.size()), kMostInARow);
    // The bubble's size depends on the choices and columns just set, and it is needed for the
    // position below.
    Layout::Rebuild(*bubble);
    const double above = ScreenToLocal(GetNode(), LocalToScreen(plus, {})).y + kRise;
    // Keeps the bubble below the popup's top edge. With the top at 400 and a bubble 120 high, a
    // wished position of 300 becomes 280.
    bubble->rect.position.y = std::min(above, GetNode().rect.Local().Top() - bubble->rect.Size().y);
}

void Popup_ChooseSupportReaction::AddReaction(const ReactionIconInBubbleViewModel& choice) {
    auto& view = Templates::Build<ReactionIconInBubbleVornView>(*bubble);
    view.GetNode().name = "Choose_" + choice.Slug;
    view.SetReactionSelectionState(choice.IsReactionSelected);
    view.ShowAsset(SupporterAssetProvider::ReactionIconAssetContainer, choice.Slug).Forget();
    // The action is copied, since `choice` belongs to the caller and may be gone when the icon is
    // tapped. It runs right after Close is called, without waiting for the delay.
    view.SetOnClickAction({this, [this, action = choice.OnClickAction] {
                               Close({}, kCloseDelay);
                               action();
                           }});
}

}  // namespace supporter
