/*
 * Carries one match from the dealing of the roles to the rewards, as a coroutine that sleeps
 * between its steps. `Begin` sets the clock and starts `Play`, whose pauses leave their handle and
 * end in `waiting_` and `due_`; `Advance` moves the clock and resumes what is due. In between,
 * `HandleRequest` hands a request to the newest listener of its type, which may change the shared
 * state or cut a pause short. The story goes on until `winner_` is set, which `Finish` relies on.
 */
#include "practice/match/referee.h"

#include "engine/kernel/enums.h"

namespace practice {

using namespace match;

Referee::Referee(MatchRules rules, Guid id, std::uint64_t seed, Send send)
    : rules_(std::move(rules)),
      id_(std::move(id)),
      random_(seed),
      send_(std::move(send)),
      doctorSelf_(rules_.doctor_self),
      lecterSelf_(rules_.lecter_self),
      inquiries_(rules_.inquiries) {
    for (auto& name : rules_.cards)
        if (auto card = engine::EnumValue<LastMoveCardType>(name)) cards_.push_back(*card);
    // The cards are drawn from the back, so this order, which the seed decides, is the order of
    // play.
    std::ranges::shuffle(cards_, random_);
}

void Referee::Begin(DateTime now, const std::vector<RoleType>& roles) {
    // Needs a role for each seat. On a shorter list `at` throws, and as a braced list is evaluated
    // from left to right, it does so before the unchecked `[]` is reached.
    for (int i = 0; i < kSeats; ++i)
        At(i) = {roles.at(std::size_t(i)), true, roles[std::size_t(i)] == RoleType::DieHardRoleType};
    // Set before the story begins, because its pauses are counted from `now_`.
    now_ = now;
    // Has to come first: it assigns `subscriptions_` anew where the other two append, so if it ran
    // later it would drop their subscriptions, and the listeners with them.
    ListenToReactions();
    ListenToBids();
    ListenToCardTests();
    story_ = Play();
    story_->Begin();
}

void Referee::Advance(DateTime now) {
    // The clock never runs backwards. Lost time isn't made up either: if this call comes 10
    // seconds late, a following pause of 5 seconds still ends 5 seconds after it.
    now_ = std::max(now_, now);
    while (waiting_ && due_ <= now_) {
        due_ = DateTime::max();
        // Both fields are emptied before the story resumes, since it stores its next pause in
        // them. Emptying them afterwards would lose that pause and the match would stand still.
        std::exchange(waiting_, {}).resume();
    }
    if (story_ && story_->Done()) story_->Check();
}

bool Referee::HandleRequest(int seat, const Message& request) {
    std::erase_if(listeners_, [](auto& listener) { return listener.expired(); });
    // The newest listener has the last word: if it refuses, older ones of the same type aren't
    // asked. `lock` keeps it alive while it handles the request.
    for (std::size_t i = listeners_.size(); i-- > 0;)
        if (auto listener = listeners_[i].lock(); listener && listener->type == request.kind.type)
            return listener->handle(seat, request);
    return false;
}

Story<> Referee::Play() {
    co_await Wait(rules_.seating);
    for (int i = 0; i < kSeats; ++i)
        SendTo(i, RoleDistributionResponse{.Role = At(i).role});
    if (led_) SendTo(kMaster, RoleDistributionResponse{.Role = RoleType::GameMasterRoleType});
    co_await Wait(rules_.dealing);
    co_await SeatMaster();
    co_await Introduce();
    // Any step may decide the match, so the winner is checked again before the day and before the
    // night.
    for (day_ = 1; !winner_; ++day_) {
        co_await DismissAtDawn();
        if (!winner_) co_await PlayDay();
        // A vote that was taken away is missing for one day only.
        master_.withoutVote.clear();
        if (!winner_ && !sleepless_) co_await PlayNight();
    }
    co_await Finish();
}

Story<> Referee::Introduce() {
    if (rules_.blind_day) {
        daylight_ = true;
        Broadcast(BlindDayAnnouncementResponse());
        co_await Wait(rules_.dawn);
        for (int i = 0; i < kSeats; ++i)
            co_await Speak<BlindDayPlayerSpeakingResponse>(i, i + 1 < kSeats ? i + 1 : kNobody, rules_.introduction,
                                                           false);
        daylight_ = false;
    }
    Broadcast(IntroNightAnnouncementResponse());
    co_await Wait(rules_.intro_dark);
    std::vector<PlayerRoleDto> vavuz;
    for (int i : LivingOfSide(true))
        vavuz.push_back({.PlayerId = i, .Role = At(i).role});
    // Everybody gets this message, but only the vavuz find their side in it; the others get an
    // empty list.
    for (int i = 0; i < kSeats; ++i)
        SendTo(i, IntroNightVisiblePlayersResponse{.visiblePlayers =
                                                       IsVavuz(At(i).role) ? vavuz : std::vector<PlayerRoleDto>()});
    co_await Wait(rules_.intro_night);
    Broadcast(NightToDayTransitionResponse());
    co_await Wait(rules_.dawn);
}

Story<> Referee::Finish() {
    std::vector<PlayerRoleDto> roles;
    for (int i = 0; i < kSeats; ++i)
        roles.push_back({.PlayerId = i, .Role = At(i).role});
    for (int i = 0; i < kSeats; ++i)
        SendTo(i, FinishGameResponse{.rolePlayers = roles, .side = *winner_, .playerRewards = RewardOf(i)});
    TellMasterTheEnd(roles);
    SendTo(kWatchers, SpectatorFinishGameResponse{.rolePlayers = roles, .side = *winner_});
    // Nothing is awaited here, so this is what makes the function a coroutine.
    co_return;
}

/// Nobody loses more cups than they have.
MatchRewards Referee::RewardOf(int seat) const {
    MatchRewards rewards = RewardFor(At(seat).role, *winner_, At(seat).lives);
    // Who owns 3 cups and would lose 10 gets max(-10, -3) = -3; a gain stays as it is. Without a
    // known number of cups the loss isn't limited.
    if (const auto cups = wallets_.cups(seat)) rewards.cups = std::max(rewards.cups, -*cups);
    return rewards;
}

void Referee::ListenToReactions() {
    constexpr std::size_t kMaxStickerId = 64, kMaxEmoteNames = 128;  // bytes
    static constexpr double kEmoteCooldown = 0.5;                    // less than it takes to open the menu again
    auto mayReact = [this](int seat) {
        // `Throttled` comes last, here and in the checks below, because it starts the cooldown: a
        // reaction refused for another reason costs no waiting time. Likes and dislikes share one
        // cooldown.
        return Lives(seat) && speaker_ != kNobody && seat != speaker_ && !Throttled(thumbs_, seat, rules_.cooldown);
    };
    subscriptions_ = {
        Listen<PlayerLikeRequest>([=, this](int seat, auto&) {
            if (!mayReact(seat)) return false;
            Broadcast(PlayerLikeResponse{.PlayerId = seat});
            return true;
        }),
        Listen<PlayerDisLikeRequest>([=, this](int seat, auto&) {
            if (!mayReact(seat)) return false;
            Broadcast(PlayerDislikeResponse{.PlayerId = seat});
            return true;
        }),
        Listen<PlayerStickerRequest>([this](int seat, auto& sticker) {
            if (!Lives(seat) || !daylight_ || sticker.StickerId.size() >= kMaxStickerId ||
                Throttled(stickers_, seat, rules_.cooldown))
                return false;
            Broadcast(PlayerStickerResponse{.PlayerId = seat, .StickerId = sticker.StickerId});
            return true;
        }),
        Listen<PlayerEmoteRequest>([this](int seat, auto& emote) {
            // `Size()` counts the game master's seat, so with one present it can be hit as well.
            if (!Lives(seat) || !daylight_ || emote.ReceiverId < 0 || emote.ReceiverId >= Size() ||
                emote.EmoteName.size() + emote.EmoteId.size() > kMaxEmoteNames ||
                Throttled(emotes_, seat, kEmoteCooldown))
                return false;
            // Keeps one record for each receiver: a new emote replaces the old one and moves to
            // the end of the list.
            std::erase_if(lastEmotes_, [&](auto& last) { return last.ReceiverId == emote.ReceiverId; });
            lastEmotes_.push_back({.ReceiverId = emote.ReceiverId, .EmoteName = emote.EmoteName});
            Broadcast(PlayerEmoteResponse{.EmoteRecordData = lastEmotes_,
                                          .PlayerId = seat,
                                          .EmoteId = emote.EmoteId,
                                          .EmoteName = emote.EmoteName,
                                          .ReceiverId = emote.ReceiverId});
            return true;
        }),
        Listen<PlayerPingRequest>([this](int seat, auto& ping) {
            // `Lives` also refuses seats out of range, which makes the index into `pings_` below
            // valid. The cooldown is kept for each pair, so who has just pointed at seat 2 may
            // point at seat 5 at once.
            if (!Lives(seat) || !daylight_ || !Lives(ping.ReceiverId) || seat == ping.ReceiverId ||
                Throttled(pings_[std::size_t(ping.ReceiverId)], seat, rules_.pointing))
                return false;
            Broadcast(PlayerPingResponse{.PlayerId = seat, .ReceiverId = ping.ReceiverId, .PingType = ping.PingType});
            return true;
        }),
    };
}

// Expects a player's seat, which callers ensure by asking `Lives` first. An attempt during the
// cooldown doesn't prolong it.
bool Referee::Throttled(Cooldowns& cooldowns, int seat, double seconds) {
    auto& until = cooldowns[std::size_t(seat)];
    if (now_ < until) return true;
    until = TimeAfter(seconds);
    return false;
}

std::vector<int> Referee::Living(int without) const {
    std::vector<int> living;
    for (int i = 0; i < kSeats; ++i)
        if (Lives(i) && i != without) living.push_back(i);
    return living;
}
std::vector<int> Referee::Dead() const {
    std::vector<int> dead;
    for (int i = 0; i < kSeats; ++i)
        if (!Lives(i)) dead.push_back(i);
    return dead;
}
std::vector<int> Referee::LivingOfSide(bool vavuz) const {
    std::vector<int> mates = Living();
    std::erase_if(mates, [&](int i) { return IsVavuz(At(i).role) != vavuz; });
    return mates;
}
int Referee::SeatOf(RoleType role) const { return match::rules::SeatOf(seats_, role); }
std::vector<int> Referee::Round() const { return match::rules::Round(seats_, day_); }

bool Referee::Decided() {
    // A winner found earlier stays when the rules name none now.
    if (const auto winner = match::rules::Winner(seats_)) winner_ = winner;
    return winner_.has_value();
}

}  // namespace practice
