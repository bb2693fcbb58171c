/*
 * Serves HTTP and WebSocket clients with coroutines that share one io_context and one thread, so
 * their state needs no locks. Accept starts a Serve for each connection; Serve answers requests
 * through the call handler until the connection ends, or passes an upgrade to a Socket, which then
 * reads in Run and writes in Write. Start moves the timers set before it onto the io_context and
 * launches the thread last. In stepped mode there is no thread, and timers wait in a map until
 * Step moves the clock past them.
 */
#include "practice/web_server.h"

#include <boost/asio/as_tuple.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/core/tcp_stream.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <charconv>
#include <deque>
#include <thread>

#include "engine/kernel/log.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"

namespace practice {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace ws = beast::websocket;
using asio::ip::tcp;
// Awaited operations return their error as the first element instead of throwing, so each caller
// has to look at it.
constexpr auto wait = asio::as_tuple(asio::use_awaitable);
constexpr int kForbidden = 403;
constexpr std::chrono::seconds kHandshakeTimeout{5}, kSilenceTimeout{15}, kLongestSilence{60};
// These are 1, 16 and 64 MiB. A message or body over its limit fails the read, which ends the
// connection.
constexpr std::size_t kMaxMessageBytes = 1 << 20, kMaxBodyBytes = 16 << 20, kMaxUnsentBytes = 64 << 20;

// Keeps fractions of a second: 0.25 becomes 250000 microseconds.
auto Duration(double seconds) { return std::chrono::microseconds(std::int64_t(seconds * 1e6)); }

// Moves the body out of `from` but copies the rest, so its headers can still serve for a WebSocket
// handshake.
WebRequest ToWebRequest(http::request<http::string_body>& from) {
    WebRequest request{.method = std::string(from.method_string()), .body = std::move(from.body())};
    for (auto& field : from)
        request.SetHeader(std::string(field.name_string()), std::string(field.value()));
    request.SetTarget({from.target().data(), from.target().size()});
    return request;
}

/// A browser sends requests to this machine for any page that the player has open. They name the page's origin, or,
/// where the page's own name was made to lead here, that name as the host.
bool IsFromForeignPage(const http::request<http::string_body>& request) {
    const std::string host = request[http::field::host], origin = request[http::field::origin];
    if (!origin.empty() && origin != "http://" + host) return true;
    const auto url = engine::Url::Parse("http://" + host);
    if (!url) return !host.empty();
    boost::system::error_code isName;
    const auto address = asio::ip::make_address(url->host, isName);
    return isName ? engine::Lower(url->host) != "localhost" : !address.is_loopback();
}

asio::awaitable<void> Refuse(tcp::socket& socket, int status) {
    http::response<http::string_body> response{http::status(status), 11};
    response.keep_alive(false);  // its caller closes the connection
    response.prepare_payload();
    co_await http::async_write(socket, response, wait);
}

// A connection that may be used before its handshake: messages and a close wait until Run sets
// open_. closing_ is never unset, and writing_ keeps a single Write going. It must be owned by a
// shared_ptr, since Flush takes a reference to itself.
class Socket final : public WebSocket, public std::enable_shared_from_this<Socket> {
public:
    explicit Socket(tcp::socket socket) : ws_(std::move(socket)) {}

    void Send(std::string message, bool binary) override {
        if (closing_) return;
        // Counts the message being written as well as the queued ones; Write subtracts each when
        // it has gone out.
        unsent_ += message.size();
        if (unsent_ > kMaxUnsentBytes) return CutOff();
        queue_.emplace_back(std::move(message), binary);
        Flush();
    }
    void Close(int code) override {
        // The first code counts. Messages already queued still go out before the close.
        if (std::exchange(closing_, true)) return;
        code_ = ws::close_code(code);
        Flush();
    }

