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

std::string Multipart(const std::vector<FormSection>& sections, const std::string& boundary) {
    std::string body;
    for (auto& s : sections) {
        body += "--" + boundary + "\r\nContent-Disposition: form-data; name=\"" + engine::Escaped(s.name) + "\"";
        if (!s.file_name.empty()) body += "; filename=\"" + engine::Escaped(s.file_name) + "\"";
        if (!s.content_type.empty()) body += "\r\nContent-Type: " + s.content_type;
        body += "\r\n\r\n" + s.data + "\r\n";
    }
    return body + "--" + boundary + "--\r\n";
}

}  // namespace

std::uint32_t StableHash(std::string_view text) {
    std::uint32_t hash = 2166136261u;  // FNV-1a
    for (unsigned char c : text)
        hash = (hash ^ c) * 16777619u;
    return hash;
}

engine::HttpRequest Described(const HTTPRequest& request, double timeout) {
    engine::HttpRequest described{.method = MethodOf(request.requestType), .url = request.url, .timeout = timeout};
    if (!request.parameters.empty())
        described.url += (request.url.find('?') == std::string::npos ? "?" : "&") + AsQuery(request.parameters);
    TextMap headers = request.headers;
    if (!request.multiFiles.empty()) {
        const std::string boundary = "----part-of-the-form-7f3a91c5";
        headers["Content-Type"] = "multipart/form-data; boundary=" + boundary;
        described.body = Multipart(request.multiFiles, boundary);
    } else if (!request.files.empty()) {
        described.body = request.files;
    } else if (!request.body.empty() || request.bodies.empty()) {
        described.body = request.body;
    } else {
        headers["Content-Type"] = "application/x-www-form-urlencoded";
        described.body = AsQuery(request.bodies);
    }
    described.headers.assign(headers.begin(), headers.end());
    return described;
}

engine::Task<engine::HttpAnswer> VornRestClient::Request(const HTTPRequest& request, double timeout) {
    engine::Completion<engine::HttpAnswer> answered;
    engine::HttpPort::Get().Send(
        Described(request, timeout),
        {&engine::Loop::Get(), [answered](const engine::HttpAnswer& answer) { answered.Set(answer); }});
    return answered.Result();
}

engine::Task<engine::HttpAnswer> VornRestClient::Get(const std::string& url, double timeout) {
    return Request({.url = url}, timeout);
}

}  // namespace net
