#include <cstring>

#include "engine/device/cipher.h"
#include "engine/kernel/record.h"
#include "engine/kernel/strings.h"
#include "practice/features.h"
#include "practice/server.h"
#include "practice/short_text.h"
#include "practice/tokens.h"

namespace practice {
namespace {

constexpr std::int64_t kCodeMillis = 120'000;
constexpr int kMostWrongCodes = 5;                   // from one device, so that strangers can't lock out the owner
constexpr int kMostWrongCodesOfAll = 50;             // a stranger may call each guess another device's
constexpr std::int64_t kWrongCodesMillis = 120'000;  // after the last one they are forgotten

/// The one-time code of a number or an address. The wrong ones count on when a new code is sent.
struct SentCode {
    std::string code;
    std::int64_t end = 0;
    std::map<std::string, int> wrongByDevice;
    std::int64_t wrongEnd = 0;
    FIELDS(code, end, wrongByDevice, wrongEnd)

    int Wrong() const {
        int all = 0;
        for (const auto& [device, wrong] : wrongByDevice)
            all += wrong;
        return all;
    }
};

/// Who enters a code. Those who don't tell count as one.
std::string DeviceOf(const Call& call) {
    return call.player ? "player " + std::to_string(call.player) : ShortText(call.body["device_id"], "device_id");
}

/// Thrown by a step whose code is wrong. RunStep counts it, since a refused call leaves nothing behind.
struct WrongCode : Refusal {
    std::string to;
    explicit WrongCode(std::string to) : Refusal(403, "", "کد واردشده درست نیست"), to(std::move(to)) {}
};

void StoreCode(Server& server, const std::string& to, const SentCode& sent) {
    server.store.Set(0, "code " + to, engine::ToJson(sent));
}

/// A device gets and enters no code there while too many wrong ones are remembered.
SentCode CodeOf(Call& call, const std::string& to) {
    const Json stored = call.store.Get(0, "code " + to);
    SentCode sent = stored.IsNull() ? SentCode() : engine::FromJson<SentCode>(stored);
    if (sent.wrongEnd <= call.server.Now()) sent.wrongByDevice.clear();
    if (sent.wrongByDevice[DeviceOf(call)] >= kMostWrongCodes || sent.Wrong() >= kMostWrongCodesOfAll)
        throw Refusal(429, "", "کد اشتباه زیاد وارد شد. کمی بعد دوباره تلاش کن");
    return sent;
}

/// The practice server sends no messages: it writes one-time codes on the console. Whoever asks again while a code is
/// valid gets the same one, so that it doesn't matter which message arrives first, or who else has asked.
void SendCode(Call& call, const std::string& to) {
    SentCode sent = CodeOf(call, to);
    if (sent.code.empty() || sent.end <= call.server.Now()) {
        std::uint32_t random = 0;  // not the world's, whose course could be foretold
        std::memcpy(&random, engine::RandomBytes(sizeof random).data(), sizeof random);
        sent.code = std::to_string(10000 + random % 90000);
    }
    sent.end = call.server.Now() + kCodeMillis;
    StoreCode(call.server, to, sent);
    call.server.Say("code for " + to + ": " + sent.code);
}

/// A right code counts once.
void CheckCode(Call& call, const std::string& to) {
    const std::string code = call.Text("otp");
    const SentCode sent = CodeOf(call, to);
    if (sent.code != code) throw WrongCode(to);
    if (sent.end < call.server.Now()) throw Refusal(400, "otp_expired", "زمان این کد گذشته است");
    call.store.Set(0, "code " + to, {});
}

void CountWrongCode(Call& call, const std::string& to) {
    SentCode sent = CodeOf(call, to);
    if (sent.code.empty()) return;  // there is none to guess
    ++sent.wrongByDevice[DeviceOf(call)];
    if (sent.Wrong() == kMostWrongCodesOfAll) sent.code.clear();
    sent.wrongEnd = call.server.Now() + kWrongCodesMillis;
    StoreCode(call.server, to, sent);
}

/// "+98 912 345 6789" and "09123456789" are one number.
std::string PlainNumber(std::string number) {
    constexpr std::size_t kDigitsAfterPrefix = 10;
    std::erase(number, ' ');
    if (number.size() < kDigitsAfterPrefix) return number;
    return "0" + number.substr(number.size() - kDigitsAfterPrefix);
}

/// What an account is found by.
struct Contact {
    const char* name;    // in requests and in the player's object
    const char* column;  // in the table of accounts
    std::string (*normalize)(std::string value);
    int rewardType = 0;  // of the package in rewards.json that linking earns

