#include "social/clans/server/requesters.h"

#include "foundation/util/log.h"
#include "social/clans/server/clan_data_adapter.h"
#include "social/clans/server/server_clan_data_container_service.h"
#include "ui/loading/loading_overlay.h"

namespace social::clans {
namespace {

using Adapter = ClanDataAdapter;
using enum FailureKind;

/// The refusals of one call that are told apart. Any other failure is a connection error.
struct KnownRefusals {
    struct Row {
        std::string code;
        FailureKind kind;      // a RequesterFailureError shows the server's detail
        std::string detail{};  // when given, the server's must be the same
    };
    std::vector<Row> codes{};
    std::string field{};  // a body such as {"name": ["too rude"]} wins over its code
};
const std::string ErrorClanNameInBody = "name";
const std::string ErrorTagInBody = "tag";

std::optional<std::string> ReadFieldError(const std::string& text, const std::string& field) {
    const auto body = engine::Json::TryParse(text);
    if (field.empty() || !body || !body->IsMap()) return std::nullopt;
    const engine::Json& messages = engine::record::Find(*body, field, true);
    if (!messages.IsList() || messages.Size() == 0 || !messages[0].IsString()) return std::nullopt;
    return messages[0].String();
}

ClanActionFailureResult FailureOf(const net::RawReply& reply, const KnownRefusals& known) {
    if (const auto message = ReadFieldError(reply.text, known.field)) return {RequesterFailureError, *message};
    for (const auto& row : known.codes) {
        if (row.code != reply.code || (!row.detail.empty() && row.detail != reply.detail)) continue;
        if (row.kind == RequesterFailureError && !reply.detail.empty()) return {row.kind, reply.detail};
        return {row.kind};
    }
    return {};
}

/// Sends a request; `convert` makes the result's data from the response.
template <class Response, class Convert, class Data = std::invoke_result_t<Convert, Response&>>
Requested<Data> SendAndConvert(net::Request<Response> request, Convert convert, KnownRefusals known = {}) {
    auto reply = co_await request.Send();
    RequesterResult<Data> result;
    if (!reply)
        result.failure = FailureOf(reply, known);
    else
        engine::Guarded("clan response", [&] { result.responseData = convert(*reply); });
    co_return result;
}

Requested<> SendPlain(const net::Request<>& request, KnownRefusals known = {}) {
    return SendAndConvert(request, [](net::NoData) { return std::monostate(); }, std::move(known));
}

const ServerClanDataContainerService& ServerIds() {
    return foundation::ServiceLocator::Find<ServerClanDataContainerService>();
}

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
    if (!inventory) co_return RequesterResult<>();
    const auto entry = std::ranges::find(*inventory, assetId, [](const auto& each) { return each.ClanAsset.ID; });
    if (entry == inventory->end()) co_return RequesterResult<>();
    co_return co_await SendPlain(ClanAssetsSetterRequest(entry->ID));
}

}  // namespace

// Membership and management

Requested<int> ClanCreateRequester::RequestToCreateClan(Clan clan, ClanMemberAdditionPolicy policy) {
    const ui::Loading loading("");
    const CreateClanRequest request(clan.clanName, "", 0, Adapter::JoinStateOf(policy));
    const KnownRefusals known{{{"invalid_length", RequesterFailureError}}, ErrorClanNameInBody};
    const auto created = co_await SendAndConvert(request, [](const ClanDto& made) { return made.Id; }, known);
    const auto avatar = clan.clanCosmeticModel.FetchClanAsset();
    if (!created.IsSucceed() || !avatar) co_return created;

    // The clan exists and is paid for, so this is a success whatever becomes of the avatar.
    const auto selected = co_await SelectAsset(avatar->id);
    if (!selected.IsSucceed()) foundation::LogWarning("The avatar of the new clan could not be set.");
    co_return created;
}

Requested<> ClanJoinRequester::RequestToJoinClan(int clanId) {
    return SendPlain(JoinOpenClanRequest(clanId),
                     {.codes = {{"in_another_clan", AlreadyHasClanError}, {"clan_is_full", ClanIsFullError}}});
}

Requested<> ClanCreateJoiningRequestRequester::RequestToCreateJoinRequest(int clanId) {
    return SendPlain(JoinRequestClanRequest(clanId),
                     {.codes = {{"already_in_clan", AlreadyHasClanError}, {"not_accepting_request", ClanIsFullError}}});
}

Requested<> ClanLeaveRequester::RequestToLeaveClan(int clanId) {
    return SendPlain(LeaveClanRequest(clanId),
                     {.codes = {{"owner_of_clan", LeaderLeaveError}, {"last_member", LastMemberInClanError}}});
}

Requested<> ClanKickMemberRequester::RequestToKickMember(int memberId) {
    return SendPlain(KickClanMemberRequest(memberId));
}

Requested<> ClanTransferOwnershipRequester::RequestToTransferOwnership(int clanId, int memberId) {
    return SendPlain(TransferOwnershipRequest(clanId, memberId));
}

Requested<> ClanDisbandRequester::RequestToDisbandClan(int clanId) { return SendPlain(ClanDisbanderRequest(clanId)); }

