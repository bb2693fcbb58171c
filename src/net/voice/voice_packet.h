// What a voice client and the voice server say to each other over an engine::UdpPort. All but the hello is counted and
// sealed with the key of the client's VoicePass:
//
//     hello    client, reliable     the pass's token as it is, and once more sealed
//     frame    client, unreliable   'F', a 16-bit number, then one Opus frame
//     members  server, reliable     'M', then the room's user ids as a JSON list
//     mimes    server, reliable     'P', then those who play without a voice, as practice players do
//     sound    server, unreliable   'S', the sender's user id, ':', then its frame
#pragma once
#include <cstring>
#include <set>

#include "engine/device/cipher.h"
#include "engine/kernel/json.h"
#include "engine/kernel/sender_budget.h"

namespace net::voicePacket {

// No letter is used in both directions, so neither side takes back what it has sent itself.
constexpr char kFrame = 'F', kMembers = 'M', kMimes = 'P', kSound = 'S', kEndOfUser = ':';
constexpr std::size_t kNumberBytes = 2;
constexpr std::size_t kMaxOpusBytes = 400;
constexpr std::size_t kTokenLetters = 32;

struct Frame {
    std::uint16_t number = 0;  // counts a sender's frames, and wraps around
    std::string opus;
};
struct Sound {
    std::string user;
    Frame frame;
};

/// A packet with the number that its sender has given it. Each sender counts up, and a number that doesn't rise is an
/// old packet that somebody plays again.
struct Counted {
    std::uint64_t number = 0;
    std::string packet;

    std::string Sealed(const std::string& key) const {
        return engine::Seal(key, std::string(reinterpret_cast<const char*>(&number), sizeof number) + packet);
    }
    static std::optional<Counted> Unseal(const std::string& key, const std::string& sealed) {
        const auto text = engine::Unseal(key, sealed);
        if (!text || text->size() < sizeof number) return std::nullopt;
        Counted counted{.packet = text->substr(sizeof number)};
        std::memcpy(&counted.number, text->data(), sizeof number);
        return counted;
    }
    /// Whether it is newer than the last one of its kind, whose number it then takes.
    bool IsNewerThan(std::uint64_t& last) const {
        if (number <= last) return false;
        last = number;
        return true;
    }
};

/// The frames of one speaker that are taken: twice as many as speech has, and some at once after a stall.
constexpr engine::SenderBudget::Terms kSpeakersFrames{.most = 50, .perSecond = 100};

inline std::string PackHello(const std::string& token, const std::string& key) {
    return token + engine::Seal(key, token);
}

inline std::string PackFrame(const Frame& frame) {
    return std::string{char(frame.number >> 8), char(frame.number)} + frame.opus;
}

inline bool IsFrame(std::string_view packet) {
    return packet.size() > kNumberBytes && packet.size() <= kNumberBytes + kMaxOpusBytes;
}

/// Whether the encoder found speech in a frame. It notes that in the second byte's first bit (RFC 6716, 4.2.3), so
/// nobody has to decode the sound.
inline bool HasSpeech(std::string_view packet) {
    constexpr std::uint8_t kFirstOtherMode = 16 << 3;  // from here on a frame has no such bit
    if (packet.size() < kNumberBytes + 2 || std::uint8_t(packet[kNumberBytes]) >= kFirstOtherMode) return false;
    return std::uint8_t(packet[kNumberBytes + 1]) & 0x80;
}

inline std::string PackSound(const std::string& user, const std::string& packedFrame) {
    return kSound + user + kEndOfUser + packedFrame;
}

inline std::optional<Sound> ReadSound(std::string_view packet) {
    const auto end = packet.find(kEndOfUser);
    if (!packet.starts_with(kSound) || end == packet.npos) return std::nullopt;
    const auto frame = packet.substr(end + 1);
    if (!IsFrame(frame)) return std::nullopt;
    const auto number = std::uint16_t(std::uint8_t(frame[0]) << 8 | std::uint8_t(frame[1]));
    return Sound{std::string(packet.substr(1, end - 1)), {number, std::string(frame.substr(kNumberBytes))}};
}

/// Of members or of mimes.
inline std::string PackUsers(char kind, const std::set<std::string>& users) {
    auto list = engine::Json::Array();
    for (auto& user : users)
        list.Add(user);
    return kind + list.Text();
}

inline std::optional<std::set<std::string>> ReadUsers(char kind, const std::string& packet) {
    if (!packet.starts_with(kind)) return std::nullopt;
    const auto list = engine::Json::TryParse(packet.substr(1));
    if (!list || !list->IsList()) return std::nullopt;
    std::set<std::string> users;
    for (auto& user : list->Items())
        users.insert(user.Or(std::string()));
    return users;
}

}  // namespace net::voicePacket
