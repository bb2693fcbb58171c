#pragma once

namespace practice {

struct WebRequest {
    std::string method, path, body;
    std::map<std::string, std::string> query, headers;  // header names in lower case
    std::string Header(const std::string& name) const { return headers.contains(name) ? headers.at(name) : ""; }
    std::string Query(const std::string& name) const { return query.contains(name) ? query.at(name) : ""; }
    void SetTarget(std::string_view target);  // path and query, from "/api/x/?id=1"
    void SetHeader(std::string name, std::string value);
};
struct WebResponse {
    int status = 200;
    std::string body, type = "application/json";
    double delay = 0;   // seconds until it is sent
    bool drop = false;  // ends the connection instead
};

/// One WebSocket connection to a client.
class WebSocket {
public:
    virtual ~WebSocket() = default;
    virtual void Send(std::string message, bool binary = false) = 0;  // buffered until the connection is open
    virtual void Close(int code = 1000) = 0;
    std::function<void(std::string message, bool binary)> received;
    std::function<void()> closed;  // once, whoever closed it
};

/// HTTP and WebSocket on one port of 127.0.0.1. Everything is called on the server's own thread.
class WebServer {
public:
    struct Handlers {
        std::function<WebResponse(const WebRequest&)> call;
        std::function<int(const WebRequest&, const std::shared_ptr<WebSocket>&)> connect;  // 101 accepts the socket
    };
    /// Port 0 takes any free one. Throws when the port is taken.
    explicit WebServer(int port);
    ~WebServer();
    int Port() const;
    void Start(Handlers handlers);
    /// Ends all connections and joins; nothing is called afterwards.
    void Stop();

    /// In place of Start, for tests: no thread and no sockets. The caller hands requests to the handlers itself, and
    /// timers run only in Step.
    void StartStepped(Handlers handlers);
    const Handlers& GetHandlers() const;
    void Step(double seconds);

    /// From any thread.
    void Post(std::function<void()> function);
    /// On the server's thread.
    void After(double seconds, std::function<void()> function);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace practice
