#pragma once
#include "engine/kernel/callback.h"

namespace engine {

/// A part of a multipart form; without a file name it is a plain field.
struct FormPart {
    std::string name, fileName, contentType, data;
};

struct HttpRequest {
    std::string method = "GET", url;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    std::vector<FormPart> form;  // sent in place of the body
    double timeout = 15;         // real seconds for the whole request; 0 for no limit
    int stallTimeout = 30;       // real seconds without a byte sent or received
    std::size_t mostBytes = 16u << 20;
    bool verify = true;
    bool once = false;  // a GET that changes something: like a POST, it is never resent
};
struct HttpResponse {
    enum class Fault { None, NameUnresolved, TimedOut, Refused, Unreachable, Tls, Dropped, TooLarge, Cancelled, Other };
    Fault fault = Fault::None;
    int status = 0;  // 0 when there was no response
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body, message;  // message: the cause in words, for the log
    bool Ok() const { return fault == Fault::None && status >= 200 && status < 300; }
    std::string Header(std::string_view name) const;  // case-insensitive
};

/// Sends HTTP requests; responses arrive on the main thread.
class HttpPort {
public:
    virtual ~HttpPort() = default;
    using Answer = Callback<void(const HttpResponse&)>;
    /// Returns an id for Cancel. The callback runs once, unless the request is cancelled or its owner is gone.
    /// `progress` gets the downloaded share, from 0 to 1.
    virtual int Send(HttpRequest request, Answer onResponse, Callback<void(double)> progress = {}) = 0;
    virtual void Cancel(int request) = 0;
    static std::unique_ptr<HttpPort> Make();
    /// The game's own, or the one a test put there.
    static HttpPort& Get();
    /// For pictures and other files. Its connections are its own, so a host that doesn't send them holds up no request.
    static HttpPort& ForFiles();
    static void Use(HttpPort* port);
};

}  // namespace engine
