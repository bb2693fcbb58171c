#include <random>

#include "practice/features.h"
#include "practice/server.h"
#include "practice/tokens.h"

namespace practice {
namespace {

/// A practice server sends no messages: it writes one-time codes on the console.
void SendCode(Server& server, const std::string& to) {
    std::string code = std::to_string(10000 + std::random_device()() % 90000);
    server.store.Set(0, "code " + to, {{"code", code}, {"end", server.Now() + 120'000}});
    server.Say("code for " + to + ": " + code);
}

/// A right one counts once. `wrong` is how the call names a wrong one.
void CheckCode(Server& server, const std::string& to, const std::string& code, const std::string& wrong) {
    Json sent = server.store.Get(0, "code " + to);
    if (sent.Get("code", "") != code) throw Refusal(403, wrong, "کد واردشده درست نیست");
    if (sent["end"].Int() < server.Now()) throw Refusal(400, "otp_expired", "زمان این کد گذشته است");
    server.store.Set(0, "code " + to, {});
}

/// An account is signed in to, or linked, by a number or an address: its name in calls and in the accounts.
struct Contact {
    const char* name;
    const char* column;
};
constexpr Contact mobile{"mobile_number", "mobile"}, email{"email", "email"};

void RefuseTaken(Call& call, Contact contact, const std::string& value) {
    for (auto id : call.players.With(contact.column, value))
        if (id != call.player) throw Refusal(409, "", "این مشخصه برای حساب دیگری ثبت شده است");
}

/// Sends a code to whom the call names.
Answer Send(Call& call, Contact contact) {
    SendCode(call.server, call.Text(contact.name));
    return Json::Object();
}

/// Signs in to the account of that number or address, or to a new one.
Answer Enter(Call& call, Contact contact) {
    std::string value = call.Text(contact.name);
    CheckCode(call.server, value, call.Text("otp"), "otp_invalid");
    auto known = call.players.With(contact.column, value);
    return call.players.Own(known.empty() ? call.players.New({{contact.column, value}}) : known[0]);
}

/// The two steps that link one to the signed-in account.
Answer AskToLink(Call& call, Contact contact) {
    std::string value = call.Text(contact.name);
    RefuseTaken(call, contact, value);
    SendCode(call.server, value);
    return call.players.Own(call.player);
}
Answer Link(Call& call, Contact contact) {
    std::string value = call.Text(contact.name);
    RefuseTaken(call, contact, value);
    CheckCode(call.server, value, call.Text("otp"), "");
    call.players.Link(call.player, contact.column, value);
    return call.players.Own(call.player);
}

}  // namespace

void Accounts(Server& on) {
    // Guests belong to a device; one that is not linked yet is found again.
    on.Post(
        "/api/player/signup/guest/",
        [](Call& call) {
            std::string device = call.Text("device_id");
            for (auto id : call.players.With("device", device)) {
                Json own = call.players.Own(id);
                if (own.Get("mobile_number", "").empty() && own.Get("email", "").empty()) return own;
            }
            return call.players.Own(call.players.New({{"device", device}}));
        },
        Access::Anyone);

    on.Post(
        "/api/player/signin/username/",
        [](Call& call) {
            std::string name = call.Text("username"), password = call.Text("password");
            for (auto column : {"username", "mobile", "email", "device"})
                for (auto id : call.players.With(column, name))
                    if (Tokens(call.server).Password(id) == password) return call.players.Own(id);
            throw Refusal(401, "invalid_credentials", "نام کاربری یا رمز درست نیست");
        },
        Access::Anyone);

    on.Post(
        "/api/player/token/refresh/",
        [](Call& call) {
            Tokens tokens(call.server);
            auto id = tokens.Read(call.Text("refresh"), "refresh");
            if (!id || !call.players.Exists(id)) throw Refusal(401, "", "Token is invalid or expired");
            return Json{{"access", tokens.Make(id, "access", Tokens::access_seconds)}};
        },
        Access::Anyone);

    on.Post("/api/player/set_market/", [](Call& call) {
        call.players.Change(call.player, {{"market", call.body["market"]}});
        return Json::Object();
    });

    // Whether an account exists
    for (auto [path, contact] :
         {std::pair("mobile/", mobile), {"email/", email}, {"device_id/", Contact{"device_id", "device"}}})
        on.Get(
            "/api/player/exists/" + std::string(path),
            [contact](Call& call) {
                return Json{{"detail", !call.players.With(contact.column, call.Query(contact.name)).empty()}};
            },
            Access::Anyone);

    struct {
        const char* path;
        Answer (*step)(Call&, Contact);
        Contact contact;
        Access access;
    } steps[] = {
        {"signup/mobile/", Send, mobile, Access::Anyone},
        {"resend/mobile/", Send, mobile, Access::Anyone},
        {"signup/mobile/verify/", Enter, mobile, Access::Anyone},
        {"resend/email/", Send, email, Access::Anyone},
        {"signup/email/verify/", Enter, email, Access::Anyone},
        {"guest/sync/", AskToLink, mobile, Access::Player},
        {"signup/mobile/guest_verify/", Link, mobile, Access::Player},
        {"sync-mobile-number/", AskToLink, mobile, Access::Player},
        {"sync-mobile-number-verify/", Link, mobile, Access::Player},
        {"sync_email/", AskToLink, email, Access::Player},
        {"sync_email/verify/", Link, email, Access::Player},
    };
    for (auto [path, step, contact, access] : steps)
        on.Post(
            "/api/player/" + std::string(path), [step, contact](Call& call) { return step(call, contact); }, access);
}

}  // namespace practice
