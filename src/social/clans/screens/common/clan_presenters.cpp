#include "social/clans/screens/common/clan_presenters.h"

#include "engine/device/device.h"
#include "engine/kernel/enums.h"
#include "net/cache/image_load_manager.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

void PresentClan(Node& view, const ClanData& clan) {
    for (auto* presenter : view.FindAll<ClanPresenter>())
        presenter->GetNode().SetActive(presenter->Present(clan));
}

void PresentOwnClan(Node& view, const ClanMainData& own) {
    ClanData clan = own.clanData;
    if (own.tagState == TagState::InPenaltyTime || own.tagState == TagState::NoneTag) clan.tag.reset();
    PresentClan(view, clan);
}

const TypeOf<ClanAvatarPresenter> ClanAvatarPresenter::type{
    "Features.Clan.ClanAvatarPresenter",
    {Field("image", &ClanAvatarPresenter::image),
     Field("avatarLoadingPresentation", &ClanAvatarPresenter::avatarLoadingPresentation)}};

bool ClanAvatarPresenter::Present(const ClanData& clan) {
    Setup(clan.cosmetics);
    return true;
}

void ClanAvatarPresenter::Setup(const ClanCosmeticsData& cosmetics) {
    const std::string url = cosmetics.FetchClanAsset().value_or(ClanAsset()).imageUrl;
    if (!url.empty() && url == shownUrl_) return;
    load_.End();
    shownUrl_.clear();
    image->sprite = Sprite::Named("shield");
    avatarLoadingPresentation->SetActive(!url.empty());
    if (!url.empty()) LoadPicture(url, load_).Forget();
}

Task<> ClanAvatarPresenter::LoadPicture(std::string url, Lifetime&) {
    auto download = foundation::ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(url);
    const Sprite picture = co_await download;
    avatarLoadingPresentation->SetActive(false);
    if (!picture) co_return;
    image->sprite = picture;
    shownUrl_ = url;
}

std::string ClanMemberAdditionPolicyRepository::GetPolicyNameKey(ClanMemberAdditionPolicy policy) {
    return "clans.policy." + EnumName(policy);
}

Sprite ClanMemberAdditionPolicyRepository::GetPolicySprite(ClanMemberAdditionPolicy policy) {
    if (policy == ClanMemberAdditionPolicy::AddEveryonePolicy) return Sprite::Named("ph_globe");
    return Sprite::Named(policy == ClanMemberAdditionPolicy::RequestOnlyPolicy ? "ph_mail" : "ph_lock");
}

class ClanNamePresenter final : public ClanPresenter {
public:
    static const TypeOf<ClanNamePresenter> type;
    bool Present(const ClanData& clan) override {
        text->SetText(clan.name.name);
        return true;
    }

private:
    Ref<Label> text;
};
const TypeOf<ClanNamePresenter> ClanNamePresenter::type{"Features.Clan.ClanNamePresenter",
                                                        {Field("text", &ClanNamePresenter::text)}};

/// The ID by which players find the clan. Its button copies it.
class ClanIdPresenter final : public ClanPresenter {
public:
    static const TypeOf<ClanIdPresenter> type;
    bool Present(const ClanData& clan) override {
        idText->SetText(clan.identification.organizationId);
        return !clan.identification.organizationId.empty();
    }

private:
    void Copy() {
        Device::Get().SetClipboard(idText->Text());
        ui::Toast(ui::ToastKey::ClanIdCopied);
    }
    Ref<Label> idText;
};
const TypeOf<ClanIdPresenter> ClanIdPresenter::type{
    "Features.Clan.ClanIdPresenter",
    {Field("idText", &ClanIdPresenter::idText), Operation("Copy", &ClanIdPresenter::Copy)}};

class ClanMemberAdditionPolicyPresenter final : public ClanPresenter {
public:
    static const TypeOf<ClanMemberAdditionPolicyPresenter> type;
    bool Present(const ClanData& clan) override {
        const auto policy = clan.policy.memberAdditionPolicy;
        if (!policy) return false;
        image->sprite = ClanMemberAdditionPolicyRepository::GetPolicySprite(*policy);
        text->SetKey(ClanMemberAdditionPolicyRepository::GetPolicyNameKey(*policy));
        return true;
    }

private:
    Ref<Image> image;
    Ref<Label> text;
};
const TypeOf<ClanMemberAdditionPolicyPresenter> ClanMemberAdditionPolicyPresenter::type{
    "Features.Clan.ClanMemberAdditionPolicyPresenter",
    {Field("image", &ClanMemberAdditionPolicyPresenter::image),
     Field("text", &ClanMemberAdditionPolicyPresenter::text)}};

class ClanMembersCountPresenter final : public ClanPresenter {
public:
    static const TypeOf<ClanMembersCountPresenter> type;
    bool Present(const ClanData& clan) override {
        if (!clan.members) return false;
        membersCount->SetText(ui::NumberText(std::ssize(clan.members->members)) + "/" +
                              ui::NumberText(clan.members->maxMembersCapacity));
        return true;
    }

private:
    Ref<Label> membersCount;
};
const TypeOf<ClanMembersCountPresenter> ClanMembersCountPresenter::type{
    "Features.Clan.ClanMembersCountPresenter", {Field("membersCount", &ClanMembersCountPresenter::membersCount)}};

class ClanTagPresenter final : public ClanPresenter {
public:
    static const TypeOf<ClanTagPresenter> type;
    bool Present(const ClanData& clan) override {
        if (clan.tag) tagName->SetText(clan.tag->tagName);
        return clan.tag.has_value();
    }

private:
    Ref<Label> tagName;
};
const TypeOf<ClanTagPresenter> ClanTagPresenter::type{"Features.Clan.ClanTagPresenter",
                                                      {Field("tagName", &ClanTagPresenter::tagName)}};

}  // namespace social::clans
