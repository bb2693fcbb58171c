#include "net/http/main_server_request.h"

#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "net/http/price_was_refused.h"
#include "net/http/request_log.h"
#include "net/http/server_connection.h"

namespace net {

using foundation::ServiceLocator;

struct BaseRequest::State {
    HTTPRequestType type;
    std::string link, url;
    engine::Json body;
    TextMap headers;
    std::string files;
    std::vector<FormSection> multiFiles;
    ProgressCallback progress;
    bool general = false, hasToken = false, handleError = true, resendable = true, once = false;
    std::map<std::string, Handler> specificError;
    std::map<StatusAndCode, Handler> specificStatus;
    std::map<int, Handler> specificCode;
};

/// One send, up to its reply. After a refused token it takes a second HTTP request.
struct BaseRequest::Exchange : std::enable_shared_from_this<Exchange> {
    std::shared_ptr<State> request;
    std::function<bool(const RawReply&)> finish;
    engine::Ref<engine::Object> owner;  // once it has ended, the response is dropped
    bool renewed = false;               // was already resent with a new token
    int resends = 0;                    // as the last request, since the last success

    void Send();
    void HandleSuccess(const std::string& text, int status);
    void HandleFailure(const std::string& text, int status);
};

/// The last exchange for each type of response.
struct BaseRequest::LastRequests final : foundation::StateService<LastRequests> {
    foundation::PerAccount<std::map<std::type_index, std::shared_ptr<Exchange>>> byResponse;
};

namespace {

constexpr int kMaxResends = 2;  // of a last request without a success

/// 3.5 for three and a half hours ahead of UTC.
std::string HoursFromUtc() { return fmt::format("{:g}", engine::Device::Get().UtcOffsetMinutes() / 60.0); }

/// As "insufficient_gem" and "not_enough_credits" say.
bool IsShortOfMoney(const std::string& code) {
    const std::string name = engine::Lower(code);
    return name.starts_with("insufficient_") || name.starts_with("not_enough_credit") || name == "payment_required";
}

template <class Map, class Key> void CallFor(const Map& handlers, const Key& key, const std::string& text) {
    auto found = handlers.find(key);
    if (found != handlers.end()) engine::Guarded("handler of a server response", [&] { found->second(text); });
}

}  // namespace

BaseRequest::BaseRequest(HTTPRequestType type, std::string link, engine::Json body)
    : state_(std::make_shared<State>(State{type, std::move(link), {}, std::move(body)})) {
    state_->url = ServiceLocator::Find<ServerConnection>().GetBaseUrl();
}

const std::string& BaseRequest::GetURL() const { return state_->url; }
std::string BaseRequest::Address() const { return engine::EnumName(state_->type) + " " + state_->link; }
void BaseRequest::SetURL(std::string url) { state_->url = std::move(url); }
void BaseRequest::AppendHeader(const std::string& name, std::string value) { state_->headers[name] = std::move(value); }
engine::Json& BaseRequest::Body() { return state_->body; }
void BaseRequest::SetFiles(std::string bytes, std::string contentType) {
    state_->files = std::move(bytes);
    AppendHeader("Content-Type", std::move(contentType));
}
void BaseRequest::SetMultiFiles(std::vector<FormSection> sections) { state_->multiFiles = std::move(sections); }
void BaseRequest::SetProgressCallback(ProgressCallback callback) { state_->progress = std::move(callback); }
void BaseRequest::AddSpecificError(const std::string& code, Handler handler) {
    state_->specificError[code] = std::move(handler);
}
void BaseRequest::AddSpecificStatus(StatusAndCode status, Handler handler) {
    state_->specificStatus[status] = std::move(handler);
}
void BaseRequest::AddSpecificCode(int status, Handler handler) { state_->specificCode[status] = std::move(handler); }
void BaseRequest::SetHandleError(bool handle) { state_->handleError = handle; }
void BaseRequest::SendOnlyOnce() { state_->once = true; }

void BaseRequest::MakeGeneral() {
    state_->general = state_->hasToken = true;
    state_->headers = {
        {"Content-Type", "application/json"}, {"time-zone-offset", HoursFromUtc()}, {"Accept-Language", "fa, en"}};
}

void BaseRequest::WithoutToken() { state_->hasToken = false; }
void BaseRequest::NeverResendAsLast() { state_->resendable = false; }

void BaseRequest::BindToAccount(const std::shared_ptr<engine::OutcomeBase>& outcome) const {
    if (state_->hasToken) foundation::CancelWithAccount(outcome);
}

void BaseRequest::Start(std::function<bool(const RawReply&)> finish, const std::type_info* response) const {
    auto exchange = std::make_shared<Exchange>();
    exchange->request = state_;
    exchange->finish = std::move(finish);
    exchange->owner = &engine::Loop::Get();
    if (state_->hasToken) exchange->owner = &foundation::AccountLifetime();
    if (response && state_->general && state_->resendable) (*LastRequests::Get().byResponse)[*response] = exchange;
    exchange->Send();
}

void BaseRequest::ResendLast(const std::type_info& response) {
    const auto last = (*LastRequests::Get().byResponse)[response];
    if (!last || !last->owner) return foundation::LogInfo("Last Request was null.");
    foundation::LogInfo("[GeneralPurposeMainServerRequest]: Resending the last request. ~ {}",
                        MaskedUrl(last->request->link));
    if (last->resends == kMaxResends) {
        last->resends = 0;
        return;
    }
    ++last->resends;
    last->renewed = false;
    last->Send();
}

void BaseRequest::TryRead(const RawReply& raw, const std::function<void()>& read) {
    try {
        read();
    } catch (const std::exception& e) {
        foundation::LogWarning("The server's answer to {} can't be read: {}", raw.link, e.what());
    }
}

void BaseRequest::Exchange::Send() {
    HTTPRequestBuilder builder;
    builder.SetType(request->type).SetOnce(request->once);
    if (request->type == GET_IMAGE)
        builder.SetURL(request->link);  // an absolute URL
    else
        builder.SetURL(request->url + request->link).SetBody(request->body.Text());
    builder.SetFiles(request->files).SetMultiFiles(request->multiFiles);
    if (!request->multiFiles.empty()) builder.SetBodies(request->body);
    for (auto& [name, value] : request->headers)
        builder.AddHeader(name, value);
    std::string token = request->hasToken ? foundation::Data<foundation::AccessToken>() : "";
    if (!token.empty()) builder.AddHeader("Authorization", "Bearer " + token);

    ServiceLocator::Find<ServerConnection>().Request(
        builder.Build(),
        {owner.Get(),
         [self = shared_from_this()](const std::string& text, int status) { self->HandleSuccess(text, status); }},
        {owner.Get(),
         [self = shared_from_this()](const std::string& text, int status) { self->HandleFailure(text, status); }},
        request->progress);
}

void BaseRequest::Exchange::HandleSuccess(const std::string& text, int status) {
    resends = 0;
    if (finish({.link = request->link, .success = true, .text = text, .status = status}))
        CallFor(request->specificCode, status, text);
}

void BaseRequest::Exchange::HandleFailure(const std::string& text, int status) {
    RawReply reply{.link = request->link, .text = text, .status = status};
    if (!request->general) {
        finish(reply);
        return;
    }
    auto error = engine::Json::TryParse(text).value_or(engine::Json());
    reply.code = error.Get("code", "");
    reply.detail = error.Get("detail", "");
    if (reply.detail.empty()) reply.detail = error.Get("message", "");
    bool refused = reply.code == "token_not_valid";
    const engine::Json& messages = error["messages"];
    std::string token = refused && messages.IsList() && messages.Size() > 0 ? messages[0].Get("token_type", "") : "";

    // A request without the token gains nothing by a new one, and the refresh itself would wait for its own end.
    const bool expired = token == "access" && request->hasToken && !renewed;
    if (token == "refresh" || reply.code == "user_not_found")
        foundation::Raise(RefreshTokenExpiredEvent());
    else if (!refused && request->handleError)
        CallFor(request->specificError, reply.code, reply.detail);
    CallFor(request->specificStatus, StatusAndCode(status, reply.code), reply.detail);
    if (IsShortOfMoney(reply.code)) foundation::Raise(PriceWasRefused());
    if (!expired) {
        finish(reply);
        return;
    }
    AccessTokenExpiredEvent event;
    event.request = std::make_shared<RefusedRequest>(shared_from_this(), reply);
    foundation::Raise(event);
}

RefusedRequest::~RefusedRequest() {
    if (exchange_ && exchange_->owner)
        engine::Guarded("callback of a refused request", [&] { exchange_->finish(reply_); });
}

void RefusedRequest::RetryRequest() {
    if (auto exchange = std::exchange(exchange_, nullptr); exchange && exchange->owner) {
        exchange->renewed = true;
        exchange->Send();
    }
}

}  // namespace net