Requested<Member> ClanAcceptJoinRequestRequester::RequestToAcceptJoinRequest(int joinRequestId) {
    const auto toMember = [](const JoinRequestAcceptDto& accepted) {
        return Adapter::CreateMember(accepted.Member, std::nullopt);
    };
    return SendAndConvert(AcceptJoinRequestClanRequest(joinRequestId), toMember,
                          {.codes = {{"access_denied", ClanIsFullError, "clan_is_full"},
                                     {"access_denied", OtherUserAlreadyHasClanError, "in_another_clan"},
                                     {"access_denied", PlayerPermissionDeniedError}}});
}

Requested<> ClanDeclineJoinRequestRequester::RequestToDeclineJoinRequest(int joinRequestId) {
    return SendPlain(DeclineJoinRequestClanRequest(joinRequestId),
                     {.codes = {{"access_denied", PlayerPermissionDeniedError}}});
}

Requested<> ClanEditNameRequester::RequestToEditClanName(int clanId, const std::string& newClanName) {
    const KnownRefusals known{{{"insufficient_funds", NotEnoughCreditError},
                               {"invalid_length", RequesterFailureError},
                               {"invalid_name", RequesterFailureError}},
                              ErrorClanNameInBody};
    return SendPlain(ClanNameChangerRequest(clanId, newClanName), known);
}

Requested<> ClanChangeMemberAdditionPolicyRequester::RequestToChangeMemberAdditionPolicy(
    int clanId, ClanMemberAdditionPolicy newPolicy) {
    return SendPlain(ClanJoinStateChangerRequest(clanId, Adapter::JoinStateOf(newPolicy)));
}

Requested<> ClanEditCosmeticRequester::RequestToChangeClanCosmetics(int assetId) {
    const ui::Loading loading("");
    co_return co_await SelectAsset(assetId);
}

// Tags

Requested<ClanTag> ClanSubmitTagRequester::RequestToSubmitTag(std::string tagName) {
    const auto type = ServerIds().RetrieveTagTypeID(LetterCount(tagName));
    if (!type) co_return RequesterResult<ClanTag>();
    const KnownRefusals known{{{"not_owner", PlayerPermissionDeniedError}, {"already_has_tag", AlreadyHasTagError}},
                              ErrorTagInBody};
    co_return co_await SendAndConvert(SubmitTagRequest(*type, tagName), kToTag, known);
}

Requested<> ClanExtendTagRequester::RequestToExtendTag(ClanTag clanTag) {
    const auto extension = ServerIds().RetrieveTagTypeExtensionID(LetterCount(clanTag.name));
    if (!extension) co_return RequesterResult<>();
    const KnownRefusals known{.codes = {{"not_owner", PlayerPermissionDeniedError},
                                        {"extension_overflow", TagExtensionExceededError},
                                        {"payment_required", NotEnoughCreditError}}};
    co_return co_await SendPlain(ExtendTagRequest(*extension, clanTag.id), known);
}

Requested<> ClanRenewTagRequester::RequestToRenewTag(ClanTag clanTag) {
    const auto extension = ServerIds().RetrieveTagTypeExtensionID(LetterCount(clanTag.name));
    if (!extension) co_return RequesterResult<>();
    const KnownRefusals known{
        .codes = {{"not_owner", PlayerPermissionDeniedError}, {"payment_required", NotEnoughCreditError}}};
    co_return co_await SendPlain(RenewTagRequest(*extension, clanTag.id), known);
}

Requested<> ClanRelinquishTagRequester::RequestToRelinquishTag(int tagId) {
    return SendPlain(TagRelinquisherRequest(tagId), {.codes = {{"access_denied", PlayerPermissionDeniedError}}});
}

Requested<> TagAppearanceChangerRequester::RequestToChangeTagAppearance(bool isTagHidden) {
    return SendPlain(TagAppearanceChangerRequest(isTagHidden ? "hidden" : "show"));
}

Requested<ClanTag> ClanTagDataGetterRequester::RequestGetPlayerTag() {
    return SendAndConvert(GetMyTagRequest(), kToTag);
}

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
        for (const auto& tag : page.Results)
            tags.data.push_back({tag.Id, "", tag.Tag, kLatestTime, ClanTimeNow()});
        return tags;
    });
}

RequestedPage<ClanAction> ClanActionsHistoryGetterRequester::RequestToGetClanActionsHistory(int pageNumber) {
    return SendAndConvert(GetClanNotificationsRequest(pageNumber), [](const NotificationListDto& page) {
        return PaginatedData<ClanAction>{Adapter::CreateClanActionHistory(page), page.NextPage()};
    });
}

RequestedPage<ClanJoinRequest> ClanJoinRequestsGetterRequester::RequestToGetClanJoinRequests(int pageNumber) {
    return SendAndConvert(GetJoinRequestsClanRequest(pageNumber), [](const ClanJoinRequestsResponseDto& page) {
        return PaginatedData<ClanJoinRequest>{Adapter::CreateJoinRequests(page), page.NextPage()};
    });
}

}  // namespace social::clans
