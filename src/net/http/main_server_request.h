#pragma once
#include <optional>

#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "net/http/http_request.h"
#include "net/http/paged.h"
#include "net/http/path.h"

// A request to the main server says what it sends, and what its response is read into:
//
//     struct ChangedName {
//         std::string ProfileName;
//         FIELDS(kSnakeCase, ProfileName)  // see engine/kernel/record.h
//     };
//     struct ChangeNameRequest : net::Request<ChangedName> {
//         ChangeNameRequest(int player, std::string name)
//             : Request(POST, Path("/api/player/{}/change/profile_name/", player), {{"profile_name", name}}) {}
//     };
//
// In a task it is awaited:
//
//     auto changed = co_await ChangeNameRequest(7, "Sara").Send();
//     if (changed) Show(changed->profile_name);
//     else if (changed.code == "name_taken") AskAgain();
//
// and elsewhere it takes callbacks, of which exactly one is called:
//
//     ChangeNameRequest request(7, "Sara");
//     request.AddSpecificError("name_taken", {this, &NamePopup::AskAgain});            // before the failure callback
//     request.SendRequest({this, &NamePopup::Show}, {this, &NamePopup::ShowFailure});
//
// An expired access token is refreshed and the request resent, unseen by the caller. refresh_token_request.h is a whole
// example, and test/net/main_server_request_test.cpp begins with its test.

namespace net {

/// What came back from the server.
struct RawReply {
    std::string link;  // the requested path
    bool success = false;
    std::string text;          // the body; without a response "hostUnreachable", "timeout" or empty
    int status = 0;            // of HTTP; 0 without a response, kNeverSent without a connection
    std::string code, detail;  // of the server's error, such as "permission_denied"
    bool isLate = false;       // see send_once.h
};
/// The same with its data, if it succeeded.
template <class T> struct Reply : RawReply {
    std::optional<T> data;
    explicit operator bool() const { return data.has_value(); }
    T& operator*() { return data.value(); }
    T* operator->() { return &data.value(); }
    const T& operator*() const { return data.value(); }
    const T* operator->() const { return &data.value(); }
};

/// For requests of which only the success matters: their response is not read, and their success callback takes
/// nothing.
struct NoData {};

/// What requests of all kinds have in common. It is a handle: copies are the same request. It can be sent again, and
/// sends its headers, its body and the access token as they are then; only the server's address is fixed when it is
/// made.
class BaseRequest {
public:
    using enum HTTPRequestType;
    using Handler = engine::Callback<void(std::string)>;
    using StatusAndCode = std::pair<int, std::string>;

    BaseRequest(HTTPRequestType type, std::string link, engine::Json body);
    const std::string& GetURL() const;
    /// Method and path.
    std::string Address() const;
    void SetURL(std::string url);
    void AppendHeader(const std::string& name, std::string value);
    /// The members that are sent, which may be changed until the request is sent.
    engine::Json& Body();
    /// Sends these bytes in place of the JSON body.
    void SetFiles(std::string bytes, std::string contentType = "application/octet-stream");
    /// Sends a multipart form: the members of the body as fields, then these sections.
    void SetMultiFiles(std::vector<FormSection> sections);
    void SetProgressCallback(ProgressCallback callback);

    // Handlers that run besides the callbacks. The first two get the error's "detail", the third the response's body.
    void AddSpecificError(const std::string& code, Handler handler);
    void AddSpecificStatus(StatusAndCode status, Handler handler);  // an empty code: the error has none
    void AddSpecificCode(int status, Handler handler);              // of a success
    /// Off: the handlers of AddSpecificError are not called.
    void SetHandleError(bool handle);
    /// For one that changes something: the connection must not resend it by itself, not even a GET.
    void SendOnlyOnce();

protected:
    struct State;
    struct Exchange;

