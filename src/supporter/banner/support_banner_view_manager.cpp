/*
 * Turns a banner model into a view. CreateSupportBannerView builds the style's template, hides all
 * its elements and then runs a list of setupers, first the shared ones and then the style's own. A
 * setuper reads its attributes from the model, and where the data is missing it returns early, so
 * its element stays hidden. Pictures are started as forgotten tasks and replace a default when
 * they arrive. Taps lead on from here to profiles, links, reports, the reaction bubble and two
 * popups, one of which builds a second banner through the same path.
 */
#include "supporter/banner/support_banner_view_manager.h"

#include "account/lookup/show_profile_requested.h"
#include "assets/avatars/avatar_image.h"
#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/kernel/url.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/link_opening.h"
#include "supporter/banner/banner_reactions.h"
#include "supporter/model/banner_texts.h"
#include "supporter/model/support_base_data_container_service.h"
#include "supporter/server/supporter_requesters.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"
#include "ui/util/clock_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace supporter {

const TypeOf<Popup_RepliedSupportBanner> Popup_RepliedSupportBanner::type{
    "Features.AdvanceSupporter.Popup_RepliedSupportBanner",
    {Base<ui::BasePopup>(), Field("supportBannerSection", &Popup_RepliedSupportBanner::supportBannerSection)}};
const TypeOf<SupportInfoPopupVornView> SupportInfoPopupVornView::type{
    "Features.AdvanceSupporter.SupportInfoPopupVornView",
    {Base<ui::BasePopup>(), Field("bannerSection", &SupportInfoPopupVornView::bannerSection),
     Field("headerDescription", &SupportInfoPopupVornView::headerDescription)}};

namespace {

namespace Assets = SupporterAssetProvider;
using BannerView = SupportBannerVornView;
using Style = SupportBannerStyle;

/// Fills one element of a banner, which is hidden until then. What it leaves running ends with the element.
using SupportBannerElementViewSetuper = void (*)(const BannerPtr& model, BannerView& view, Style style);

// Finds elements that ResetElementsView has hidden, so a setuper calls this only once it knows
// that it has something to show. It throws when the template lacks the element, because
// RetrieveAttributeView does.
template <class T> T& ShowElement(BannerView& view) {
    T& element = view.RetrieveAttributeView<T>();
    element.SetActivationState(true);
    return element;
}

// Both the main menu and matchmaking take the compact container. The result refers to one of the
// arguments, so callers pass the long-lived containers of SupporterAssetProvider and not
// temporaries.
const RemoteAssetContainer& ForStyle(Style style, const RemoteAssetContainer& full,
                                     const RemoteAssetContainer& compact) {
    return style == Style::SupportTab ? full : compact;
}

/// While the player waits for a match, no tap leads away from the search.
void LeadToProfile(SupportBannerAttributeVornView& element, int userId, Style style) {
    // A user id of 0 means that there is no profile to open. The action is set in either case, and
    // this switch alone decides whether a tap reaches it: id 7 in the support tab can be tapped,
    // but id 7 in matchmaking and id 0 anywhere can't.
    element.SetIntractable(style != Style::MatchMaking && userId != 0);
    element.SetOnClickAction({&element, [userId] { foundation::Raise(account::ShowProfileRequested(userId)); }});
}

// The attribute only decides whether the number is shown, while the number itself is the model's
// id. For id 4711 the label reads "ID: 4711" and a tap copies just "4711".
void SupportIdElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    if (!model->GetAttribute<SupportIdAttribute>()) return;
    const std::string id = std::to_string(model->Id());
    auto& element = ShowElement<SupportIdAttributeVornView>(view);
    element.text->SetText("ID: " + id);
    element.SetOnClickAction({&element, [id] { ClipboardCopier::CopyToClipboard(id); }});
}

// The name attribute carries the text and its theme, but the profile to open comes from the avatar
// attribute, so both have to describe the same player.
void SupporterNameElementViewSetuper(const BannerPtr& model, BannerView& view, Style style) {
    auto* name = model->GetAttribute<SupporterNameAttribute>();
    if (!name) return;
    auto& element = ShowElement<SupporterNameAttributeVornView>(view);
    element.text->SetText(name->Name);
    ui::PlayerGoldenNameTheme::Apply(*element.text, name->ProfileTheme);
    element.ShowAsset(Assets::SupporterNameBackgroundAssetContainer, model->SupportType()).Forget();
    LeadToProfile(element, model->ValueOf<SupporterAvatarAttribute>().UserId, style);
}

void SupportMottoElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    if (auto* motto = model->GetAttribute<SupportMottoAttribute>())
        ShowElement<SupportMottoAttributeVornView>(view).text->SetText(motto->Motto);
}

// A blank tag counts as no tag. The picture beside the text is switched on or off explicitly,
// since showing the element doesn't settle it: only an owner's tag has it.
void SupporterTagElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    const auto tag = model->ValueOf<SupporterTagAttribute>();
    if (IsBlank(tag.Tag)) return;
    auto& element = ShowElement<SupporterTagElementVornView>(view);
    element.text->SetText(Upper(tag.Tag));
    element.image->GetNode().SetActive(tag.IsOwner);
}

// One body for the supporter's and the mentioned player's avatar. Attribute has to offer UserId
// and AvatarId, and View needs a picture and a button.
template <class Attribute, class View> void SetupAvatar(const BannerPtr& model, BannerView& view, Style style) {
    const auto avatar = model->ValueOf<Attribute>();
    if (avatar.UserId == 0) return;  // a draft may hold a mention that was only typed
    auto& element = ShowElement<View>(view);
    assets::AvatarImage::SetAvatarIcon(*element.image, std::to_string(avatar.AvatarId));
    LeadToProfile(element, avatar.UserId, style);
}
// Naming the instantiations gives them the plain function pointer type, so they can stand in the
// setuper table beside the ordinary functions.
constexpr auto SupporterAvatarElementViewSetuper =
    SetupAvatar<SupporterAvatarAttribute, SupporterAvatarIconAttributeVornView>;
constexpr auto MentionedPlayerAvatarElementViewSetuper =
    SetupAvatar<MentionedPlayerAvatarAttribute, MentionedPlayerAvatarIconAttributeVornView>;

// The purchase type is looked up in the base data for its label, and a type without a label leaves
// the ribbon hidden. The ribbon's picture follows the support type instead, so two purchases of
// one tier differ in text only.
void PurchaseTypeElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    const auto& labels = BaseData().GetPurchaseTypesTranslates();
    const auto label = labels.find(model->ValueOf<SupportPurchaseTypeAttribute>().PurchaseType);
    if (label == labels.end()) return;
    auto& element = ShowElement<SupportPurchaseTypeAttributeVornView>(view);
    element.text->SetText(label->second);
    element.ShowAsset(Assets::PurchaseTypeRibbonAssetContainer, model->SupportType()).Forget();
}

void SubmitTimeElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    auto* time = model->GetAttribute<SupportSubmitTimeAttribute>();
    if (!time) return;
    auto& label = *ShowElement<SupportSubmitTimeAttributeVornView>(view).text;
    // The clock gets a function rather than a finished text, because a relative time goes out of
    // date while the banner is on screen. It captures a copy of the submit time and so doesn't
    // depend on the model.
    ui::ShowByClock(label, {&label, [submitted = time->SubmitTime] {
                                return utf8::PersianDigits(RelativeTimeHelper::ToRelativeTime(submitted));
                            }});
}

// The section is shown inside the loop, so it stays hidden when no link passes IsProfileLink.
// Showing it again for a second link changes nothing. With one valid link out of three, the
// section appears with a single icon.
void SocialMediaSectionElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    for (auto& entry : model->ValueOf<SupporterSocialMediaAttribute>().SocialsData)
        if (IsProfileLink(entry.Type, entry.Link))
            ShowElement<SupporterSocialMediaAttributeVornView>(view).AddSocialMedia(
                Assets::GetSocialMediaIcon(entry.Type),
                {&view, [entry] { SocialMediaLinkOpener::OpenSocialMediaLink(entry.Type, entry.Link); }});
}

// Unlike the mentioned player's avatar, the name also appears when the user id is 0, as with a
// mention that was only typed. LeadToProfile then keeps it from being tapped.
void MentionPlayerNameElementViewSetuper(const BannerPtr& model, BannerView& view, Style style) {
    auto* mention = model->GetAttribute<MentionedPlayerUsernameAttribute>();
    if (!mention) return;
    auto& element = ShowElement<MentionedPlayerNameElementVornView>(view);
    element.text->SetText(mention->Username);
    const auto& backgrounds = ForStyle(style, Assets::SupportTabMentionedPlayerNameBackgroundAssetContainer,
                                       Assets::MatchMakingMentionedPlayerNameBackgroundAssetContainer);
    element.ShowAsset(backgrounds, model->SupportType()).Forget();
    LeadToProfile(element, mention->UserId, style);
}

