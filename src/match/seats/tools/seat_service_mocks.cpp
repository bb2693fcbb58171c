/*
 * Fixed answers in place of the report, profile and friend services. Each mock implements one
 * service interface and co_returns a constant without awaiting anything, so a caller's task has
 * its result with no server involved. RegisterSeatServiceMocks puts a mock into the ServiceLocator
 * only where the lookup for its interface finds nothing. Real services must therefore be
 * registered before that call to be the ones in use.
 */
#include "match/seats/tools/seat_service_mocks.h"

#include "account/lookup/player_profile_getter_request_service.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "social/friends/add_friend_requester_service.h"

using engine::Task;
using foundation::ServiceLocator;

namespace match {
namespace {

struct InGameReportOptionsGetterRequesterMockImplementation final : engine::Object,
                                                                    InGameReportOptionsGetterRequestService {
    // The list has six options. Five are the same for every call, and the last depends on the
    // flag: `unfair` when it is true, `roleClaim` when it is false. Options written with four
    // values leave the last text at its default, so readers must cope with an option that lacks
    // it.
    Task<std::vector<InGameReportOption>> GetOrSendRequest(bool isIncludeGod) override {
        const InGameReportOption roleClaim{2, 6, "59b12681-afe3-45cc-84ac-974975a9d5d4", kRoleClaimReason};
        const InGameReportOption unfair{8, 11, "b0853cf2-a3db-40e7-b899-949380629948", kUnfairReason};
        co_return std::vector<InGameReportOption>{
            {3, 4, "92f1f6f0-83c6-43bb-8c95-e8d805fc6e07", "رفتار نامناسب", "کج خلقی"},
            {4, 3, "3312d397-c221-40b2-9f97-9b499265a78a", "مغایرت سنی", "تغییر رده سنی و"},
            {5, 0, "1787b24d-c37d-4379-aa4f-8c7c75bf0cc8", "اسم نامناسب"},
            {6, 1, "2fe15228-43f7-4190-b648-a3311e09f3ab", "ترک کردن بازی"},
            {7, 2, "5354ad4b-8535-4880-9b8f-1df3edea495b", "توهین و بی احترامی",
             "فحاشی\r\nکلمات رکیک\r\nقسم دادن\r\n..."},
            isIncludeGod ? unfair : roleClaim,
        };
    }
};

struct InGameReportSubmitRequestMockImplementation final : engine::Object, InGameReportSubmitRequesterService {
    // Ignores the report and the string, so every report counts as accepted.
    Task<bool> SendRequest(SubmitReportDto, std::string) override { co_return true; }
};

struct PlayerProfileGetterRequesterMockImplementation final : engine::Object,
                                                              account::PlayerProfileGetterRequestService {
    // Gives the same profile for every id. Designated initialisers must keep the order in which
    // ProfileResponse declares its fields, and fields not named here keep their defaults.
    account::ProfileTask SendRequest(std::string) override {
        co_return account::ProfileResponse{.Cup = 7000,
                                           .ZolvaneId = "ZUV-00000",
                                           .ProfileName = "بازیکن آزمایشی",
                                           .Avatar = {"100"},
                                           .CityWins = 100,
                                           .CityLoses = 40,
                                           .VavuzWins = 200,
                                           .VavuzLoses = 10};
    }
};

struct AddFriendRequesterMockImplementation final : social::AddFriendRequesterService {
    // Reports the request as sent for every address. Only isSent is set; the other fields of the
    // result keep their defaults.
    Task<social::FriendRequestResult> AskServer(social::FriendAddress) override {
        co_return social::FriendRequestResult{.isSent = true};
    }
};

// Port serves the lookup alone, and nothing here checks that Mock implements it, so keep the pairs
// in the calls below matched.
template <class Port, class Mock> void RegisterIfMissing() {
    if (!ServiceLocator::TryFind<Port>()) ServiceLocator::Register(engine::Make<Mock>());
}

}  // namespace

// Calling this again adds nothing as long as the four services are still registered.
void RegisterSeatServiceMocks() {
    RegisterIfMissing<InGameReportOptionsGetterRequestService, InGameReportOptionsGetterRequesterMockImplementation>();
    RegisterIfMissing<InGameReportSubmitRequesterService, InGameReportSubmitRequestMockImplementation>();
    RegisterIfMissing<account::PlayerProfileGetterRequestService, PlayerProfileGetterRequesterMockImplementation>();
    RegisterIfMissing<social::AddFriendRequesterService, AddFriendRequesterMockImplementation>();
}

}  // namespace match
