#include "practice/match/chat_room.h"
#include "engine/kernel/strings.h"

namespace practice {

using namespace match;

constexpr std::size_t kMaxMessageBytes = 1000;
constexpr std::size_t kMaxHistory = 500;
constexpr unsigned kAnswersInTen = 8;

void ChatRoom::Open(std::vector<Member> members, DateTime now) {
    members_ = std::move(members);
    for (int i = 0; i < int(members_.size()); ++i) {
        auto& member = members_[std::size_t(i)];
        if (member.person || random_() % 3 == 0) continue;
        ScheduleLine(now, 4, 60, i, member.won ? IsVavuz(member.role) ? lines_.vavuz : lines_.winner : lines_.loser);
        ScheduleLine(now, 20, 150, i, lines_.roles[engine::EnumName(member.role)]);
    }
}

Chat::ChatMessage ChatRoom::Message(const Said& said, DateTime now) const {
    auto& member = members_[std::size_t(said.seat)];
    return {.Message = said.text,
            .TimeSpan = now - said.when,
            .Sender = {.ProfileName = member.profile.name,
                       .AvatarId = member.profile.avatarId,
                       .LogicalId = said.seat,
                       .RoleName = member.role}};
}

bool ChatRoom::Join(int seat, DateTime now) {
    if (members_.empty()) return false;
    if (std::ranges::find(joined_, seat) == joined_.end()) joined_.push_back(seat);
    JoinedChatResponse response{.JoinedPlayer = seat, .ChannelId = channel_.Text()};
    response.MatchId = match_;
    for (auto& said : history_)
        response.History.ChatMessages.push_back(Message(said, now));
    send_(seat, GeneralResponseModel<JoinedChatResponse>{response});
    return true;
}

bool ChatRoom::Say(int seat, const std::string& channel, std::string text, DateTime now) {
    bool in = std::ranges::find(joined_, seat) != joined_.end() && channel == channel_.Text();
    if (!in || engine::IsBlank(text) || text.size() > kMaxMessageBytes) return false;
    Write(seat, std::move(text), now);
    std::vector<int> others;
    for (int i = 0; i < int(members_.size()); ++i)
        if (!members_[std::size_t(i)].person) others.push_back(i);
    if (!others.empty() && random_() % 10 < kAnswersInTen)
        ScheduleLine(now, 2, 7, others[random_() % others.size()], lines_.answer,
                     members_[std::size_t(seat)].profile.name);
    return true;
}

void ChatRoom::Write(int seat, std::string text, DateTime now) {
    if (history_.size() == kMaxHistory) history_.erase(history_.begin());
    history_.push_back({now, seat, std::move(text)});
    SendMessageResponse response{.Message = Message(history_.back(), now)};
    response.MatchId = match_;
    for (int member : joined_)
        send_(member, GeneralResponseModel<SendMessageResponse>{response});
}

void ChatRoom::ScheduleLine(DateTime now, double from, double to, int seat, std::vector<std::string> lines,
                            const std::string& addressee) {
    std::erase_if(lines, [this](auto& line) { return used_.contains(line); });  // nobody repeats another
    if (lines.empty()) return;
    std::string line = lines[random_() % lines.size()];
    used_.insert(line);
    if (auto at = line.find("{}"); at != line.npos) line.replace(at, 2, addressee);
    double seconds = std::uniform_real_distribution<>(from, to)(random_) / rules_.speed;
    scheduled_.emplace(now + foundation::TimeSpan(std::int64_t(seconds * 1000)), std::pair(seat, line));
}

void ChatRoom::Advance(DateTime now) {
    while (Due() <= now) {
        auto [seat, line] = std::move(scheduled_.begin()->second);
        scheduled_.erase(scheduled_.begin());
        Write(seat, line, now);
    }
}

}  // namespace practice
