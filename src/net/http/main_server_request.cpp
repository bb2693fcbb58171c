#include "net/http/main_server_request.h"

#include "engine/device/device.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/server_connection.h"

namespace net {

using foundation::ServiceLocator;

struct BaseRequest::State {
    HTTPRequestType type;
    std::string link, url;
    engine::Json body;
    TextMap headers;
    bool general = false, has_token = false, handle_error = true;
    std::map<std::string, Handler> specific_error;
    std::map<StatusAndCode, Handler> specific_status;
    std::map<int, Handler> specific_code;
};

/// One sending, up to its reply. It may take several calls: after a refused token the same one goes out again.
struct BaseRequest::Sending : std::enable_shared_from_this<Sending> {
    std::shared_ptr<State> request;
    std::function<bool(const RawReply&)> finish;
    engine::Ref<engine::Object> owner;  // once it has ended, the response is dropped
    bool renewed = false;               // went out with a new token already

    void Go();
    void Succeed(const std::string& text, int status);
    void Fail(const std::string& text, int status);
};

namespace {

/// 3.5 for three and a half hours ahead of UTC.
std::string HoursFromUtc() {
    char text[16];
    std::snprintf(text, sizeof text, "%g", engine::Device::Get().UtcOffsetMinutes() / 60.0);
    return text;
}

template <class Map, class Key> void CallFor(const Map& handlers, const Key& key, const std::string& text) {
    auto found = handlers.find(key);
    if (found != handlers.end()) engine::Guarded("handler of a server answer", [&] { found->second(text); });
}

}  // namespace

BaseRequest::BaseRequest(HTTPRequestType type, std::string link, engine::Json body)
    : state_(std::make_shared<State>(State{type, std::move(link), {}, std::move(body)})) {
    state_->url = ServiceLocator::Find<ServerConnection>().GetBaseUrl();
}

const std::string& BaseRequest::GetURL() const { return state_->url; }
void BaseRequest::SetURL(std::string url) { state_->url = std::move(url); }
void BaseRequest::AppendHeader(const std::string& name, std::string value) { state_->headers[name] = std::move(value); }
engine::Json& BaseRequest::Body() { return state_->body; }
void BaseRequest::AddSpecificError(const std::string& code, Handler handler) {
    state_->specific_error[code] = std::move(handler);
}
void BaseRequest::AddSpecificStatus(StatusAndCode status, Handler handler) {
    state_->specific_status[status] = std::move(handler);
}
void BaseRequest::AddSpecificCode(int status, Handler handler) { state_->specific_code[status] = std::move(handler); }
void BaseRequest::SetHandleError(bool handle) { state_->handle_error = handle; }

void BaseRequest::MakeGeneral() {
    state_->general = state_->has_token = true;
    state_->headers = {
        {"Content-Type", "application/json"}, {"time-zone-offset", HoursFromUtc()}, {"Accept-Language", "fa, en"}};
}

void BaseRequest::WithoutToken() { state_->has_token = false; }

void BaseRequest::BindToAccount(const std::shared_ptr<engine::OutcomeBase>& outcome) const {
    if (state_->has_token) foundation::CancelWithAccount(outcome);
}

void BaseRequest::Start(std::function<bool(const RawReply&)> finish) const {
    auto sending = std::make_shared<Sending>();
    sending->request = state_;
    sending->finish = std::move(finish);
    sending->owner = &engine::Loop::Get();
    if (state_->has_token) sending->owner = &foundation::AccountLifetime();
    sending->Go();
}

void BaseRequest::TryRead(const RawReply& raw, const std::function<void()>& read) {
    try {
        read();
    } catch (const std::exception& e) {
        foundation::LogWarning("The server's answer to " + raw.link + " can't be read: " + e.what());
    }
}

void BaseRequest::Sending::Go() {
    HTTPRequestBuilder builder;
    builder.SetType(request->type);
    if (request->type == GET_IMAGE)
        builder.SetURL(request->link);  // an address of its own
    else
        builder.SetURL(request->url + request->link).SetBody(request->body.Text());
    for (auto& [name, value] : request->headers)
        builder.AddHeader(name, value);
    std::string token = request->has_token ? foundation::Data<foundation::AccessToken>() : "";
    if (!token.empty()) builder.AddHeader("Authorization", "Bearer " + token);

    ServiceLocator::Find<ServerConnection>().Request(
        builder.Build(),
        {owner.Get(),
         [self = shared_from_this()](const std::string& text, int status) { self->Succeed(text, status); }},
        {owner.Get(), [self = shared_from_this()](const std::string& text, int status) { self->Fail(text, status); }});
}

void BaseRequest::Sending::Succeed(const std::string& text, int status) {
    if (finish({.link = request->link, .success = true, .text = text, .status = status}))
        CallFor(request->specific_code, status, text);
}

void BaseRequest::Sending::Fail(const std::string& text, int status) {
    RawReply reply{.link = request->link, .text = text, .status = status};
    if (!request->general) {
        finish(reply);
        return;
    }
    auto error = engine::Json::TryParse(text).value_or(engine::Json());
    reply.code = error.Get("code", "");
    reply.detail = error.Get("detail", "");
    bool refused = reply.code == "token_not_valid";
    const engine::Json& messages = error["messages"];
    std::string token = refused && messages.IsList() && messages.Size() > 0 ? messages[0].Get("token_type", "") : "";

    bool expired = token == "access" && !renewed;
    if (token == "refresh" || reply.code == "user_not_found")
        foundation::Raise(RefreshTokenExpiredEvent());
    else if (!refused && request->handle_error)
        CallFor(request->specific_error, reply.code, reply.detail);
    CallFor(request->specific_status, StatusAndCode(status, reply.code), reply.detail);
    if (!expired) {
        finish(reply);
        return;
    }
    AccessTokenExpiredEvent event;
    event.request = std::make_shared<RefusedRequest>(shared_from_this(), reply);
    foundation::Raise(event);
}

RefusedRequest::~RefusedRequest() {
    if (sending_ && sending_->owner)
        engine::Guarded("callback of a refused request", [&] { sending_->finish(reply_); });
}

void RefusedRequest::RetryRequest() {
    if (auto sending = std::exchange(sending_, nullptr); sending && sending->owner) {
        sending->renewed = true;
        sending->Go();
    }
}

}  // namespace net
