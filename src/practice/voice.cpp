/*
 * Admits players to voice rooms and passes their sound on to the others there. A client first gets
 * a pass over HTTP, then opens a UDP connection with it, and from then on its packets are sealed
 * with the key of that pass. The guests by connection are the shared state: joining and leaving
 * change it and send the room a new member list, and a check each second removes those who have
 * lost their right.
 */
#include "practice/voice.h"

#include "engine/device/cipher.h"
#include "engine/kernel/strings.h"
#include "practice/relay/relay.h"

namespace practice {
namespace {

constexpr double kRecheckSeconds = 1;
constexpr std::int64_t kPassMillis = 30'000;
constexpr std::size_t kMaxUserDigits = 9;

/// A user id is a number in its shortest form, so that no two ids name the same seat.
std::optional<int> NumberOf(const std::string& user) {
    // Nine digits are at most 999,999,999, which fits in an int, so stoi can't throw.
    if (!engine::IsDigits(user) || user.size() > kMaxUserDigits) return {};
    const int number = std::stoi(user);
    // "07" reads as 7 but is written back as "7", so it is refused.
    return std::to_string(number) == user ? std::optional(number) : std::nullopt;
}

}  // namespace

Json VoiceServerEntry(Server& server) {
    const Json room{{"name", "photon_voice_creds"},
                    {"config", {{"active", true}, {"url", "127.0.0.1"}, {"port", server.VoicePort()}}}};
    return {{"type", {{"name", "photon_voice"}}}, {"config", Json::Array({room})}};
}

VoiceRooms::VoiceRooms(Server& server, MatchRooms& matches, Relay& relay)
    : server_(server), udp_(server.Voices()), matches_(matches), relay_(relay) {
    // The first valid packet of a connection is its hello; once that has made it a guest, all
    // others are frames.
    udp_.received = [this](int client, const std::string& packet) {
        if (guests_.contains(client))
            HandleFrame(client, packet);
        else
            HandleHello(client, packet);
    };
    udp_.left = [this](int client) { Remove(client); };
    server.Post("/api/match/voice/pass/", [this](Call& call) { return MakePass(call); });
    server.Post(
        "/practice/voice/cut/",
        [this](Call&) {
            Dismiss([](const Guest&) { return true; });
            return Json::Object();
        },
        Access::Anyone);
    server.After(kRecheckSeconds, [this] { DismissStrangers(); });
}

Json VoiceRooms::MakePass(Call& call) {
    Guest guest{.player = call.player, .room = call.body.Get("room", ""), .user = call.body.Get("user", "")};
    // Checked again at the hello, as the match or the seat may change before the pass is used.
    if (RightOf(guest) == Right::None || IsTaken(guest))
        throw Refusal(403, "not_admitted", "این اتاق صدا برای تو نیست");

    guest.key = engine::RandomBytes(engine::kCipherKeySize);
    // Base64 makes 4 letters of 3 bytes, so were the token 32 letters long, it would take 24
    // bytes. HandleHello cuts the packet at exactly this length.
    const std::string token = engine::ToBase64(engine::RandomBytes(net::voicePacket::kTokenLetters * 3 / 4));
    passes_[token] = {guest, server_.Now() + kPassMillis};
    return {{"token", token}, {"session_key", engine::ToBase64(guest.key)}};
}

/// The token alone isn't enough: whoever has read it off the network lacks the key.
void VoiceRooms::HandleHello(int client, const std::string& packet) {
    using net::voicePacket::kTokenLetters;
    const std::string token = packet.substr(0, kTokenLetters);
    const auto pass = passes_.find(token);
    // The rest of the packet must be the token sealed with the pass's key. A packet shorter than a
    // token matches no pass, so the second substr is never reached with too little text. A wrong
    // proof leaves the pass in place for its owner.
    if (pass == passes_.end() || engine::Unseal(pass->second.guest.key, packet.substr(kTokenLetters)) != token)
        return udp_.Close(client);
    // Taken out before the last checks, so a pass works once, even when it turns out to be
    // expired.
    const auto [guest, expires] = passes_.extract(pass).mapped();
    const Right right = RightOf(guest);
    if (expires < server_.Now() || right == Right::None || IsTaken(guest)) return udp_.Close(client);

    // The player's older connection.
    Dismiss([&](const Guest& other) { return other.room == guest.room && other.user == guest.user; });
    // Added only after the older connection is dismissed, because the new one has the same room
    // and number and would be thrown out with it.
    guests_[client] = guest;
    guests_[client].speaks = right == Right::Speak;
    SendMembers(guest.room);
}

/// Whether somebody else is in the room under that number.
bool VoiceRooms::IsTaken(const Guest& guest) const {
    return std::ranges::any_of(guests_, [&](auto& entry) {
        const Guest& other = entry.second;
        return other.room == guest.room && other.user == guest.user && other.player != guest.player;
    });
}

void VoiceRooms::Send(int client, const std::string& packet, bool reliable) {
    Guest& guest = guests_.at(client);
    // Each guest has an own key and an own rising counter, so a sound for three listeners is
    // sealed three times.
    udp_.Send(client, net::voicePacket::Counted{++guest.lastSent, packet}.Sealed(guest.key), reliable);
}

/// A player gets in under the number of the own seat, a spectator under one that is no seat's.
VoiceRooms::Right VoiceRooms::RightOf(const Guest& guest) const {
    const Json& settings = server_.Data("match.json")["voice"];
    const auto number = NumberOf(guest.user);
    if (!guest.player || !number || !settings.Get("up", true)) return Right::None;
    if (const auto relayed = relay_.SeatOf(guest.room, guest.player))
        return number != relayed ? Right::None : *relayed > kMaster ? Right::Listen : Right::Speak;
    const auto seat = matches_.SeatOf(guest.room, guest.player);
    // Spectators may only listen, and their number must lie above the seats so that they can't
    // pass for a player.
    if (seat == Referee::kWatchers) return *number > kMaster ? Right::Listen : Right::None;
    if (seat) return number == seat ? Right::Speak : Right::None;
    // Without a test room in the settings the default is empty, and an empty room name must not
    // match it.
    return guest.room == settings.Get("test_room", "") && !guest.room.empty() ? Right::Speak : Right::None;
}

void VoiceRooms::HandleFrame(int client, const std::string& packet) {
    Guest& sender = guests_.at(client);
    const auto counted = net::voicePacket::Counted::Unseal(sender.key, packet);
    if (!counted || !sender.speaks || !counted->packet.starts_with(net::voicePacket::kFrame)) return;
    const std::string frame = counted->packet.substr(1);
    if (!net::voicePacket::IsFrame(frame)) return;
    constexpr double kMillis = 1000;
    // The budget comes last, so packets that are malformed, late or repeated use up none of it.
    if (!counted->IsNewerThan(sender.lastFrame) || !sender.budget.Take(double(server_.Now()) / kMillis)) return;
    const std::string sound = net::voicePacket::PackSound(sender.user, frame);
    // Sent unreliably, since a sound that is resent would come too late to be of use.
    for (auto& [other, guest] : guests_)
        if (other != client && guest.room == sender.room) Send(other, sound, /*reliable=*/false);
    TellPracticePlayers(sender, frame);
}

/// A second or so of speech. A cough or a noisy room isn't enough.
void VoiceRooms::TellPracticePlayers(Guest& sender, const std::string& frame) {
    constexpr int kSpeech = 3, kPause = 1, kEnough = 60;
    // Twenty frames of speech in a row reach 60. When speech and pauses alternate, each pair adds
    // only 2, so it takes 59 frames; mostly quiet frames keep it at 0.
    sender.talk = std::max(0, sender.talk + (net::voicePacket::HasSpeech(frame) ? kSpeech : -kPause));
    if (sender.talk < kEnough) return;
    // Starts over, so somebody who talks on is reported again after as much speech.
    sender.talk = 0;
    matches_.HearSpeech(sender.room, std::stoi(sender.user));
    relay_.HearSpeech(sender.room, std::stoi(sender.user));
}

void VoiceRooms::Remove(int client) {
    // Does nothing for a connection that never became a guest, or that Dismiss has already removed
    // when its disconnect arrives.
    if (auto gone = guests_.extract(client)) SendMembers(gone.mapped().room);
}

void VoiceRooms::Dismiss(const std::function<bool(const Guest&)>& which) {
    // Goes through a copy, because Remove takes entries out of the map during the loop.
    for (auto& [client, guest] : std::map(guests_)) {
        if (!which(guest)) continue;
        udp_.Close(client);
        Remove(client);
    }
}

/// Those who have quit or stopped watching, and all whose match is gone.
void VoiceRooms::DismissStrangers() {
    // Asks for the next round first, so that the check goes on even if this round throws.
    server_.After(kRecheckSeconds, [this] { DismissStrangers(); });
    Dismiss([this](const Guest& guest) { return RightOf(guest) == Right::None; });
    // Passes that were never used would otherwise pile up.
    std::erase_if(passes_, [this](auto& entry) { return entry.second.expires < server_.Now(); });
}

/// Practice players are listed too, or the game would mark their voices as missing.
void VoiceRooms::SendMembers(const std::string& room) {
    // A set, so a number that is both a practice seat and a guest's is listed once.
    std::set<std::string> members;
    for (int seat : matches_.PracticeSeats(room))
        members.insert(std::to_string(seat));
    for (auto& [client, guest] : guests_)
        if (guest.room == room) members.insert(guest.user);
    std::set<std::string> mimes;
    for (auto& seats : {matches_.PracticeSeats(room), relay_.PracticeSeats(room)})
        for (int seat : seats)
            mimes.insert(std::to_string(seat));
    using namespace net::voicePacket;
    // Each guest gets the full lists rather than the change, so nobody has to have seen the
    // earlier ones.
    for (auto& [client, guest] : guests_) {
        if (guest.room != room) continue;
        Send(client, PackUsers(kMembers, members));
        Send(client, PackUsers(kMimes, mimes));
    }
}

}  // namespace practice