// The id is passed by value because the coroutine goes on after the tap handler has returned.
// Banner 42 is reported as "supporter banner 42".
Task<> ReportBanner(int supportId) {
    const net::RawReply reply =
        co_await SupportReportRequester::RequestToReport("supporter banner " + std::to_string(supportId));
    // Failure is tested first, so a failed reply gets its toast even if it is late. A late success
    // stays silent.
    if (!reply.success) co_return ui::ToastFailure(reply);
    if (!reply.isLate) ui::Toast(ui::ToastKey::SupportReportSent);
}

// Needs no attribute, so it asks for the button on every banner. The action holds its own
// BannerPtr, and the id is read at the tap.
void ReportButtonElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    ShowElement<SupportReportAttributeVornView>(view).SetOnClickAction(
        {&view, [model] { ReportBanner(model->Id()).Forget(); }});
}

// Shows the replied banner in the support tab's style, whatever style the quote was tapped in.
// OpenPopup may give no popup, and then nothing is built.
void OpenRepliedSupportBannerPopup(const BannerPtr& replied) {
    auto* popup = foundation::Popups().OpenPopup<Popup_RepliedSupportBanner>();
    if (!popup) return;
    auto& view =
        SupportBannerViewManager::CreateSupportBannerView(replied, Style::SupportTab, *popup->supportBannerSection);
    // These changes have to follow CreateSupportBannerView, whose setupers set the same states.
    // They stop a quote inside the popup from opening a further one, take away the plus button,
    // and keep the bottom section only if there are reactions to see in it.
    view.RetrieveAttributeView<RepliedSupportAttributeVornView>().SetIntractable(false);
    view.RetrieveAttributeView<SupportReactionAdderAttributeVornView>().SetActivationState(false);
    view.bottomSectionImage->GetNode().SetActive(!replied->ValueOf<SupportReactionsAttribute>().ReactionsData.empty());
}

// The quote joins name and motto before trimming, so the limit of 50 covers both: a long name
// leaves less room for the motto. The tap keeps the whole replied banner, not the trimmed text.
void ReplySectionElementViewSetuper(const BannerPtr& model, BannerView& view, Style style) {
    constexpr int kLongestQuote = 50;
    const BannerPtr replied = model->ValueOf<RepliedSupportAttribute>().RepliedSupport;
    if (!replied) return;
    auto& element = ShowElement<RepliedSupportAttributeVornView>(view);
    const std::string quote =
        replied->ValueOf<SupporterNameAttribute>().Name + ": " + replied->ValueOf<SupportMottoAttribute>().Motto;
    element.text->SetText(RelativeTimeHelper::TrimWithEllipsis(quote, kLongestQuote));
    const auto& backgrounds = ForStyle(style, Assets::RepliedSupportTabBackgroundAssetContainer,
                                       Assets::RepliedMatchMakingSupportBackgroundAssetContainer);
    element.ShowAsset(backgrounds, model->SupportType()).Forget();
    // This is the override in RepliedSupportAttributeVornView, so it also hides the "more" picture
    // while the quote can't be tapped.
    element.SetIntractable(style != Style::MatchMaking);
    element.SetOnClickAction({&element, [replied] { OpenRepliedSupportBannerPopup(replied); }});
}

// The picture is chosen by the relation and not by the support type, unlike most pictures of a
// banner.
void RelationIconElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    auto* relation = model->GetAttribute<MentionedPlayerRelationAttribute>();
    if (!relation) return;
    auto& element = ShowElement<MentionedPlayerRelationAttributeVornView>(view);
    element.ShowAsset(Assets::RelationIconAssetContainer, relation->RelationType).Forget();
}

/// Until the tier's picture is there, the default one shows.
Task<> ShowBackground(Image& image, RemoteAssetContainer backgrounds, std::string supportType) {
    // The container and the type are taken by value because the coroutine outlives the setuper
    // call that starts it.
    image.sprite = backgrounds.GetDefault();
    // An empty sprite means that there is nothing better to show, and the default set above
    // remains.
    if (const Sprite sprite = co_await backgrounds.GetAsset(supportType)) image.sprite = sprite;
}

