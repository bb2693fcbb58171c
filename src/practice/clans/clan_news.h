#pragma once
#include "practice/clans/clan_book.h"

namespace practice {

/// Moves the clans on with the server's clock, and tells other features what happens in them.
class ClanNews {
public:
    explicit ClanNews(Server& server) : server_(server) {}

    /// Called for each new notice, in order, after the change is stored for good. By then a player who left or was
    /// kicked is no member any more.
    std::vector<std::function<void(const ClanNotice&)>> listeners;

    /// Does what has fallen due: tags expire, simulated players ask to join, and simulated owners answer requests.
    /// Call it at the start of each request; the notices of that request are announced after it.
    void Settle();
    /// Simulated players will come to a clan that a real one has founded.
    void PlanVisitors(std::int64_t clan);
    /// A simulated owner will answer the request that was just made.
    void PlanAnswer();

private:
    void SettleAfter(std::int64_t seconds);
    void Announce();
    void AnswerRequests(ClanBook& book);
    void SendVisitors(ClanBook& book);

    Server& server_;
};

}  // namespace practice
