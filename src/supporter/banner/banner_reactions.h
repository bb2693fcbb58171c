#pragma once
#include "supporter/banner/support_banner_vorn_view.h"
#include "ui/popups/base_popup.h"

namespace supporter {

/// One reaction below a banner, with its count.
class SupportReactionVornView final : public SupportBannerAttributeVornView {
public:
    static const engine::TypeOf<SupportReactionVornView> type;
    void Show(int amount, bool isSelected);
    void PlayPunchingAnimation();
    /// Small copies of its icon fly up.
    void PlayParticleAnimation();
};

/// The reactions of one banner. The player has at most one; nothing changes until the server has confirmed it.
class SupportReactionsSectionAttributeVornView final : public SupportBannerAttributeVornView {
public:
    static const engine::TypeOf<SupportReactionsSectionAttributeVornView> type;
    void Bind(BannerPtr banner);
    /// Gives this reaction, or takes it back if it is the player's own. Another one during the request follows it.
    engine::Task<> OnReactionClicked(std::string slug);
    std::string SelectedSlug() const { return banner_->ValueOf<SupportReactionsAttribute>().MySelectedReactionSlug; }

private:
    void CreateReaction(const ReactionData& reaction);
    void ShowChange(const std::string& slug);

    BannerPtr banner_;
    std::map<std::string, engine::Ref<SupportReactionVornView>> views_;
    std::string running_, next_;  // slugs
};

/// One choice in the bubble.
class ReactionIconInBubbleVornView final : public SupportBannerAttributeVornView {
public:
    static const engine::TypeOf<ReactionIconInBubbleVornView> type;
    void SetReactionSelectionState(bool isReactionSelected);

private:
    engine::Ref<engine::Node> selectedIcon;
};

struct ReactionIconInBubbleViewModel {
    std::string Slug;
    engine::Callback<void()> OnClickAction;
    bool IsReactionSelected = false;
};

/// The bubble over a banner's plus button, with every reaction that there is.
class Popup_ChooseSupportReaction final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_ChooseSupportReaction> type;
    void Setup(const std::vector<ReactionIconInBubbleViewModel>& choices, const engine::Node& plus);

private:
    void AddReaction(const ReactionIconInBubbleViewModel& choice);
    engine::Ref<engine::Node> bubble;
};

}  // namespace supporter
