#pragma once
#include "engine/view/graphics.h"
#include "foundation/util/date_time.h"
#include "foundation/util/role_list.h"
#include "net/http/main_server_request.h"
#include "ui/lists/list_view.h"
#include "ui/popups/base_popup.h"

namespace social {

/// The history names the roles of all matches by those of a hosted match.
using foundation::RoleList;

RoleList ParseRole(const std::string& name);

/// One match, from the player's seat.
struct MatchHistoryResponse {
    foundation::DateTime startTime, endTime;
    int cup = 0, coin = 0, avatar = 0;
    bool won = false;
    RoleList role = RoleList::Default;
    std::string profile_name;

    FIELDS(kLenient, cup, coin, won, (avatar, "avatar.current"), profile_name)
    void AfterRead(const engine::Json& from) { role = ParseRole(from.Get("role", "")); }
};

struct MatchHistoryResponseData {
    std::vector<MatchHistoryResponse> matchHistories;  // in the server's order

    /// Leaves out the matches in which that player had no seat, and those that can't be read.
    static MatchHistoryResponseData Read(const engine::Json& response, const std::string& myUuid);
};

struct MatchHistoryRequest : net::Request<engine::Json> {
    explicit MatchHistoryRequest(int itemsCount)
        : Request(GET, Path("/api/match/result/history/?limit={}", itemsCount)) {
        SetHandleError(false);
    }
};

class SetHistoryItemsData final : public engine::Component {
public:
    static const engine::TypeOf<SetHistoryItemsData> type;

    void Execute(const MatchHistoryResponse& match);

private:
    engine::Ref<engine::Label> startTime, endTime, cup, coin, role, Date;
    engine::Ref<engine::Image> avatar, roleIcon;
    engine::Ref<engine::Node> Won, Lose;
};

class MatchHistoryPopup final : public ui::BasePopup {
public:
    static const engine::TypeOf<MatchHistoryPopup> type;
    static constexpr int kShownMatches = 10;

    /// The menu's entry: loads the history and opens the popup. A failure offers to try again.
    static engine::Task<> Open();
    void Setup(const MatchHistoryResponseData& history);

private:
    engine::Ref<ui::ListView> list;
};

}  // namespace social
