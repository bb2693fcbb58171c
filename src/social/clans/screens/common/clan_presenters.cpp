/*
 * Fills any view that contains clan presenters with a clan's data. PresentClan finds the
 * presenters, and each writes its part and answers whether there is something to show, which
 * decides if its node is visible. ClanAttributePresenter passes one member of ClanData to the
 * presentation on its node, while the avatar presenter loads its picture in the background.
 * PresentOwnClan first drops a tag that the clan may not wear now.
 */
#include "social/clans/screens/common/clan_presenters.h"

#include "engine/device/device.h"
#include "engine/kernel/enums.h"
#include "net/cache/image_load_manager.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

void PresentClan(Node& view, const ClanData& clan) {
    // A further attribute needs a presenter in the view and no change here.
    for (auto* presenter : view.FindAll<ClanPresenter>())
        presenter->GetNode().SetActive(presenter->Present(clan));
}

void PresentOwnClan(Node& view, const ClanMainData& own) {
    // A copy, so that dropping the tag leaves the caller's record whole.
    ClanData clan = own.clanData;
    // In penalty time the tag's data can still be there, though the tag has expired. With it
    // reset, ClanTagPresentation returns false and its node is hidden; ActiveTag and
    // CloseToDeadline keep it.
    if (own.tagState == TagState::InPenaltyTime || own.tagState == TagState::NoneTag) clan.tag.reset();
    PresentClan(view, clan);
}

const TypeOf<ClanAvatarPresenter> ClanAvatarPresenter::type{
    "Features.Clan.ClanAvatarPresenter",
    {Field("image", &ClanAvatarPresenter::image),
     Field("avatarLoadingPresentation", &ClanAvatarPresenter::avatarLoadingPresentation)}};

bool ClanAvatarPresenter::Present(const ClanData& clan) {
    Setup(clan.cosmetics);
    // True even without an avatar, because Setup then shows the shield.
    return true;
}

void ClanAvatarPresenter::Setup(const ClanCosmeticsData& cosmetics) {
    const std::string url = cosmetics.FetchClanAsset().value_or(ClanAsset()).imageUrl;
    // shownUrl_ is set only once a picture is on display, so a load that failed or is still
    // running doesn't count as shown and is started again.
    if (!url.empty() && url == shownUrl_) return;
    // Ends the load of the previous avatar, so that a slow picture can't arrive later and cover
    // the new one.
    load_.End();
    // Must be cleared along with the image. Otherwise, after A was shown and B failed to load, a
    // return to A would stop at the check above and leave the shield.
    shownUrl_.clear();
    image->sprite = Sprite::Named("shield");
    // With an empty url this also hides the loading sign of a load that was ended before it could
    // do so itself.
    avatarLoadingPresentation->SetActive(!url.empty());
    if (!url.empty()) LoadPicture(url, load_).Forget();
}

// Takes the url by value, because the coroutine can outlive the caller's string.
Task<> ClanAvatarPresenter::LoadPicture(std::string url, Lifetime&) {
    const Sprite picture =
        co_await foundation::ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(url);
    avatarLoadingPresentation->SetActive(false);
    // A failed download leaves the shield without a loading sign, and shownUrl_ empty, so the next
    // Setup tries again.
    if (!picture) co_return;
    image->sprite = picture;
    shownUrl_ = url;
}

// RequestOnlyPolicy gives "clans.policy.RequestOnlyPolicy", so each policy needs a text under its
// exact enum name.
std::string ClanMemberAdditionPolicyRepository::GetPolicyNameKey(ClanMemberAdditionPolicy policy) {
    return "clans.policy." + EnumName(policy);
}

Sprite ClanMemberAdditionPolicyRepository::GetPolicySprite(ClanMemberAdditionPolicy policy) {
    if (policy == ClanMemberAdditionPolicy::AddEveryonePolicy) return Sprite::Named("ph_globe");
    // The lock is the fallback: a policy added later would get it too.
    return Sprite::Named(policy == ClanMemberAdditionPolicy::RequestOnlyPolicy ? "ph_mail" : "ph_lock");
}

class ClanNamePresentation final : public Component {
public:
    static const TypeOf<ClanNamePresentation> type;
    bool Setup(const ClanNameData& data) {
        name->SetText(data.name);
        return true;
    }

private:
    Ref<Label> name;
};
const TypeOf<ClanNamePresentation> ClanNamePresentation::type{"Features.Clan.ClanNamePresentation",
                                                              {Field("name", &ClanNamePresentation::name)}};