    std::string In(const Call& call) const {
        const std::string value = normalize(call.Text(name));
        if (value.empty()) throw Refusal(400, "invalid", name);
        return value;
    }
};
constexpr Contact kMobile{"mobile_number", "mobile", PlainNumber, 21};
constexpr Contact kEmail{"email", "email", [](std::string address) { return engine::Lower(address); }, 23};
constexpr Contact kDevice{"device_id", "device", [](std::string id) { return id; }};

/// 0 when no account has it.
std::int64_t OwnerOf(Call& call, Contact contact, const std::string& value) {
    const auto owners = call.players.With(contact.column, value);
    return owners.empty() ? 0 : owners[0];
}

/// The account of the calling device that has neither a number nor an address; 0 when there is none.
std::int64_t GuestOfDevice(Call& call) {
    for (auto id : call.players.With(kDevice.column, kDevice.In(call))) {
        const Json own = call.players.Own({id});
        if (own.Get(kMobile.name, "").empty() && own.Get(kEmail.name, "").empty()) return id;
    }
    return 0;
}

/// The player's own object, with tokens for the calling device. One that has none yet gets its id here.
Json Enter(Call& call, std::int64_t player) {
    constexpr std::size_t kRandomBytes = 12;
    if (call.device.empty())
        call.device = engine::ToBase64(engine::RandomBytes(kRandomBytes), engine::Base64Alphabet::Url);
    return call.players.Own({player, call.device});
}

Json SignUpGuest(Call& call) {
    if (!call.server.Data("configuration.json").Get("is_guest_mode_available", false))
        throw Refusal(403, "guest_mode_over", "ورود مهمان بسته است");
    const auto guest = GuestOfDevice(call);
    return Enter(call, guest ? guest : call.players.New({{kDevice.column, kDevice.In(call)}}));
}

/// Only an account's first number, and its first address, earn the reward.
void LinkWithReward(Call& call, std::int64_t player, Contact contact, const std::string& value) {
    const bool isFirst = call.players.Own({player}).Get(contact.name, "").empty();
    call.players.Link(player, contact.column, value);
    if (!isFirst) return;
    for (auto& package : call.server.Data("rewards.json")["packages"].Items())
        if (package.Get("type", 0) == contact.rewardType) call.players.Reward(player, package);
}

void RefuseTaken(Call& call, Contact contact, const std::string& value) {
    const auto owner = OwnerOf(call, contact, value);
    if (owner && owner != call.player) throw Refusal(409, "", "این مشخصه برای حساب دیگری ثبت شده است");
}

// Signing up and in

Answer SendSignupCode(Call& call, Contact contact) {
    SendCode(call, contact.In(call));
    return Json::Object();
}

Answer SendSigninCode(Call& call, Contact contact) {
    if (!OwnerOf(call, contact, contact.In(call))) throw Refusal(404, "", "حسابی با این مشخصه نیست");
    return SendSignupCode(call, contact);
}

/// To the account of that number or address, or to a new one.
Answer SignIn(Call& call, Contact contact) {
    const std::string value = contact.In(call);
    CheckCode(call, value);
    const auto owner = OwnerOf(call, contact, value);
    return Enter(call, owner ? owner : call.players.New({{contact.column, value}}));
}

// Linking to the signed-in account

Answer SendLinkCode(Call& call, Contact contact) {
    RefuseTaken(call, contact, contact.In(call));
    return SendSignupCode(call, contact);
}

Answer Link(Call& call, Contact contact) {
    const std::string value = contact.In(call);
    RefuseTaken(call, contact, value);
    CheckCode(call, value);
    LinkWithReward(call, call.player, contact, value);
    return call.players.Own({call.player, call.device});
}

// Linking to the guest of a device, who has no token once guest mode is over

Answer SendGuestCode(Call& call, Contact contact) {
    const auto guest = GuestOfDevice(call);
    if (!guest) throw Refusal(404, "not_found", "این دستگاه حساب مهمان ندارد");
    SendCode(call, contact.In(call));
    return Enter(call, guest);
}

/// A number that has an account leads there instead.
Answer LinkGuest(Call& call, Contact contact) {
    const std::string value = contact.In(call);
    const auto guest = GuestOfDevice(call);
    if (!guest || OwnerOf(call, contact, value)) return SignIn(call, contact);
    CheckCode(call, value);
    LinkWithReward(call, guest, contact, value);
    return Enter(call, guest);
}

/// A step of signing up, signing in or linking.
using Step = Answer (*)(Call&, Contact);

Answer RunStep(Step step, Call& call, Contact contact) {
    try {
        return call.store.InTransaction([&] { return step(call, contact); });
    } catch (const WrongCode& wrong) {
        CountWrongCode(call, wrong.to);
        return {wrong.Body(), wrong.status};
    }
}

/// Each start of the game signs in by name, so those sign-ins are counted as its sessions.
Json BeginSession(Call& call, std::int64_t player) {
    call.players.Change(player, {{"session_number", call.players.Profile(player).Get("session_number", 0) + 1}});
    return Enter(call, player);
}

}  // namespace

void Accounts(Server& on) {
    on.Post("/api/player/signup/guest/", SignUpGuest, Access::Anyone);

    for (auto [path, nameKey] :
         {std::pair("username/", "username"), {"guest/", "device_id"}, {"mobile/", "mobile_number"}})
        on.Post(
            "/api/player/signin/" + std::string(path),
            [nameKey](Call& call) {
                std::string name = call.Text(nameKey), password = call.Text("password");
                call.device = Tokens::DeviceIn(password);
                for (auto column : {"username", "mobile", "email", "device"})
                    for (auto id : call.players.With(column, name))
                        if (Tokens(call.server).Password({id, call.device}) == password) return BeginSession(call, id);
                throw Refusal(401, "invalid_credentials", "نام کاربری یا رمز درست نیست");
            },
            Access::Anyone);

    on.Post(
        "/api/player/token/refresh/",
        [](Call& call) {
            Tokens tokens(call.server);
            const Client client = tokens.Read(call.Text("refresh"), "refresh");
            if (!client.player || !call.players.Exists(client.player))
                throw Refusal(401, "", "Token is invalid or expired");
            return Json{{"access", tokens.Make(client, "access", Tokens::accessSeconds)}};
        },
        Access::Anyone);

    on.Post("/api/player/set_market/", [](Call& call) {
        call.players.Change(call.player, {{"market", ShortText(call.body["market"], "market")}});
        return Json::Object();
    });

    // Whether an account exists
    for (auto [path, contact] : {std::pair("mobile/", kMobile), {"email/", kEmail}, {"device_id/", kDevice}})
        on.Get(
            "/api/player/exists/" + std::string(path),
            [contact](Call& call) {
                return Json{{"detail", OwnerOf(call, contact, contact.normalize(call.Query(contact.name))) != 0}};
            },
            Access::Anyone);

    struct {
        const char* path;
        Step step;
        Contact contact;
        Access access;
    } steps[] = {
        {"signup/mobile/", SendSignupCode, kMobile, Access::Anyone},
        {"resend/mobile/", SendSigninCode, kMobile, Access::Anyone},
        {"signup/mobile/verify/", SignIn, kMobile, Access::Anyone},
        {"resend/email/", SendSigninCode, kEmail, Access::Anyone},
        {"signup/email/verify/", SignIn, kEmail, Access::Anyone},
        {"guest/sync/", SendGuestCode, kMobile, Access::Anyone},
        {"signup/mobile/guest_verify/", LinkGuest, kMobile, Access::Anyone},
        {"sync-mobile-number/", SendLinkCode, kMobile, Access::Player},
        {"sync-mobile-number-verify/", Link, kMobile, Access::Player},
        {"sync_email/", SendLinkCode, kEmail, Access::Player},
        {"sync_email/verify/", Link, kEmail, Access::Player},
    };
    for (auto [path, step, contact, access] : steps)
        on.Post(
            "/api/player/" + std::string(path), [step, contact](Call& call) { return RunStep(step, call, contact); },
            access);
}

}  // namespace practice
