#pragma once
#include "engine/view/button.h"
#include "supporter/banner/supporter_asset_provider.h"

namespace supporter {

/// One element of a banner: a text, a picture and a button, of which its template names those that it has.
class SupportBannerAttributeVornView : public engine::Component {
public:
    static const engine::TypeOf<SupportBannerAttributeVornView> type;
    engine::Ref<engine::Label> text;
    engine::Ref<engine::Image> image;
    engine::Ref<engine::Button> button;

    void SetActivationState(bool shown) { GetNode().SetActive(shown); }
    /// Takes the place of any earlier action.
    void SetOnClickAction(engine::Callback<void()> action);
    virtual void SetIntractable(bool isIntractable) { button->interactable = isIntractable; }
    /// Until the picture is there, and for an identifier that the container doesn't know, the default one shows.
    engine::Task<> ShowAsset(RemoteAssetContainer container, std::string identifier);
};

// A banner finds its elements by these classes.
struct SupportIdAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportIdAttributeVornView> type;
};
struct SupporterNameAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupporterNameAttributeVornView> type;
};
struct SupporterAvatarIconAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupporterAvatarIconAttributeVornView> type;
};
struct SupportMottoAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportMottoAttributeVornView> type;
};
struct SupporterTagElementVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupporterTagElementVornView> type;
};
struct SupportPurchaseTypeAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportPurchaseTypeAttributeVornView> type;
};
struct SupportSubmitTimeAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportSubmitTimeAttributeVornView> type;
};
struct MentionedPlayerNameElementVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<MentionedPlayerNameElementVornView> type;
};
struct MentionedPlayerAvatarIconAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<MentionedPlayerAvatarIconAttributeVornView> type;
};
struct MentionedPlayerRelationAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<MentionedPlayerRelationAttributeVornView> type;
};
struct SupportReportAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportReportAttributeVornView> type;
};
struct SupportTypeAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportTypeAttributeVornView> type;
};
struct SupportInfoButtonVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportInfoButtonVornView> type;
};
struct SupportReactionAdderAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportReactionAdderAttributeVornView> type;
};

class RepliedSupportAttributeVornView final : public SupportBannerAttributeVornView {
public:
    static const engine::TypeOf<RepliedSupportAttributeVornView> type;
    void SetIntractable(bool isIntractable) override;

private:
    engine::Ref<engine::Node> moreImage;
};

struct SupporterSocialMediaIconVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupporterSocialMediaIconVornView> type;
};
struct SupporterSocialMediaAttributeVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupporterSocialMediaAttributeVornView> type;
    void AddSocialMedia(engine::Sprite icon, engine::Callback<void()> onClick);
};

/// One tier in the information popup.
struct SupportInfoBannerVornView final : SupportBannerAttributeVornView {
    static const engine::TypeOf<SupportInfoBannerVornView> type;
};

/// A banner in any of its three styles. SupportBannerViewManager makes and fills it.
class SupportBannerVornView final : public engine::Component {
public:
    static const engine::TypeOf<SupportBannerVornView> type;
    static constexpr double kFadeSeconds = 1;
    engine::Ref<engine::Image> backgroundImage;
    engine::Ref<engine::Image> bottomSectionImage;  // optional

    /// Throws when the style has no such element.
    template <class T> T& RetrieveAttributeView() const { return *engine::Ref<T>(GetNode().FindBelow<T>()); }
    void ResetElementsView();
    /// Invisible and untouchable until FadeIn.
    void Hide();
    void FadeIn();
    /// Destroys the banner at its end, whatever happens meanwhile.
    void FadeOut();

private:
    engine::CanvasGroup& Group() const { return GetNode().FindOrAdd<engine::CanvasGroup>(); }
};

}  // namespace supporter
