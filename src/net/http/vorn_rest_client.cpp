#include "net/http/vorn_rest_client.h"

#include "engine/kernel/url.h"

namespace net {
namespace {

const char* MethodOf(HTTPRequestType type) {
    switch (type) {
    case HTTPRequestType::POST:
    case HTTPRequestType::UPLOAD: return "POST";
    case HTTPRequestType::PUT: return "PUT";
    case HTTPRequestType::PATCH: return "PATCH";
    case HTTPRequestType::DELETE: return "DELETE";
    default: return "GET";
    }
}

std::string AsQuery(const TextMap& values) {
    std::string text;
    for (auto& [name, value] : values)
        text += (text.empty() ? "" : "&") + engine::Escaped(name) + "=" + engine::Escaped(value);
    return text;
}

}  // namespace

std::uint32_t StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;  // FNV-1a
    for (unsigned char c : text)
        hash = (hash ^ c) * 16777619u;
    return hash;
}

engine::HttpRequest ToTransportRequest(const HTTPRequest& request, double timeout) {
    engine::HttpRequest result{
        .method = MethodOf(request.requestType), .url = request.url, .timeout = timeout, .once = request.once};
    if (!request.parameters.empty())
        result.url += (request.url.find('?') == std::string::npos ? "?" : "&") + AsQuery(request.parameters);
    TextMap headers = request.headers;
    if (!request.multiFiles.empty()) {
        for (auto& [name, value] : request.bodies)
            result.form.push_back({.name = name, .data = value});
        result.form.insert(result.form.end(), request.multiFiles.begin(), request.multiFiles.end());
    } else if (!request.files.empty()) {
        result.body = request.files;
    } else if (!request.body.empty() || request.bodies.empty()) {
        result.body = request.body;
    } else {
        headers["Content-Type"] = "application/x-www-form-urlencoded";
        result.body = AsQuery(request.bodies);
    }
    result.headers.assign(headers.begin(), headers.end());
    return result;
}

engine::Callback<void(double)> ToTransportProgress(const ProgressCallback& progress) {
    if (!progress.Alive()) return {};
    return {&engine::Loop::Get(), [progress](double share) { progress(int(share * 100)); }};
}

engine::Task<engine::HttpResponse> VornRestClient::Send(engine::HttpRequest request, ProgressCallback progress) {
    engine::Completion<engine::HttpResponse> done;
    auto complete = [done](const engine::HttpResponse& response) { done.Set(response); };
    engine::HttpPort::Get().Send(std::move(request), {&engine::Loop::Get(), complete}, ToTransportProgress(progress));
    return done.Result();
}

engine::Task<engine::HttpResponse> VornRestClient::Request(const HTTPRequest& request, double timeout) {
    return Send(ToTransportRequest(request, timeout));
}

engine::Task<engine::HttpResponse> VornRestClient::Get(const std::string& url, double timeout) {
    return Request({.url = url}, timeout);
}

}  // namespace net