// These images are fields of the banner itself and not elements, so ResetElementsView doesn't hide
// them and ShowElement isn't needed. Only some templates have a bottom section. Where there is
// one, it uses the same container in every style.
void SupportTypeElementViewSetuper(const BannerPtr& model, BannerView& view, Style style) {
    const auto& backgrounds = ForStyle(style, Assets::SupportTabBannerBackgroundAssetContainer,
                                       Assets::MatchMakingSupportBannerBackgroundAssetContainer);
    ShowBackground(*view.backgroundImage, backgrounds, model->SupportType()).Forget();
    if (view.bottomSectionImage)
        ShowBackground(*view.bottomSectionImage, Assets::BottomSectionBackgroundAssetContainer, model->SupportType())
            .Forget();
}

// The badge opens the same popup as the main menu's info button, so that the support tab has a way
// to it too.
void SupportBadgeElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    auto& element = ShowElement<SupportTypeAttributeVornView>(view);
    element.ShowAsset(Assets::SupportTypeBadgeAssetContainer, model->SupportType()).Forget();
    element.SetOnClickAction([] { SupportInfoPanelPresenter::Present(); });
}

void SupportInfoButtonViewSetupper(const BannerPtr&, BannerView& view, Style) {
    ShowElement<SupportInfoButtonVornView>(view).SetOnClickAction([] { SupportInfoPanelPresenter::Present(); });
}

// Bind hands the section its banner. The plus button relies on this, because its bubble asks the
// section for the selected slug.
void ReactionsSectionElementViewSetuper(const BannerPtr& model, BannerView& view, Style) {
    ShowElement<SupportReactionsSectionAttributeVornView>(view).Bind(model);
}

struct SelectReactionsBubbleOpener {
    static void OpenBubble(SupportReactionsSectionAttributeVornView& section, const Node& plus) {
        // The choices are built anew at each tap, so the mark falls on the reaction that is
        // selected at that moment. SelectedSlug reads the bound banner, so the section must have
        // been through Bind before a bubble opens.
        std::vector<ReactionIconInBubbleViewModel> choices;
        for (auto& slug : BaseData().GetReactionsSlug()) {
            auto react = [&section, slug] { section.OnReactionClicked(slug).Forget(); };
            choices.push_back({slug, {&section, react}, slug == section.SelectedSlug()});
        }
        // If no popup opens, the choices are simply dropped.
        if (auto* bubble = foundation::Popups().OpenPopup<Popup_ChooseSupportReaction>()) bubble->Setup(choices, plus);
    }
};

// The button appears only if the base data has reactions and they are switched on. The section is
// fetched without being shown, as that is the work of its own setuper.
void ReactionAdderElementViewSetuper(const BannerPtr&, BannerView& view, Style) {
    if (BaseData().GetReactions().empty() || !BaseData().IsReactionsActive()) return;
    auto& adder = ShowElement<SupportReactionAdderAttributeVornView>(view);
    auto& section = view.RetrieveAttributeView<SupportReactionsSectionAttributeVornView>();
    adder.SetOnClickAction(
        {&section, [&section, &adder] { SelectReactionsBubbleOpener::OpenBubble(section, adder.GetNode()); }});
}

// Run for all three styles, ahead of the style's own list. A setuper that calls ShowElement fits
// here only if each style's template has its element.
constexpr SupportBannerElementViewSetuper kSetupersOfEveryStyle[] = {
    SupporterNameElementViewSetuper,   SupportMottoElementViewSetuper,          SupporterTagElementViewSetuper,
    SupporterAvatarElementViewSetuper, MentionedPlayerAvatarElementViewSetuper, MentionPlayerNameElementViewSetuper,
    ReportButtonElementViewSetuper,    ReplySectionElementViewSetuper,          RelationIconElementViewSetuper,
    SupportTypeElementViewSetuper};

struct SupportStyleSetupersBindingBuilder {
    /// The setupers that only some styles have.
    static std::vector<SupportBannerElementViewSetuper> BuildSetuppers(Style style) {
        // Lists with the plus button also hold the reactions section, whose Bind the button's
        // bubble depends on. The last list belongs to the support tab, and a newly added style
        // would get it too until it has a branch here.
        if (style == Style::MainMenu) return {SupportInfoButtonViewSetupper};
        if (style == Style::MatchMaking) return {ReactionsSectionElementViewSetuper, ReactionAdderElementViewSetuper};
        return {SupportIdElementViewSetuper,    PurchaseTypeElementViewSetuper,
                SubmitTimeElementViewSetuper,   SocialMediaSectionElementViewSetuper,
                SupportBadgeElementViewSetuper, ReactionsSectionElementViewSetuper,
                ReactionAdderElementViewSetuper};
    }
};

