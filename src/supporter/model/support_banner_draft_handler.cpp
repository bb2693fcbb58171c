/*
 * Keeps unfinished banners as one JSON text in the device's stored data. Each operation reads and
 * parses the whole list, and the ones that change it write the whole list back, so nothing is held
 * in memory between calls. A banner is stored as a list of attributes, each tagged with a "$type"
 * that decides which alternative of the variant is read back. A tag that matches none throws a
 * JsonError, which the loading function turns into an empty list.
 */
#include "supporter/model/support_banner_draft_handler.h"

#include "foundation/data/data_manager.h"

using namespace engine;

namespace supporter {
namespace {

/// In the order of SupportBannerAttribute.
constexpr std::array<const char*, std::variant_size_v<SupportBannerAttribute>> kAttributeNames{
    "SupportIdAttribute",
    "SupportMottoAttribute",
    "SupportTypeAttribute",
    "SupportSubmitTimeAttribute",
    "SupportPurchaseTypeAttribute",
    "SupporterNameAttribute",
    "SupporterAvatarAttribute",
    "SupporterTagAttribute",
    "SupporterSocialMediaAttribute",
    "SupportReactionsAttribute",
    "MentionedPlayerUsernameAttribute",
    "MentionedPlayerRelationAttribute",
    "MentionedPlayerAvatarAttribute",
    "RepliedSupportAttribute",
    "SupportReportAttribute"};

// Reading compares this text in full, so changing any part of it makes the drafts already on
// devices unreadable.
std::string StoredTypeName(std::size_t index) {
    return "Features.AdvanceSupporter.Runtime.InterfaceAdapter.Model.Attributes." +
           std::string(kAttributeNames[index]) + ", AdvanceSupporter.Runtime.InterfaceAdapter";
}

// Tries the alternatives one after another: each index is its own instantiation, and the one past
// the last name throws.
template <std::size_t index = 0> SupportBannerAttribute ReadAttribute(const Json& stored) {
    if constexpr (index == kAttributeNames.size()) {
        throw JsonError("unknown attribute of a banner");
    } else {
        if (stored.Get("$type", "") != StoredTypeName(index)) return ReadAttribute<index + 1>(stored);
        std::variant_alternative_t<index, SupportBannerAttribute> attribute;
        // An attribute without members has no fields to read; its tag alone says that it is there.
        if constexpr (!std::is_empty_v<decltype(attribute)>) ReadValue(stored, attribute);
        return attribute;
    }
}

Json WriteAttribute(const SupportBannerAttribute& attribute) {
    auto membersOf = []<class T>(const T& value) {
        if constexpr (std::is_empty_v<T>)
            return Json::Object();
        else
            return ToJson(value);
    };
    const Json members = std::visit(membersOf, attribute);
    Json stored{{"$type", StoredTypeName(attribute.index())}};
    // The members are stored beside "$type" in the same object, not nested under it.
    for (auto& [name, value] : members.Members())
        stored.Set(name, value);
    return stored;
}

void StoreDrafts(const Banners& drafts) {
    foundation::SetData<foundation::DraftedSupportBannersData>(ToJson(drafts).Text());
}

// Tells whether anything was removed, so that a caller can skip writing an unchanged list.
bool EraseDraft(Banners& drafts, int supportId) {
    return std::erase_if(drafts, [&](auto& draft) { return draft->Id() == supportId; }) > 0;
}

}  // namespace

// The list is read as a whole: a single unreadable attribute leaves no drafts at all, not just one
// fewer.
Banners SupportBannerDraftHandler::LoadCachedSupportBannerModels() {
    try {
        auto drafts = FromJson<Banners>(Json::Parse(foundation::Data<foundation::DraftedSupportBannersData>()));
        // The functions below call Id() on each entry without a check, so null entries must go
        // first.
        std::erase(drafts, nullptr);
        return drafts;
    } catch (const JsonError&) {
        return {};
    }
}

// The draft is parsed anew on each call. Changes to it are stored only once it is passed to
// CacheSupportBannerData.
BannerPtr SupportBannerDraftHandler::RetrieveSupportBannerFromCache(int supportId) {
    for (auto& draft : LoadCachedSupportBannerModels())
        if (draft->Id() == supportId) return draft;
    return nullptr;
}

void SupportBannerDraftHandler::CacheSupportBannerData(const BannerPtr& draft) {
    Banners drafts = LoadCachedSupportBannerModels();
    // Removing the earlier draft first keeps one for each support; a draft saved again moves to
    // the end of the list.
    EraseDraft(drafts, draft->Id());
    drafts.push_back(draft);
    StoreDrafts(drafts);
}

void SupportBannerDraftHandler::RemoveSupportBannerFromCache(int supportId) {
    if (Banners drafts = LoadCachedSupportBannerModels(); EraseDraft(drafts, supportId)) StoreDrafts(drafts);
}

}  // namespace supporter

// Adds to the attributes that the model already has and does not clear them.
void JsonForm<supporter::SupportBannerModel>::Read(const Json& from, supporter::SupportBannerModel& to) {
    for (auto& stored : from["attributes"].Items())
        to.Add(supporter::ReadAttribute(stored));
}

Json JsonForm<supporter::SupportBannerModel>::Write(const supporter::SupportBannerModel& from) {
    Json attributes = Json::Array();
    for (auto& attribute : from.attributes)
        attributes.Add(supporter::WriteAttribute(attribute));
    return {{"attributes", attributes}};
}
