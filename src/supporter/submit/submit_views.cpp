#include "supporter/submit/submit_views.h"

#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/template.h"
#include "ui/util/number_text.h"
#include "ui/widgets/fold.h"

using namespace engine;

namespace supporter {

using SubmitPanel = SubmitSupporterPanelVornView;
using SubmitPreview = SubmitSupporterPanelPreviewVornView;
using DraftRow = DraftedSupportBannerContainerVornView;

const TypeOf<RelationIconToggleVornView> RelationIconToggleVornView::type{
    "Features.AdvanceSupporter.RelationIconToggleVornView",
    {Field("toggle", &RelationIconToggleVornView::toggle), Field("icon", &RelationIconToggleVornView::icon)}};
const TypeOf<SubmitSupporterPanelVornView> SubmitSupporterPanelVornView::type{
    "Features.AdvanceSupporter.SubmitSupporterPanelVornView",
    {Base<ui::BasePopup>(), Field("continueButton", &SubmitPanel::continueButton),
     Field("cancelButton", &SubmitPanel::cancelButton), Field("draftButton", &SubmitPanel::draftButton),
     Field("closeButton", &SubmitPanel::closeButton), Field("mottoInputField", &SubmitPanel::mottoInputField),
     Field("replySupporterInputField", &SubmitPanel::replySupporterInputField),
     Field("mentionedUserIdInputField", &SubmitPanel::mentionedUserIdInputField),
     Field("telegramInputField", &SubmitPanel::telegramInputField),
     Field("instagramInputField", &SubmitPanel::instagramInputField),
     Field("rubikaInputField", &SubmitPanel::rubikaInputField), Field("toggleGroup", &SubmitPanel::toggleGroup),
     Field("card", &SubmitPanel::card)}};
const TypeOf<SubmitPreview> SubmitPreview::type{
    "Features.AdvanceSupporter.SubmitSupporterPanelPreviewVornView",
    {Base<ui::BasePopup>(), Field("submitButton", &SubmitPreview::submitButton),
     Field("draftButton", &SubmitPreview::draftButton),
     Field("supportBannerViewPlacement", &SubmitPreview::supportBannerViewPlacement)}};
const TypeOf<DraftedSupportBannersVornView> DraftedSupportBannersVornView::type{
    "Features.AdvanceSupporter.DraftedSupportBannersVornView",
    {Base<ui::BasePopup>(),
     Field("supportBannerViewPlacement", &DraftedSupportBannersVornView::supportBannerViewPlacement)}};
const TypeOf<DraftRow> DraftRow::type{"Features.AdvanceSupporter.DraftedSupportBannerContainerVornView",
                                      {Field("completeButton", &DraftRow::completeButton),
                                       Field("viewTransformPlacement", &DraftRow::viewTransformPlacement)}};

void RelationIconToggleVornView::Setup(const std::string& relationId, ToggleGroup& group) {
    relationId_ = relationId;
    GetNode().name = "Relation_" + relationId;
    toggle->group = &group;
    toggle->changed.Add(this, [this](bool on) {
        constexpr double kOnScale = 0.9, kSeconds = 0.25;
        Tween::Kill(*icon);
        Tween::Scale(*icon, on ? Vec2{kOnScale, kOnScale} : Vec2{1, 1}, kSeconds).SetEase(Ease::OutBack);
    });
    icon->Find<MentionedPlayerRelationAttributeVornView>()
        ->ShowAsset(SupporterAssetProvider::RelationIconAssetContainer, relationId)
        .Forget();
}

void SubmitSupporterPanelVornView::SetMottoCharacterLimit(int limit) {
    mottoInputField->SetCharacterLimit(limit);
    mottoInputField->SetPlaceholderText(Texts::Get("supporter.submit.motto_hint", {ui::NumberText(limit)}));
}

void SubmitSupporterPanelVornView::ShowCard(SupportBannerVornView& banner) {
    const Node& place = banner.RetrieveAttributeView<SupportMottoAttributeVornView>().GetNode();
    Node& input = mottoInputField->GetNode();
    input.MoveTo(banner.GetNode());
    input.SetIndex(place.Index());
}

void SubmitSupporterPanelVornView::AddRelationToggle(const std::string& relationId) {
    Templates::Build<RelationIconToggleVornView>(toggleGroup->GetNode()).Setup(relationId, *toggleGroup);
}

void SubmitSupporterPanelVornView::SetDraftData(SupportBannerModel& draft) {
    mottoInputField->SetText(draft.ValueOf<SupportMottoAttribute>().Motto);
    mentionedUserIdInputField->SetText(draft.ValueOf<MentionedPlayerAvatarAttribute>().OrganizationId);
    if (const auto replied = draft.ValueOf<RepliedSupportAttribute>().RepliedSupport)
        replySupporterInputField->SetText(std::to_string(replied->Id()));
    for (auto& entry : draft.ValueOf<SupporterSocialMediaAttribute>().SocialsData)
        FieldOf(entry.Type).SetText(entry.Link);
    const std::string relation = draft.ValueOf<MentionedPlayerRelationAttribute>().RelationType;
    for (auto* sign : GetNode().FindAll<RelationIconToggleVornView>())
        sign->toggle->Set(sign->GetRelationIconId() == relation);
}

BannerInputs SubmitSupporterPanelVornView::GetInputs() const {
    BannerInputs inputs{.motto = SingleParagraph(mottoInputField->Text()),
                        .replySupporterId = replySupporterInputField->Text(),
                        .mentionedUserId = mentionedUserIdInputField->Text()};
    for (auto* sign : GetNode().FindAll<RelationIconToggleVornView>())
        if (sign->toggle->On()) inputs.relationIconId = sign->GetRelationIconId();
    for (auto network : {SocialMediaType::Telegram, SocialMediaType::Instagram, SocialMediaType::Rubika})
        inputs.socialIds.push_back({network, FieldOf(network).Text()});
    return inputs;
}

void SubmitSupporterPanelVornView::ResetErrors() {
    replySupporterInputField->ResetError();
    mentionedUserIdInputField->ResetError();
}

void SubmitSupporterPanelVornView::ShowError(Input& field, const std::string& message) {
    ui::Fold::Open(field);
    field.InvokeError(message);
}

SubmitSupporterPanelVornView::Input& SubmitSupporterPanelVornView::FieldOf(SocialMediaType network) const {
    if (network == SocialMediaType::Telegram) return *telegramInputField;
    return network == SocialMediaType::Instagram ? *instagramInputField : *rubikaInputField;
}

}  // namespace supporter
