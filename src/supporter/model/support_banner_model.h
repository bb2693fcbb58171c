#pragma once
#include <variant>

#include "foundation/util/date_time.h"

namespace supporter {

class SupportBannerModel;
/// Shared, so that a reaction on one view of a banner shows in the next one.
using BannerPtr = std::shared_ptr<SupportBannerModel>;
using Banners = std::vector<BannerPtr>;

enum class SupportBannerSection { SupportTab, MainMenu, MatchMaking };  // where banners are requested for
enum class SupportBannerStyle { SupportTab, MainMenu, MatchMaking };    // how a banner is laid out
enum class SocialMediaType { Instagram, Telegram, Rubika };

struct SocialMediaDto {
    SocialMediaType Type = SocialMediaType::Instagram;
    std::string Link;
    bool operator==(const SocialMediaDto&) const = default;
    FIELDS(Type, Link)
};
struct ReactionData {
    std::string ReactionSlug;
    int Amount = 0;
    FIELDS(ReactionSlug, Amount)
};

// Drafts are stored under the names of these attributes and their members.
struct SupportIdAttribute {
    int Id = 0;
    FIELDS(Id)
};
struct SupportMottoAttribute {
    std::string Motto;
    FIELDS(Motto)
};
struct SupportTypeAttribute {
    std::string SupportType;
    FIELDS(SupportType)
};
struct SupportSubmitTimeAttribute {
    foundation::DateTime SubmitTime;
    FIELDS(SubmitTime)
};
struct SupportPurchaseTypeAttribute {
    std::string PurchaseType;  // "purchase", "reward" or "honorary"
    FIELDS(PurchaseType)
};
struct SupporterNameAttribute {
    std::string Name, ProfileTheme;
    FIELDS(Name, ProfileTheme)
};
struct SupporterAvatarAttribute {
    int UserId = 0, AvatarId = 0;
    FIELDS(UserId, AvatarId)
};
struct SupporterTagAttribute {
    std::string Tag;
    bool IsOwner = false;
    FIELDS(Tag, IsOwner)
};
struct SupporterSocialMediaAttribute {
    std::vector<SocialMediaDto> SocialsData;
    FIELDS(SocialsData)
};
struct SupportReactionsAttribute {
    std::string MySelectedReactionSlug;
    std::vector<ReactionData> ReactionsData;  // the largest count first
    FIELDS(MySelectedReactionSlug, ReactionsData)
};
struct MentionedPlayerUsernameAttribute {
    std::string Username;
    int UserId = 0;
    FIELDS(Username, UserId)
};
struct MentionedPlayerRelationAttribute {
    std::string RelationType;
    FIELDS(RelationType)
};
struct MentionedPlayerAvatarAttribute {
    int AvatarId = 0, UserId = 0;
    std::string OrganizationId;
    FIELDS(AvatarId, UserId, OrganizationId)
};
struct RepliedSupportAttribute {
    BannerPtr RepliedSupport;
    FIELDS(RepliedSupport)
};
struct SupportReportAttribute {};

using SupportBannerAttribute =
    std::variant<SupportIdAttribute, SupportMottoAttribute, SupportTypeAttribute, SupportSubmitTimeAttribute,
                 SupportPurchaseTypeAttribute, SupporterNameAttribute, SupporterAvatarAttribute, SupporterTagAttribute,
                 SupporterSocialMediaAttribute, SupportReactionsAttribute, MentionedPlayerUsernameAttribute,
                 MentionedPlayerRelationAttribute, MentionedPlayerAvatarAttribute, RepliedSupportAttribute,
                 SupportReportAttribute>;

/// What is known of something, as typed attributes: one for each thing that is known.
template <class Attribute> class AttributeList {
public:
    std::vector<Attribute> attributes;

    void Add(Attribute attribute) { attributes.push_back(std::move(attribute)); }
    /// The first of its kind, or null.
    template <class T> const T* GetAttribute() const {
        for (auto& attribute : attributes)
            if (auto* found = std::get_if<T>(&attribute)) return found;
        return nullptr;
    }
    template <class T> T* GetAttribute() { return const_cast<T*>(std::as_const(*this).template GetAttribute<T>()); }
    /// A copy of that, or an empty one.
    template <class T> T ValueOf() const {
        auto* found = GetAttribute<T>();
        return found ? *found : T();
    }
};

/// A banner, or a support that is not yet one.
class SupportBannerModel : public AttributeList<SupportBannerAttribute> {
public:
    int Id() const { return ValueOf<SupportIdAttribute>().Id; }
    std::string SupportType() const { return ValueOf<SupportTypeAttribute>().SupportType; }
};

struct SupportInfoBannerTypeAttribute {
    std::string SupportType, ImageUrl;
};
struct SupportInfoBannerDescriptionAttribute {
    std::string SupportInfoDescription;
};
using SupportInfoBannerAttribute = std::variant<SupportInfoBannerTypeAttribute, SupportInfoBannerDescriptionAttribute>;

/// One tier in the information popup.
struct SupportInfoBannerModel : AttributeList<SupportInfoBannerAttribute> {};

struct SupportInfoPopupModel {
    std::vector<SupportInfoBannerModel> supportInfoBannerModels;
    std::string description;
};

/// What publishes a support. Ids are as the player typed them; links are whole addresses.
struct SubmitSupporterDto {
    std::string SupportId, Message, InstagramLink, TelegramLink, RubikaLink, ReplyTo, MentionType, MentionedUser;
};

}  // namespace supporter

/// The form of a stored draft. Reading refuses a "$type" that is not one of the attributes.
template <> struct engine::JsonForm<supporter::SupportBannerModel> {
    static void Read(const Json& from, supporter::SupportBannerModel& to);
    static Json Write(const supporter::SupportBannerModel& from);
};