/// The ID by which players find the clan. Its button copies it.
class ClanIdPresentation final : public Component {
public:
    static const TypeOf<ClanIdPresentation> type;
    bool Setup(const ClanIdentificationData& data) {
        idText->SetText(data.organizationId);
        // An empty ID hides the node, so the player isn't offered an empty text to copy.
        return !data.organizationId.empty();
    }

private:
    void Copy() {
        // Copies what the label shows, so decorating that text would change what players paste.
        Device::Get().SetClipboard(idText->Text());
        ui::Toast(ui::ToastKey::ClanIdCopied);
    }
    Ref<Label> idText;
};
const TypeOf<ClanIdPresentation> ClanIdPresentation::type{
    "Features.Clan.ClanIdPresentation",
    {Field("idText", &ClanIdPresentation::idText), Operation("Copy", &ClanIdPresentation::Copy)}};

class ClanMemberAdditionPolicyPresentation final : public Component {
public:
    static const TypeOf<ClanMemberAdditionPolicyPresentation> type;
    bool Setup(const ClanMemberAdditionPolicyData& data) {
        // Hides the node for an unknown policy, since neither the picture nor the text could be
        // chosen.
        if (!data.memberAdditionPolicy) return false;
        image->sprite = ClanMemberAdditionPolicyRepository::GetPolicySprite(*data.memberAdditionPolicy);
        text->SetKey(ClanMemberAdditionPolicyRepository::GetPolicyNameKey(*data.memberAdditionPolicy));
        return true;
    }

private:
    Ref<Image> image;
    Ref<Label> text;
};
const TypeOf<ClanMemberAdditionPolicyPresentation> ClanMemberAdditionPolicyPresentation::type{
    "Features.Clan.ClanMemberAdditionPolicyPresentation",
    {Field("image", &ClanMemberAdditionPolicyPresentation::image),
     Field("text", &ClanMemberAdditionPolicyPresentation::text)}};

class ClanMembersCountPresentation final : public Component {
public:
    static const TypeOf<ClanMembersCountPresentation> type;
    bool Setup(const std::optional<ClanMembersData>& data) {
        if (!data) return false;
        // Counts the records, not their contents, so the empty ones of search results serve as
        // well: 12 records and a capacity of 30 read as 12/30.
        membersCount->SetText(ui::NumberText(std::ssize(data->members)) + "/" +
                              ui::NumberText(data->maxMembersCapacity));
        return true;
    }

private:
    Ref<Label> membersCount;
};
const TypeOf<ClanMembersCountPresentation> ClanMembersCountPresentation::type{
    "Features.Clan.ClanMembersCountPresentation", {Field("membersCount", &ClanMembersCountPresentation::membersCount)}};

class ClanTagPresentation final : public Component {
public:
    static const TypeOf<ClanTagPresentation> type;
    bool Setup(const std::optional<ClanTagData>& data) {
        // Without a tag the label keeps its old text, which the false result hides with the node.
        if (data) tagName->SetText(data->tagName);
        return data.has_value();
    }

private:
    Ref<Label> tagName;
};
const TypeOf<ClanTagPresentation> ClanTagPresentation::type{"Features.Clan.ClanTagPresentation",
                                                            {Field("tagName", &ClanTagPresentation::tagName)}};

/// Hands one attribute of the clan to the presentation on the same node, which writes it into the template's widgets.
template <foundation::FixedText fullName, class Presentation, auto attribute>
class ClanAttributePresenter final : public ClanPresenter {
public:
    static inline const TypeOf<ClanAttributePresenter> type{fullName.text, {}};
    bool Present(const ClanData& clan) override {
        // The result of Find isn't checked, so the presenter's node must hold the matching
        // presentation.
        return this->GetNode().template Find<Presentation>()->Setup(clan.*attribute);
    }
};
// Explicit instantiation defines the static `type` of each presenter, though no code here uses
// these classes otherwise. The two name presenters differ only in their type name.
template class ClanAttributePresenter<"Features.Clan.ClanNamePresenter", ClanNamePresentation, &ClanData::name>;
template class ClanAttributePresenter<"Features.Clan.ClanMainPageNamePresenter", ClanNamePresentation, &ClanData::name>;
template class ClanAttributePresenter<"Features.Clan.ClanIdPresenter", ClanIdPresentation, &ClanData::identification>;
template class ClanAttributePresenter<"Features.Clan.ClanMemberAdditionPolicyPresenter",
                                      ClanMemberAdditionPolicyPresentation, &ClanData::policy>;
template class ClanAttributePresenter<"Features.Clan.ClanMembersCountPresenter", ClanMembersCountPresentation,
                                      &ClanData::members>;
template class ClanAttributePresenter<"Features.Clan.ClanTagPresenter", ClanTagPresentation, &ClanData::tag>;

}  // namespace social::clans
