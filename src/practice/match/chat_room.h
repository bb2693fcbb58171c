#pragma once
#include <random>

#include "match/transport/contract/chat.h"
#include "match/transport/packet/packet.h"
#include "practice/match/rules.h"

namespace practice {

/// What practice players say when a match is over. In an answer, "{}" stands for the name of who is answered.
struct Lines : match::Record {
    std::vector<std::string> winner, loser, vavuz, answer;
    std::map<std::string, std::vector<std::string>> roles;  // about the own role, by its name
    FIELDS(winner, loser, vavuz, answer, roles)
};

/// Where all talk after a match.
class ChatRoom {
public:
    struct Member {
        match::Profile profile;
        RoleType role{};
        bool person = false, won = false;
    };
    using Send = std::function<void(int seat, const match::Message& message)>;  // every seat that is in the room
    ChatRoom(const MatchRules& rules, match::Guid match, std::uint64_t seed, Lines lines, Send send)
        : rules_(rules), match_(std::move(match)), random_(seed), lines_(std::move(lines)), send_(std::move(send)) {}

    void Open(std::vector<Member> members, DateTime now);
    bool Join(int seat, DateTime now);
    bool Say(int seat, const std::string& channel, std::string text, DateTime now);
    /// Practice players have their say.
    void Advance(DateTime now);
    DateTime Due() const { return scheduled_.empty() ? DateTime::max() : scheduled_.begin()->first; }

private:
    struct Said {
        DateTime when;
        int seat;
        std::string text;
    };
    match::Chat::ChatMessage Message(const Said& said, DateTime now) const;
    void ScheduleLine(DateTime now, double from, double to, int seat, std::vector<std::string> lines,
                      const std::string& addressee = "");
    void Write(int seat, std::string text, DateTime now);

    MatchRules rules_;
    match::Guid match_, channel_ = match::Guid::New();
    std::mt19937_64 random_;
    Lines lines_;
    Send send_;
    std::vector<Member> members_;
    std::vector<int> joined_;
    std::vector<Said> history_;
    std::multimap<DateTime, std::pair<int, std::string>> scheduled_;
    std::set<std::string> used_;
};

}  // namespace practice