struct SupporterVornViewConfigProvider {
    /// The style's template.
    static const char* GetSupportBannerViewConfig(Style style) {
        // Branches like BuildSetuppers, and the two must agree: a setuper listed for a style needs
        // its element in the template named here.
        if (style == Style::MainMenu) return "MainMenuSupportBannerVornView";
        if (style == Style::MatchMaking) return "MatchMakingSupportBannerVornView";
        return "SupporterTabSupportBannerVornView";
    }
};

/// Fills a tier's row in the popup that explains the tiers.
void SupportInfoBannerViewSetuper(const SupportInfoBannerModel& tier, SupportInfoBannerVornView& row) {
    row.text->SetText(tier.ValueOf<SupportInfoBannerDescriptionAttribute>().SupportInfoDescription);
    // Dereferenced without a check, so the caller has to make sure that the tier has a type.
    // CreateSupportInfoView does.
    const std::string& type = tier.GetAttribute<SupportInfoBannerTypeAttribute>()->SupportType;
    row.ShowAsset(Assets::SupportInfoTypeBannerAssetContainer, type).Forget();
}

}  // namespace

// The order matters: the elements must be hidden before any setuper runs, or the reset would undo
// their work, and an element without data would keep its state from the template. The view is
// returned while pictures may still be loading, so a caller can adjust it at once, as the reply
// popup does.
SupportBannerVornView& SupportBannerViewManager::CreateSupportBannerView(const BannerPtr& model,
                                                                         SupportBannerStyle style, Node& placement) {
    const char* viewTemplate = SupporterVornViewConfigProvider::GetSupportBannerViewConfig(style);
    // The result of Find is dereferenced directly, so each style's template has to contain a
    // SupportBannerVornView.
    auto& view = *Templates::Build(viewTemplate, placement).Find<BannerView>();
    view.GetNode().name = "Banner_" + std::to_string(model->Id());
    view.ResetElementsView();
    auto run = [&](SupportBannerElementViewSetuper setuper) {
        // The guard is around a single setuper, not around the whole run.
        Guarded("*SupportFeatureLog*", [&] { setuper(model, view, style); });
    };
    std::ranges::for_each(kSetupersOfEveryStyle, run);
    std::ranges::for_each(SupportStyleSetupersBindingBuilder::BuildSetuppers(style), run);
    return view;
}

// Reads the base data at each call, so the popup shows the tiers and the description as they are
// when it opens.
void SupportInfoPanelPresenter::Present() {
    SupportInfoViewManager::CreateSupportInfoView(
        {BaseData().GetSupportInfoModels(), BaseData().GetInfoPopupDescription()});
}

// Adds one row per tier, in the model's order, below a single description. Without a popup nothing
// is built.
void SupportInfoViewManager::CreateSupportInfoView(const SupportInfoPopupModel& model) {
    auto* popup = foundation::Popups().OpenPopup<SupportInfoPopupVornView>();
    if (!popup) return;
    popup->headerDescription->SetText(model.description);
    for (auto& tier : model.supportInfoBannerModels) {
        auto& banner = Templates::Build<SupportInfoBannerVornView>(*popup->bannerSection);
        // A tier without a type keeps its place, empty.
        if (tier.GetAttribute<SupportInfoBannerTypeAttribute>()) SupportInfoBannerViewSetuper(tier, banner);
    }
}

// Takes the bare number without the "ID: " of the label. The toast stays for 1.5 seconds.
void ClipboardCopier::CopyToClipboard(const std::string& id) {
    constexpr float kToastSeconds = 1.5f;
    Device::Get().SetClipboard(id);
    ui::Toast(Texts::Get("supporter.number_copied"), kToastSeconds);
}

// The banner already leaves out links that fail this test. It is repeated here so that the rule
// also holds for any other caller. A rejected link does nothing and gives no message.
void SocialMediaLinkOpener::OpenSocialMediaLink(SocialMediaType network, const std::string& url) {
    if (IsProfileLink(network, url)) foundation::ApplicationOpenUrlHelper::OpenUrl(url);
}

}  // namespace supporter