    asio::awaitable<void> Refuse(int status) { return practice::Refuse(ws_.next_layer(), status); }
    asio::awaitable<void> Run(http::request<http::string_body> request) {
        ws_.read_message_max(kMaxMessageBytes);
        // An idle client is pinged, and cut off when it stays silent.
        ws_.set_option(ws::stream_base::timeout{
            .handshake_timeout = kHandshakeTimeout, .idle_timeout = kSilenceTimeout, .keep_alive_pings = true});
        auto [refused] = co_await ws_.async_accept(request, wait);
        open_ = !refused;
        // Sends what the connect handler queued before the handshake.
        if (open_) Flush();
        for (beast::flat_buffer buffer; open_; buffer.clear()) {
            auto [error, size] = co_await ws_.async_read(buffer, wait);
            // A close by either side, a timeout and CutOff all arrive here as an error.
            if (error) break;
            std::string message(static_cast<const char*>(buffer.data().data()), buffer.size());
            if (received)
                engine::Guarded("message of a client", [&] { received(std::move(message), ws_.got_binary()); });
        }
        // Both flags are set before `closed` runs, so a Send from that handler is dropped and no
        // write starts.
        closing_ = true;
        open_ = false;
        if (auto onClosed = std::exchange(closed, nullptr)) engine::Guarded("end of a client's socket", onClosed);
        // A handler that holds a shared_ptr to this socket would otherwise keep it alive for good.
        received = nullptr;
    }

private:
    /// The client asks for much and reads nothing.
    void CutOff() {
        closing_ = true;
        queue_.clear();
        boost::system::error_code ignored;
        // Closes the TCP socket directly, since a close frame would have to wait behind the unread
        // data. The pending read then fails, and Run finishes as usual.
        ws_.next_layer().close(ignored);
    }
    void Flush() {
        // The exchange comes last so that writing_ is set only when there is work. Beast allows
        // one write at a time on a stream, so a second Write must not start.
        if (!open_ || (queue_.empty() && !closing_) || std::exchange(writing_, true)) return;
        asio::co_spawn(ws_.get_executor(), [self = shared_from_this()] { return self->Write(); }, asio::detached);
    }
    asio::awaitable<void> Write() {
        while (!queue_.empty()) {
            // The message leaves the queue before the wait, because Send and CutOff may change the
            // queue meanwhile.
            auto [message, binary] = std::move(queue_.front());
            queue_.pop_front();
            ws_.binary(binary);
            auto [error, size] = co_await ws_.async_write(asio::buffer(message), wait);
            // writing_ stays set, so nothing more is written after a failure. The same holds after
            // the close below.
            if (error) co_return;
            unsent_ -= message.size();
        }
        if (closing_ && open_)
            co_await ws_.async_close(code_, wait);
        else
            writing_ = false;
    }

    ws::stream<tcp::socket> ws_;
    std::deque<std::pair<std::string, bool>> queue_;
    ws::close_code code_ = ws::close_code::normal;
    std::size_t unsent_ = 0;  // bytes
    bool open_ = false, writing_ = false, closing_ = false;
};

}  // namespace

void WebRequest::SetTarget(std::string_view target) {
    // In "/api/x/?id=1" the question mark is at 7, so the path is "/api/x/" and the query starts
    // at 8. Without one, both positions are cut to the length and the query is empty. Splitting
    // comes before unescaping, so an escaped question mark stays in the path.
    auto question = std::min(target.find('?'), target.size());
    path = engine::Unescaped(target.substr(0, question));
    query = engine::ParseQuery(target.substr(std::min(question + 1, target.size())));
}

// A repeated header keeps its last value. Header() looks names up as given, so they must be passed
// in lower case.
void WebRequest::SetHeader(std::string name, std::string value) { headers[engine::Lower(name)] = std::move(value); }

struct WebServer::Impl {
    Handlers handlers;
    asio::io_context io{1};
    tcp::acceptor acceptor;
    int port;
    std::thread thread;
    bool started = false, stepped = false;
    double now = 0;                                       // the stepped clock
    std::multimap<double, std::function<void()>> timers;  // by that clock; before the start all timers wait here

    // For port 0 the system picks one, so the number is read back from the acceptor, which must be
    // declared before `port`.
    explicit Impl(int wanted)
        : acceptor(io, {asio::ip::address_v4::loopback(), std::uint16_t(wanted)}),
          port(acceptor.local_endpoint().port()) {}

    asio::awaitable<void> Accept() {
        for (;;) {
            auto [error, socket] = co_await acceptor.async_accept(wait);
            if (error) continue;
            socket.set_option(tcp::no_delay(true));
            asio::co_spawn(io, Serve(std::move(socket)), asio::detached);
        }
    }

