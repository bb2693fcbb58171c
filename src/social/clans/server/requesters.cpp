/*
 * Sends the player's clan and tag requests and turns each reply into a RequesterResult. A change
 * goes out through net::SendOnce, with a second request and a check that finds the wanted outcome
 * in the player's own clan, tag or inventory, or through net::RepeatUntilKnown with a refusal
 * code. ConvertReply then awaits the reply and converts its data, or lets FailureOf name the
 * failure. Plain reads join that path through SendAndConvert. Tag types, extensions and clan
 * capacity come from ServerClanDataContainerService, which has to be loaded first.
 */
#include "social/clans/server/requesters.h"

#include "foundation/util/log.h"
#include "net/http/send_once.h"
#include "rewards/result/wallet_refresh.h"
#include "social/clans/server/clan_data_adapter.h"
#include "social/clans/server/server_clan_data_container_service.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/failure_text.h"

namespace social::clans {
namespace {

using Adapter = ClanDataAdapter;
using enum FailureKind;

/// What a reason means, in all calls. Any other is told in its own words.
struct Reason {
    std::string code;
    FailureKind kind;
    std::string detail{};  // when given, the server's must be the same
};
// The first match wins, so the access_denied rows with a detail must stand before the one without.
// The detail "clan_is_full" gives ClanIsFullError from the first row, while a detail that neither
// row names falls through to PlayerPermissionDeniedError.
const Reason kReasons[] = {{"access_denied", ClanIsFullError, "clan_is_full"},
                           {"access_denied", OtherUserAlreadyHasClanError, "in_another_clan"},
                           {"access_denied", PlayerPermissionDeniedError},
                           {"not_owner", PlayerPermissionDeniedError},
                           {"already_in_clan", AlreadyHasClanError},
                           {"in_another_clan", AlreadyHasClanError},
                           {"clan_is_full", ClanIsFullError},
                           {"not_accepting_request", ClanIsFullError},
                           {"clan_is_not_open", ClanIsClosedToJoinError},
                           {"last_member", LastMemberInClanError},
                           {"owner_of_clan", LeaderLeaveError},
                           {"already_has_tag", AlreadyHasTagError},
                           {"extension_overflow", TagExtensionExceededError},
                           {"insufficient_funds", NotEnoughCreditError},
                           {"payment_required", NotEnoughCreditError}};
const std::string ErrorClanNameInBody = "name";
const std::string ErrorTagInBody = "tag";

// Takes the first entry of the list under `field`: {"name": ["too rude", "too long"]} gives "too
// rude". An empty field name, a body that is not a JSON map, an empty list or a first entry that
// is not text gives none, and FailureOf goes on to the codes.
std::optional<std::string> ReadFieldError(const std::string& text, const std::string& field) {
    const auto body = engine::Json::TryParse(text);
    if (field.empty() || !body || !body->IsMap()) return std::nullopt;
    const engine::Json& messages = engine::record::Find(*body, field, true);
    if (!messages.IsList() || messages.Size() == 0 || !messages[0].IsString()) return std::nullopt;
    return messages[0].String();
}

/// A body such as {"name": ["too rude"]} wins over its code.
ClanActionFailureResult FailureOf(const net::RawReply& reply, const std::string& field) {
    if (const auto message = ReadFieldError(reply.text, field)) return {RequesterFailureError, *message};
    for (const Reason& reason : kReasons)
        if (reason.code == reply.code && (reason.detail.empty() || reason.detail == reply.detail)) return {reason.kind};
    return {RequesterFailureError, ui::FailureText(reply)};
}

/// `convert` makes the result's data from the response.
template <class Response, class Convert, class Data = std::invoke_result_t<Convert, Response&>>
Requested<Data> ConvertReply(engine::Task<net::Reply<Response>> sent, Convert convert, std::string field = "") {
    // `sent` and `field` are taken by value, so they live in this coroutine's frame while it
    // waits, even after the requester has returned.
    auto reply = co_await sent;
    RequesterResult<Data> result{.isLate = reply.isLate};
    // If `convert` throws, the assignment does not happen and responseData stays unset, although
    // the server has accepted the request.
    if (!reply)
        result.failure = FailureOf(reply, field);
    else
        engine::Guarded("clan response", [&] { result.responseData = convert(*reply); });
    // Both insufficient_funds and payment_required end up here. The refresh is not awaited, so the
    // caller gets the failure without waiting for the wallet.
    if (result.failure.kind == NotEnoughCreditError) rewards::RefreshWalletAndHud().Forget();
    co_return result;
}

// For replies without data. The lambda yields std::monostate so that responseData is still filled
// on success, and does not look like a failed conversion.
Requested<> ConvertReply(engine::Task<net::Reply<net::NoData>> sent, std::string field = "") {
    return ConvertReply(std::move(sent), [](net::NoData) { return std::monostate(); }, std::move(field));
}

/// For requests that change nothing.
template <class Response, class Convert, class Data = std::invoke_result_t<Convert, Response&>>
Requested<Data> SendAndConvert(const net::Request<Response>& request, Convert convert) {
    return ConvertReply(request.Send(), std::move(convert));
}

// What the player's clan looks like once a change is made. A refusal means that there is no clan.

using OwnClanReply = net::Reply<ClanDto>;

constexpr auto kIsIn = [](const ClanDto& own, int clan) { return own.Id == clan; };
// Takes the whole reply, unlike kIsIn, because having no clan is also an outcome it must
// recognise. After leaving clan 12, a reply without data or with clan 15 gives true, and one with
// clan 12 gives false.
constexpr auto kIsOut = [](const OwnClanReply& own, int clan) { return !own.data || own.data->Id != clan; };

// The pointer leads into `clan.Members` and is good only as long as that clan is. memberId is
// compared with the entry's own Id, not with the id of the user in it.
const ClanMemberWrapperDto* FindMember(const ClanDto& clan, int memberId) {
    const auto member = std::ranges::find(clan.Members, memberId, &ClanMemberWrapperDto::Id);
    return member == clan.Members.end() ? nullptr : &*member;
}

// Gives the tag and not just true, because kToTag needs a TagDto to build the result from. The
// comparison is exact, so `letters` must already be in upper case.
constexpr auto kFindTag = [](const TagDto& own, const std::string& letters) {
    return own.Tag == letters ? std::optional(own) : std::nullopt;
};

// `before` must hold the expiry as it was just before the request. If the server's was already
// later than that, an extension that never happened would pass as made.
constexpr auto kLastsLonger = [](const TagDto& own, const ClanTag& before) {
    return Adapter::CreateTag(own).expirationTime > before.expirationTime;
};

const ServerClanDataContainerService& ServerIds() {
    return foundation::ServiceLocator::Find<ServerClanDataContainerService>();
}

// Read from the first clan type, so it is the same for all clans, and 0 until the clan types are
// loaded.
int Capacity() { return ServerIds().GetMaxMemberCount().value_or(0); }

constexpr auto kToTag = [](const TagDto& tag) { return Adapter::CreateTag(tag); };

constexpr auto kToClanPage = [](const net::Paged<ClanResultDto>& page) {
    PaginatedData<ClanData> clans{.nextPageNumber = page.NextPage()};
    for (const auto& clan : page.Results)
        clans.data.push_back(Adapter::CreateClanData(clan, Capacity()));
    return clans;
};

/// The server selects by the id of the inventory's entry, so the inventory is loaded first.
Requested<> SelectAsset(int assetId) {
    auto inventory = co_await GetClanInventoryRequest().Send();
    // Without the inventory, or without the asset in it, a default result comes back and no change
    // is sent.
    if (!inventory) co_return RequesterResult<>();
    // Asset 7 in the entry with ID 31 is found by ClanAsset.ID 7. From there on only 31 counts:
    // the setter sends it and isSelected looks for it.
    const auto entry = std::ranges::find(*inventory, assetId, [](const auto& each) { return each.ClanAsset.ID; });
    if (entry == inventory->end()) co_return RequesterResult<>();
    const auto isSelected = [](const std::vector<ClanInventoryAssetDto>& entries, int id) {
        return std::ranges::any_of(entries, [id](const auto& each) { return each.ID == id && each.IsSelected; });
    };
    co_return co_await ConvertReply(
        net::SendOnce(ClanAssetsSetterRequest(entry->ID), GetClanInventoryRequest(), entry->ID, isSelected));
}

}  // namespace

// Membership and management

Requested<int> ClanCreateRequester::RequestToCreateClan(Clan clan, ClanMemberAdditionPolicy policy) {
    // A local of the coroutine, so the overlay stays until the avatar is dealt with too, whichever
    // co_return is taken.
    const ui::Loading loading("");
    const CreateClanRequest request(clan.clanName, "", 0, Adapter::JoinStateOf(policy));
    // The name is sent as typed but looked for trimmed: for " Foxes " the check wants a clan
    // called "Foxes".
    const auto findOwn = [](const ClanDto& own, const std::string& name) {
        return own.Name == name ? std::optional(own) : std::nullopt;
    };
    auto created = co_await ConvertReply(
        net::SendOnce(request, GetMyClanRequest(), engine::Trimmed(clan.clanName), findOwn),
        [](const ClanDto& made) { return made.Id; }, ErrorClanNameInBody);
    const auto avatar = clan.clanCosmeticModel.FetchClanAsset();
    if (!created.IsSucceed() || !avatar) co_return created;

    // The clan exists and is paid for, so this is a success whatever becomes of the avatar.
    const auto selected = co_await SelectAsset(avatar->id);
    created.isLate |= selected.isLate;
    if (!selected.IsSucceed()) foundation::LogWarning("The avatar of the new clan could not be set.");
    co_return created;
}

Requested<> ClanJoinRequester::RequestToJoinClan(int clanId) {
    return ConvertReply(net::SendOnce(JoinOpenClanRequest(clanId), GetMyClanRequest(), clanId, kIsIn));
}

// Asking to join does not make the player a member, so a check such as kIsIn could not tell
// whether the request arrived. The code already_in_clan is handed over instead.
Requested<> ClanCreateJoiningRequestRequester::RequestToCreateJoinRequest(int clanId) {
    return ConvertReply(net::RepeatUntilKnown(JoinRequestClanRequest(clanId), "already_in_clan"));
}

Requested<> ClanLeaveRequester::RequestToLeaveClan(int clanId) {
    return ConvertReply(net::SendOnce(LeaveClanRequest(clanId), GetMyClanRequest(), clanId, kIsOut));
}

Requested<> ClanKickMemberRequester::RequestToKickMember(int memberId) {
    const auto isOut = [](const ClanDto& own, int member) { return !FindMember(own, member); };
    return ConvertReply(net::SendOnce(KickClanMemberRequest(memberId), GetMyClanRequest(), memberId, isOut));
}

Requested<> ClanTransferOwnershipRequester::RequestToTransferOwnership(int clanId, int memberId) {
    // Being in the clan is not enough: the member's role must convert to Leader. A member who is
    // gone counts as not done.
    const auto isLeader = [](const ClanDto& own, int member) {
        const auto* heir = FindMember(own, member);
        return heir && Adapter::CreateClanRole(heir->Role) == ClanRole::Leader;
    };
    return ConvertReply(
        net::SendOnce(TransferOwnershipRequest(clanId, memberId), GetMyClanRequest(), memberId, isLeader));
}

Requested<> ClanDisbandRequester::RequestToDisbandClan(int clanId) {
    return ConvertReply(net::SendOnce(ClanDisbanderRequest(clanId), GetMyClanRequest(), clanId, kIsOut));
}

Requested<Member> ClanAcceptJoinRequestRequester::RequestToAcceptJoinRequest(int joinRequestId, int playerId) {
    const auto toMember = [](const JoinRequestAcceptDto& accepted) {
        return Adapter::CreateMember(accepted.Member, std::nullopt);
    };
    // Goes by the player's id, since the id of the new member's entry is not known beforehand. A
    // user without an id reads as 0, so playerId must not be 0. The member is wrapped in the
    // accept call's own type, so that toMember can convert it.
    const auto findPlayer = [](const ClanDto& own, int player) -> std::optional<JoinRequestAcceptDto> {
        for (const auto& member : own.Members)
            if (member.User.Get("id", 0) == player) return JoinRequestAcceptDto{member};
        return std::nullopt;
    };
    return ConvertReply(
        net::SendOnce(AcceptJoinRequestClanRequest(joinRequestId), GetMyClanRequest(), playerId, findPlayer), toMember);
}

Requested<> ClanDeclineJoinRequestRequester::RequestToDeclineJoinRequest(int joinRequestId) {
    return ConvertReply(net::RepeatUntilKnown(DeclineJoinRequestClanRequest(joinRequestId), "not_found"));
}

Requested<> ClanEditNameRequester::RequestToEditClanName(int clanId, const std::string& newClanName) {
    const auto isNamed = [](const ClanDto& own, const std::string& name) { return own.Name == name; };
    return ConvertReply(net::SendOnce(ClanNameChangerRequest(clanId, newClanName), GetMyClanRequest(),
                                      engine::Trimmed(newClanName), isNamed),
                        ErrorClanNameInBody);
}

Requested<> ClanChangeMemberAdditionPolicyRequester::RequestToChangeMemberAdditionPolicy(
    int clanId, ClanMemberAdditionPolicy newPolicy) {
    const std::string state = Adapter::JoinStateOf(newPolicy);
    const auto hasState = [](const ClanDto& own, const std::string& wanted) { return own.ClanJoinState == wanted; };
    return ConvertReply(net::SendOnce(ClanJoinStateChangerRequest(clanId, state), GetMyClanRequest(), state, hasState));
}

Requested<> ClanEditCosmeticRequester::RequestToChangeClanCosmetics(int assetId) {
    // Held until SelectAsset has finished. Returning its task without awaiting it would end the
    // overlay at once.
    const ui::Loading loading("");
    co_return co_await SelectAsset(assetId);
}

// Tags

Requested<ClanTag> ClanSubmitTagRequester::RequestToSubmitTag(std::string tagName) {
    // The type follows from the length: "WOLF" needs the one whose CharactersCount is 4. Without
    // such a type, or before the types are loaded, nothing is sent and a default result comes
    // back.
    const auto type = ServerIds().RetrieveTagTypeID(LetterCount(tagName));
    if (!type) co_return RequesterResult<ClanTag>();
    // Sent as typed but looked for in upper case, so "wolf" is checked as "WOLF".
    co_return co_await ConvertReply(
        net::SendOnce(SubmitTagRequest(*type, tagName), GetMyTagRequest(), engine::Upper(tagName), kFindTag), kToTag,
        ErrorTagInBody);
}

Requested<> ClanExtendTagRequester::RequestToExtendTag(ClanTag clanTag) {
    const auto extension = ServerIds().RetrieveTagTypeExtensionID(LetterCount(clanTag.name));
    if (!extension) co_return RequesterResult<>();
    co_return co_await ConvertReply(
        net::SendOnce(ExtendTagRequest(*extension, clanTag.id), GetMyTagRequest(), clanTag, kLastsLonger));
}

Requested<> ClanRenewTagRequester::RequestToRenewTag(ClanTag clanTag) {
    // Renewing shares the extension ids and the check with extending; only the request differs.
    const auto extension = ServerIds().RetrieveTagTypeExtensionID(LetterCount(clanTag.name));
    if (!extension) co_return RequesterResult<>();
    co_return co_await ConvertReply(
        net::SendOnce(RenewTagRequest(*extension, clanTag.id), GetMyTagRequest(), clanTag, kLastsLonger));
}

Requested<> ClanRelinquishTagRequester::RequestToRelinquishTag(int tagId) {
    // Takes the whole reply because owning no tag at all also means that this one was given up.
    const auto isFree = [](const net::Reply<TagDto>& own, int tag) { return !own.data || own.data->Id != tag; };
    return ConvertReply(net::SendOnce(TagRelinquisherRequest(tagId), GetMyTagRequest(), tagId, isFree));
}

Requested<> TagAppearanceChangerRequester::RequestToChangeTagAppearance(bool isTagHidden) {
    // `wanted` is the state asked for. When it is false, each state other than Hidden passes.
    const auto isHidden = [](const ClanDto& own, bool wanted) {
        return (Adapter::ExtractUserTagState(own) == TagAppreanceState::Hidden) == wanted;
    };
    return ConvertReply(net::SendOnce(TagAppearanceChangerRequest(isTagHidden ? "hidden" : "show"), GetMyClanRequest(),
                                      isTagHidden, isHidden, net::WhoWaits::Nobody));
}

Requested<ClanTag> ClanTagDataGetterRequester::RequestGetPlayerTag() {
    return SendAndConvert(GetMyTagRequest(), kToTag);
}

// The hidden state is read from the player's clan, not from the tag, hence a different request
// than in RequestGetPlayerTag.
Requested<bool> ClanTagDataGetterRequester::RequestIsPlayerTagHidden() {
    return SendAndConvert(GetMyClanRequest(), [](const ClanDto& clan) {
        return Adapter::ExtractUserTagState(clan) == TagAppreanceState::Hidden;
    });
}

// Other clans, and lists

Requested<ClanData> OthersClanGetterRequester::RequestToGetOthersClan(int clanId) {
    return SendAndConvert(GetClanRequest(clanId),
                          [](const ClanDto& clan) { return Adapter::CreateClanData(clan, Capacity()); });
}

RequestedPage<ClanData> SearchedClanGetterRequester::RequestToGetSearchedClans(const std::string& query,
                                                                               int pageNumber) {
    return SendAndConvert(SearchClanRequest(query, pageNumber), kToClanPage);
}

RequestedPage<ClanData> SuggestedClanGetterRequester::RequestToGetSuggestedClans(int pageNumber) {
    return SendAndConvert(SuggestedClansGetterRequest(pageNumber), kToClanPage);
}

RequestedPage<ClanTagData> ReleasedTagsGetterRequester::RequestToGetReleasedTags(const std::string& searchQuery,
                                                                                 int pageNumber) {
    return SendAndConvert(ReleasedTagsGetterRequest(searchQuery, pageNumber), [](const ReleasedTagsDto& page) {
        PaginatedData<ClanTagData> tags{.nextPageNumber = page.NextPage()};
        // Filled by position, so the order must follow the fields of ClanTagData. kLatestTime and
        // the present moment are put in here and do not come from the server.
        for (const auto& tag : page.Results)
            tags.data.push_back({tag.Id, "", tag.Tag, kLatestTime, ClanTimeNow()});
        return tags;
    });
}

RequestedPage<ClanAction> ClanActionsHistoryGetterRequester::RequestToGetClanActionsHistory(int pageNumber) {
    return SendAndConvert(GetClanNotificationsRequest(pageNumber), [](const NotificationListDto& page) {
        // Also by position: the entries first, then the next page's number.
        return PaginatedData<ClanAction>{Adapter::CreateClanActionHistory(page), page.NextPage()};
    });
}

RequestedPage<ClanJoinRequest> ClanJoinRequestsGetterRequester::RequestToGetClanJoinRequests(int pageNumber) {
    return SendAndConvert(GetJoinRequestsClanRequest(pageNumber), [](const ClanJoinRequestsResponseDto& page) {
        return PaginatedData<ClanJoinRequest>{Adapter::CreateJoinRequests(page), page.NextPage()};
    });
}

}  // namespace social::clans
