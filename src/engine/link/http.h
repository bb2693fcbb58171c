#pragma once
#include "engine/kernel/callback.h"

namespace engine {

struct HttpRequest {
    std::string method = "GET", url;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    double timeout = 15;  // real seconds for all of it
    std::size_t most_bytes = 256u << 20;
    bool verify = true;
};
struct HttpAnswer {
    enum class Fault { None, NameUnresolved, TimedOut, Refused, Unreachable, Tls, Dropped, TooLarge, Cancelled, Other };
    Fault fault = Fault::None;
    int status = 0;  // 0 when there was no answer
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body, message;  // message: the cause in words, for the log
    bool Ok() const { return fault == Fault::None && status >= 200 && status < 300; }
    std::string Header(std::string_view name) const;  // whatever its case
};

/// Sends HTTP requests; answers arrive on the main thread.
class HttpPort {
public:
    virtual ~HttpPort() = default;
    using Answer = Callback<void(const HttpAnswer&)>;
    /// Gives a number for Cancel. The answer comes once, unless it is cancelled or its owner is gone.
    virtual int Send(HttpRequest request, Answer answer, Callback<void(double)> progress = {}) = 0;
    virtual void Cancel(int request) = 0;
    static std::unique_ptr<HttpPort> Make();
    /// The game's own, or the one a test put there.
    static HttpPort& Get();
    static void Use(HttpPort* port);
};

}  // namespace engine