    asio::awaitable<void> Serve(tcp::socket socket) {
        beast::tcp_stream stream(std::move(socket));
        // The buffer outlives each request because a read may already have taken in part of the
        // next one.
        for (beast::flat_buffer buffer;;) {
            http::request_parser<http::string_body> parser;
            parser.body_limit(kMaxBodyBytes);
            stream.expires_after(kLongestSilence);
            if (auto [error, size] = co_await http::async_read(stream, buffer, parser, wait); error) co_return;
            http::request<http::string_body> raw = parser.release();
            // Checked before either handler sees the request.
            if (IsFromForeignPage(raw)) co_return co_await Refuse(stream.socket(), kForbidden);
            if (ws::is_upgrade(raw)) {
                auto peer = std::make_shared<Socket>(stream.release_socket());
                auto request = ToWebRequest(raw);
                // The handler gets the socket before the handshake, so it can set the callbacks
                // and queue messages at once.
                int status = handlers.connect ? handlers.connect(request, peer) : 404;
                if (status == 101)
                    co_await peer->Run(std::move(raw));
                else
                    co_await peer->Refuse(status);
                co_return;
            }
            bool keepAlive = raw.keep_alive();
            WebResponse response = handlers.call(ToWebRequest(raw));
            // Holds up this connection only; the thread goes on serving the others. A dropped
            // response waits as well.
            if (response.delay > 0) co_await asio::steady_timer(io, Duration(response.delay)).async_wait(wait);
            if (response.drop) co_return;
            http::response<http::string_body> rawResponse{http::status(response.status), 11};
            rawResponse.set(http::field::content_type, response.type);
            rawResponse.keep_alive(keepAlive);
            rawResponse.body() = std::move(response.body);
            rawResponse.prepare_payload();
            // The write gets a time limit of its own, as the handler and the delay have used up
            // part of the earlier one.
            stream.expires_after(kLongestSilence);
            if (auto [error, size] = co_await http::async_write(stream, rawResponse, wait); error || !keepAlive)
                co_return;
        }
    }
};

WebServer::WebServer(int port) try : impl_(std::make_unique<Impl>(port)) {
} catch (const boost::system::system_error& error) {
    throw std::runtime_error(fmt::format("port {} can't be opened: {}", port, error.code().message()));
}
WebServer::~WebServer() { Stop(); }
int WebServer::Port() const { return impl_->port; }
void WebServer::Start(Handlers handlers) {
    impl_->handlers = std::move(handlers);
    asio::co_spawn(impl_->io, impl_->Accept(), asio::detached);
    // Must be set before the loop, or After would put the timers back into the map. Their delays
    // count from here: one of 2 seconds runs 2 seconds after Start.
    impl_->started = true;
    for (auto& [seconds, function] : std::exchange(impl_->timers, {}))
        After(seconds, std::move(function));
    impl_->thread = std::thread([impl = impl_.get()] { impl->io.run(); });
}
void WebServer::Stop() {
    // A handler that is running finishes first. Don't call this on the server's thread, which
    // can't join itself. A second call does nothing more.
    impl_->io.stop();
    if (impl_->thread.joinable()) impl_->thread.join();
}
void WebServer::StartStepped(Handlers handlers) {
    impl_->handlers = std::move(handlers);
    // `started` stays false, so After keeps putting timers into the map.
    impl_->stepped = true;
    impl_->acceptor.close();
}
const WebServer::Handlers& WebServer::GetHandlers() const { return impl_->handlers; }
void WebServer::Step(double seconds) {
    auto& timers = impl_->timers;
    impl_->now += seconds;
    // Each timer leaves the map before it runs, so it may add others. The clock has already moved:
    // in Step(1) from 0, a timer due at 0.5 that calls After(0.3) sets one for 1.3, which waits
    // for a later Step.
    while (!timers.empty() && timers.begin()->first <= impl_->now)
        engine::Guarded("timer of the server", timers.extract(timers.begin()).mapped());
}
void WebServer::Post(std::function<void()> function) {
    // Runs in the next Step, even one of 0 seconds.
    if (impl_->stepped) return After(0, std::move(function));
    asio::post(impl_->io, [function = std::move(function)] { engine::Guarded("posted to the server", function); });
}
void WebServer::After(double seconds, std::function<void()> function) {
    if (!impl_->started) {
        impl_->timers.emplace(impl_->now + seconds, std::move(function));
        return;
    }
    // The handler holds the timer, which would be cancelled if it were destroyed before it fired.
    auto timer = std::make_shared<asio::steady_timer>(impl_->io, Duration(seconds));
    timer->async_wait([timer, function = std::move(function)](auto stopped) {
        if (!stopped) engine::Guarded("timer of the server", function);
    });
}

}  // namespace practice