    /// Adds the headers and the token that the main server expects, and handles its errors.
    void MakeGeneral();
    void WithoutToken();
    void NeverResendAsLast();  // for a request that carries a password or a refresh token
    /// net::Path, for the constructors of requests.
    template <class... Values>
    static std::string Path(PathPattern<sizeof...(Values)> pattern, const Values&... values) {
        return net::Path(pattern, values...);
    }
    /// A request with the access token is cancelled when the account ends.
    void BindToAccount(const std::shared_ptr<engine::OutcomeBase>& outcome) const;
    /// `finish` gets the reply, and says whether it could read it. With the type of its response the request becomes
    /// the one that ResendLast sends for that type.
    void Start(std::function<bool(const RawReply&)> finish, const std::type_info* response = nullptr) const;
    static void ResendLast(const std::type_info& response);
    /// Runs `read`; a response that it can't read is logged.
    static void TryRead(const RawReply& raw, const std::function<void()>& read);

private:
    friend class RefusedRequest;
    struct LastRequests;
    std::shared_ptr<State> state_;
};

/// A request whose access token the server refused. Whoever has a new one sends it again; if nobody does, it fails when
/// the last holder lets go of it.
class RefusedRequest {
public:
    RefusedRequest(std::shared_ptr<BaseRequest::Exchange> exchange, RawReply reply)
        : exchange_(std::move(exchange)), reply_(std::move(reply)) {}
    ~RefusedRequest();
    void RetryRequest();

private:
    std::shared_ptr<BaseRequest::Exchange> exchange_;
    RawReply reply_;
};

struct AuthenticationEvent : foundation::GameEvent {};
struct AccessTokenExpiredEvent : AuthenticationEvent {
    std::shared_ptr<RefusedRequest> request;
};
/// The refresh token was refused, or its player is gone: a new sign-in is due.
struct RefreshTokenExpiredEvent : AuthenticationEvent {};

/// A request whose successful response is read into a T: a record, a list or anything else that record.h reads,
/// Json for the response as it is, std::string for its text, or
/// NoData.
template <class T> class MainServerRequest : public BaseRequest {
public:
    using BaseRequest::BaseRequest;
    using Succeeded =
        std::conditional_t<std::is_same_v<T, NoData>, engine::Callback<void()>, engine::Callback<void(T)>>;

    void SendRequest(Succeeded onSucceed = {}, engine::Callback<void(std::string)> onFailure = {}) const {
        auto finish = [onSucceed, onFailure](const RawReply& raw) {
            auto reply = Read(raw);
            if (!reply)
                onFailure(reply.text);
            else if constexpr (std::is_same_v<T, NoData>)
                onSucceed();
            else
                onSucceed(std::move(*reply));
            return bool(reply);
        };
        Start(std::move(finish), &typeid(T));
    }
    engine::Task<Reply<T>> Send() const {
        auto outcome = std::make_shared<engine::Outcome<Reply<T>>>();
        BindToAccount(outcome);
        Start([outcome](const RawReply& raw) {
            const bool succeeded = bool(outcome->value.emplace(Read(raw)));
            outcome->Finish();
            return succeeded;
        });
        return engine::Task<Reply<T>>(outcome);
    }

private:
    static Reply<T> Read(const RawReply& raw) {
        Reply<T> reply{raw, {}};
        if (raw.success)
            BaseRequest::TryRead(raw, [&] {
                if constexpr (std::is_same_v<T, NoData>)
                    reply.data = T();
                else if constexpr (std::is_same_v<T, std::string>)
                    reply.data = raw.text;
                else
                    reply.data = engine::FromJson<T>(engine::Json::Parse(raw.text));
            });
        reply.success = bool(reply);  // an unreadable response is a failure
        return reply;
    }
};

/// The kind that nearly every request is: with the headers that the main server expects, the player's access token, and
/// the handling of errors above.
template <class T> class GeneralPurposeMainServerRequest : public MainServerRequest<T> {
public:
    using Request = GeneralPurposeMainServerRequest;
    explicit GeneralPurposeMainServerRequest(HTTPRequestType type, std::string link,
                                             engine::Json body = engine::Json::Object())
        : MainServerRequest<T>(type, std::move(link), std::move(body)) {
        this->MakeGeneral();
    }
    /// Sends the last request of this kind that took callbacks once more, with the same callbacks and the access token
    /// as it is now. After two that did not succeed, the third call sends nothing and begins the count anew.
    static void ResendLastRequest() { BaseRequest::ResendLast(typeid(T)); }
};
/// Its short name.
template <class T = NoData> using Request = GeneralPurposeMainServerRequest<T>;

}  // namespace net
