#include "supporter/server/support_banner_adapter.h"

#include "account/user/user_model.h"
#include "engine/kernel/paragraph.h"
#include "engine/kernel/strings.h"
#include "supporter/model/banner_texts.h"

using engine::IsBlank;

namespace supporter {
namespace {

void AddContent(SupportBannerModel& model, const ReplyToDto& dto) {
    if (dto.Id) model.Add(SupportIdAttribute{*dto.Id});
    if (!IsBlank(dto.Message)) model.Add(SupportMottoAttribute{engine::SingleParagraph(dto.Message)});
    if (!IsBlank(dto.SupportType)) model.Add(SupportTypeAttribute{dto.SupportType});
}

void AddOrigin(SupportBannerModel& model, const ReplyToDto& dto) {
    if (const auto time = foundation::ParseDateTime(dto.ApprovalDate)) model.Add(SupportSubmitTimeAttribute{*time});
    if (!IsBlank(dto.Reason)) model.Add(SupportPurchaseTypeAttribute{dto.Reason});
}

void AddSupporter(SupportBannerModel& model, const std::optional<PlayerDto>& player) {
    if (!player) return;
    const std::string theme = account::ProfileThemeReader::ReadThemeName(player->ProfileTheme);
    if (!IsBlank(player->ProfileName)) model.Add(SupporterNameAttribute{player->ProfileName, theme});
    if (const auto avatar = ParseId(player->Avatar); avatar && player->Id)
        model.Add(SupporterAvatarAttribute{.UserId = *player->Id, .AvatarId = *avatar});
}

void AddSocialLinks(SupportBannerModel& model, const SupportBannerDto& dto) {
    using enum SocialMediaType;
    std::vector<SocialMediaDto> links{
        {Instagram, dto.InstagramLink}, {Telegram, dto.TelegramLink}, {Rubika, dto.RubikaLink}};
    std::erase_if(links, [](auto& entry) { return IsBlank(entry.Link); });
    if (!links.empty()) model.Add(SupporterSocialMediaAttribute{links});
}

void AddReactions(SupportBannerModel& model, const SupportBannerDto& dto) {
    std::vector<ReactionData> reactions;
    for (auto& [slug, count] : dto.Reactions)
        if (count > 0) reactions.push_back({slug, count});
    std::ranges::stable_sort(reactions, std::greater(), &ReactionData::Amount);
    model.Add(SupportReactionsAttribute{dto.MyReaction, reactions});
}

void AddMention(SupportBannerModel& model, const ReplyToDto& dto) {
    const auto& player = dto.MentionedUser;
    if (!player) return;
    const int id = player->Id.value_or(0);
    if (!IsBlank(player->ProfileName)) model.Add(MentionedPlayerUsernameAttribute{player->ProfileName, id});
    if (!IsBlank(dto.MentionType)) model.Add(MentionedPlayerRelationAttribute{dto.MentionType});
    if (const auto avatar = ParseId(player->Avatar))
        model.Add(
            MentionedPlayerAvatarAttribute{.AvatarId = *avatar, .UserId = id, .OrganizationId = player->ZolvaneId});
}

}  // namespace

Banners SupportBannerAdapter::ConvertToSupportBannerModels(const SupportDtos& page) {
    Banners banners;
    for (auto& dto : page.Results)
        if (dto) banners.push_back(ConvertToSupportBannerModel(*dto));
    return banners;
}

BannerPtr SupportBannerAdapter::ConvertToSupportBannerModel(const SupportBannerDto& dto) {
    auto model = std::make_shared<SupportBannerModel>();
    AddContent(*model, dto);
    AddOrigin(*model, dto);
    AddSupporter(*model, dto.Player);
    if (dto.Player && dto.Player->Clan)
        model->Add(SupporterTagAttribute{dto.Player->Clan->Tag, dto.Player->Clan->Role == "owner"});
    AddSocialLinks(*model, dto);
    AddReactions(*model, dto);
    AddMention(*model, dto);
    if (dto.ReplyTo) model->Add(RepliedSupportAttribute{ConvertToRepliedSupportBannerModel(*dto.ReplyTo)});
    model->Add(SupportReportAttribute());
    return model;
}

BannerPtr SupportBannerAdapter::ConvertToRepliedSupportBannerModel(const ReplyToDto& dto) {
    auto model = std::make_shared<SupportBannerModel>();
    AddContent(*model, dto);
    AddSupporter(*model, dto.Player);
    AddOrigin(*model, dto);
    AddMention(*model, dto);
    return model;
}

}  // namespace supporter
