/*
 * Runs WebSocket connections as coroutines on one shared network thread, each represented by a
 * Link on the main thread. Link posts its calls to that thread in order; ConnectionOver connects,
 * reads, writes and pings there, and posts its events back. Once started, a connection's state is
 * used on that thread only, so it has no lock. Its coroutines own it jointly with the Link, which
 * can therefore let go while the closing handshake continues.
 */
#include "engine/link/web_socket.h"

#include <boost/asio/as_tuple.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <thread>

#include "engine/kernel/url.h"
#include "engine/link/look_up.h"
#include "engine/link/main_thread_poster.h"
#include "engine/link/simulated_network.h"

namespace engine {
namespace {

namespace asio = boost::asio;
namespace ws = boost::beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;
using namespace std::chrono_literals;
// Makes each awaited operation return its error code in a tuple instead of throwing it.
constexpr auto wait = asio::as_tuple(asio::use_awaitable);

/// The thread that all connections share.
struct Network {
    asio::io_context io{1};
    // Without it run() would return whenever no connection has work, and later ones would never
    // start.
    asio::executor_work_guard<asio::io_context::executor_type> keep{io.get_executor()};
    // Declared last, since it uses io from the moment it starts.
    std::thread thread{[this] { io.run(); }};
    ~Network() {
        // Ends run() without waiting for open connections; io must outlive the thread, hence the
        // join.
        io.stop();
        thread.join();
    }
    static Network& Get() {
        static Network network;
        return network;
    }
};

std::optional<Url> ParseWebSocketUrl(std::string_view text) {
    auto url = Url::Parse(text);
    // http and https are accepted too, because a Socket.IO address is given in that form.
    return url && (url->IsSecure() || url->scheme == "ws" || url->scheme == "http") ? url : std::nullopt;
}

class Link;

/// A connection lives on the network thread until its closing handshake is done, even when its link is gone.
struct Connection {
    virtual ~Connection() = default;
    virtual void Send(std::string message, bool binary) = 0;
    virtual void Close(int code, std::string reason) = 0;
};

class Link final : public WsLink, public Object {
public:
    ~Link() override {
        // Events already posted are dropped, and no `closed` follows.
        Retire();
        Detach();
    }
    void Open(const std::string& url, Options options) override;
    void Send(std::string message, bool binary) override {
        Post([message = std::move(message), binary](Connection& c) { c.Send(message, binary); });
    }
    void Close(int code, const std::string& reason) override {
        Post([code, reason](Connection& c) { c.Close(code, reason); });
    }
    bool IsOpen() const override { return open_; }

    void OnOpened() {
        open_ = true;
        opened.Raise();
    }
    void OnClosed(End end) {
        open_ = false;
        // From here on Send and Close do nothing until the next Open.
        connection_ = nullptr;
        closed.Raise(std::move(end));
    }

private:
    void Detach() {
        // 1000 is the code of a normal closure. Without a connection nothing is posted.
        Close(1000, "");
        connection_ = nullptr;
        open_ = false;
    }
    template <class F> void Post(F call) {
        // The copied pointer keeps the connection alive until the call has run, even if the link
        // is gone by then.
        if (connection_)
            asio::post(Network::Get().io, [connection = connection_, call = std::move(call)] { call(*connection); });
    }
    std::shared_ptr<Connection> connection_;
    bool open_ = false;
};

/// Stream is a TCP socket, bare or under TLS.
template <class Stream>
class ConnectionOver final : public Connection, public std::enable_shared_from_this<ConnectionOver<Stream>> {
public:
    static constexpr bool secure = !std::is_same_v<Stream, tcp::socket>;

    template <class... A>
    ConnectionOver(MainThreadPoster<Link> poster, Url address, WsLink::Options options, A&&... stream)
        : poster_(poster),
          address_(std::move(address)),
          options_(std::move(options)),
          ws_(std::forward<A>(stream)...) {}

    void Start() {
        Spawn([](auto& self) { return self.Run(); });
    }
    void Send(std::string message, bool binary) override {
        if (closing_ || ended_) return;
        // Also filled before the connection is open; Run flushes it then.
        queue_.emplace_back(std::move(message), binary);
        Flush();
    }
    void Close(int code, std::string reason) override {
        if (closing_ || ended_) return;
        closing_ = true;
        close_ = {ws::close_code(code), reason};
        // An open connection first writes its queue, then the close frame. Before that there is
        // nobody to say goodbye to, and closing the socket makes the pending step of the handshake
        // fail.
        if (open_)
            Flush();
        else
            CloseSocket();
    }

private:
    template <class F> void Spawn(F run) {
        asio::co_spawn(
            ws_.get_executor(), [self = this->shared_from_this(), run] { return run(*self); }, asio::detached);
    }
    void CloseSocket() {
        error_code ignored;
        boost::beast::get_lowest_layer(ws_).close(ignored);
    }
    void Flush() {
        // If a Write is already running, it finds the new message or the close by itself.
        if (open_ && !std::exchange(writing_, true)) Spawn([](auto& self) { return self.Write(); });
    }

    asio::awaitable<void> Write() {  // one at a time, so messages never mix
        while (!queue_.empty() && !ended_) {
            // Moved out before the wait, because Send may change the queue meanwhile and the
            // buffer must stay valid until the write is done.
            auto [message, binary] = std::move(queue_.front());
            queue_.pop_front();
            ws_.binary(binary);
            auto [error, size] = co_await ws_.async_write(asio::buffer(message), wait);
            // writing_ stays true, so no further Write starts on the broken stream.
            if (error) co_return;  // the reader reports it
        }
        writing_ = false;
        // No second Write can begin during this, since closing_ makes Send and Close return early.
        if (closing_ && !ended_) co_await ws_.async_close(close_, wait);
    }

    asio::awaitable<void> Run() {
        error_code error = co_await Connect();
        if (!error) {
            open_ = true;
            poster_.Post([](Link& link) { link.OnOpened(); });
            if (!queue_.empty()) Flush();
            Spawn([](auto& self) { return self.Ping(); });
            error = co_await Read();
        }
        ended_ = true;
        // Wakes Ping, which would otherwise keep the connection alive until its next turn.
        nextPing_.cancel();
        WsLink::End end{.status = refusedWithStatus_, .reason = error.message()};
        // A declined upgrade says more with its status, such as "the server answered 403", than
        // with the general error text.
        if (end.status) end.reason = fmt::format("the server answered {}", end.status);
        // After a closing handshake the peer's own code and reason replace the error.
        if (error == ws::error::closed) end = {.code = ws_.reason().code, .reason = ws_.reason().reason.c_str()};
        CloseSocket();
        poster_.Post([end = std::move(end)](Link& link) { link.OnClosed(end); });
    }

    asio::awaitable<void> Ping() {
        while (!ended_) {
            nextPing_.expires_after(std::chrono::milliseconds(int(options_.pingInterval * 1000)));
            if (auto [stopped] = co_await nextPing_.async_wait(wait); stopped || ended_) co_return;
            // Beast allows a ping while a read and a write are under way, so this needn't go
            // through the queue.
            if (auto [error] = co_await ws_.async_ping({}, wait); error) co_return;
        }
    }

    asio::awaitable<error_code> Read() {
        for (boost::beast::flat_buffer buffer;; buffer.clear()) {
            auto [error, size] = co_await ws_.async_read(buffer, wait);
            if (error) co_return error;
            std::string message(static_cast<const char*>(buffer.data().data()), buffer.size());
            // Answers on this thread, without waiting for the main thread. The message itself is
            // still passed on below.
            if (options_.reflex && !ws_.got_binary())
                if (auto reply = options_.reflex(message); !reply.empty()) Send(std::move(reply), false);
            poster_.Post([message = std::move(message), binary = ws_.got_binary()](Link& link) {
                link.received.Raise(message, binary);
            });
        }
    }

    /// One timeout for the look-up, the connection, TLS and the upgrade.
    asio::awaitable<error_code> Connect() {
        asio::steady_timer timeout(ws_.get_executor(), std::chrono::milliseconds(int(options_.connectTimeout * 1000)));
        timeout.async_wait([self = this->shared_from_this()](error_code stopped) {
            // Cancelling the timer also runs this handler, but with an error.
            if (!stopped) {
                self->timedOut_ = true;
                self->CloseSocket();
            }
        });
        error_code error = co_await Handshake();
        timeout.cancel();
        // Closing the socket shows up as some other error, so the flags decide which cause is
        // reported. A Close wins even when the handshake has just succeeded.
        if (timedOut_) co_return asio::error::timed_out;
        co_return closing_ ? asio::error::operation_aborted : error;
    }

    asio::awaitable<error_code> Handshake() {
        auto found = LookUp(address_.host);
        // Blocking on the future would stop every other connection on this thread, so it is looked
        // at every 2 ms.
        for (asio::steady_timer pause(ws_.get_executor()); found.wait_for(0s) != std::future_status::ready;) {
            pause.expires_after(2ms);
            co_await pause.async_wait(wait);
            // During the look-up there is no socket operation that closing could interrupt, so the
            // flags are checked here.
            if (timedOut_ || closing_) co_return asio::error::operation_aborted;
        }
        std::vector<tcp::endpoint> endpoints;
        auto port = std::uint16_t(address_.PortOrDefault());
        for (auto& address : found.get())
            endpoints.emplace_back(asio::ip::make_address(address), port);
        if (endpoints.empty()) co_return asio::error::host_not_found;
        auto& socket = boost::beast::get_lowest_layer(ws_);
        if (auto [error, end] = co_await asio::async_connect(socket, endpoints, wait); error) co_return error;
        // Small messages go out at once instead of being held back to be joined with later ones.
        socket.set_option(tcp::no_delay(true));
        if constexpr (secure) {
            auto& tls = ws_.next_layer();
            if (options_.verify) {
                tls.set_verify_mode(asio::ssl::verify_peer);
                tls.set_verify_callback(asio::ssl::host_name_verification(address_.host));
            }
            // Names the host in the TLS greeting, so that a server with several hosts can choose
            // its certificate. It must precede the handshake.
            SSL_set_tlsext_host_name(tls.native_handle(), address_.host.c_str());
            if (auto [error] = co_await tls.async_handshake(asio::ssl::stream_base::client, wait); error)
                co_return error;
        }
        ws_.set_option(ws::stream_base::decorator([this](ws::request_type& request) {
            for (auto& [name, value] : options_.headers)
                request.set(name, value);
        }));
        // An idle connection is pinged, and closed when it stays silent.
        auto silence = std::chrono::milliseconds(int(options_.silenceTimeout * 1000));
        ws_.set_option(
            ws::stream_base::timeout{.handshake_timeout = 5s, .idle_timeout = silence, .keep_alive_pings = true});
        // A larger message makes the read fail, which ends the connection.
        ws_.read_message_max(options_.mostBytes);
        ws::response_type response;
        auto [error] = co_await ws_.async_handshake(
            response, fmt::format("{}:{}", address_.host, address_.PortOrDefault()), address_.Target(), wait);
        // Stays 0 for other failures, and Run then reports the error's own text.
        if (error == ws::error::upgrade_declined) refusedWithStatus_ = int(response.result_int());
        co_return error;
    }

    MainThreadPoster<Link> poster_;
    Url address_;
    WsLink::Options options_;
    ws::stream<Stream> ws_;
    // Declared after ws_, whose executor it takes.
    asio::steady_timer nextPing_{ws_.get_executor()};
    std::deque<std::pair<std::string, bool>> queue_;
    ws::close_reason close_;
    int refusedWithStatus_ = 0;
    // open_ follows the upgrade, closing_ a call of Close, and ended_ the end of reading or a
    // failed connect. Once closing_ or ended_ is set, it stays set.
    bool open_ = false, writing_ = false, closing_ = false, ended_ = false, timedOut_ = false;
};

void Link::Open(const std::string& url, Options options) {
    Detach();
    Retire();  // drops the events that the old connection has posted
    Revive();
    MainThreadPoster<Link> poster(*this);
    auto address = ParseWebSocketUrl(url);
    // Posted rather than raised here, so `closed` never runs inside Open.
    if (!address) return poster.Post([](Link& link) { link.OnClosed({.reason = "not a WebSocket address"}); });
    auto start = [&](auto connection) {
        // Set before Start is posted, so calls made right after Open are queued behind it.
        connection_ = connection;
        asio::post(Network::Get().io, [connection] { connection->Start(); });
    };
    auto& io = Network::Get().io;
    if (!address->IsSecure())
        return start(std::make_shared<ConnectionOver<tcp::socket>>(poster, *address, std::move(options), io));
    // Reading the trusted certificates takes a while. Which ones they are is OpenSSL's variable, as for requests.
    static std::map<std::string, asio::ssl::context> contexts;
    const char* certificates = std::getenv("SSL_CERT_FILE");
    const auto [tls, isNew] = contexts.try_emplace(certificates ? certificates : "", asio::ssl::context::tls_client);
    // Only a new entry reads the certificates; later connections reuse it.
    if (isNew) tls->second.set_default_verify_paths();
    start(std::make_shared<ConnectionOver<asio::ssl::stream<tcp::socket>>>(poster, *address, std::move(options), io,
                                                                           tls->second));
}

}  // namespace

std::unique_ptr<WsLink> WsLink::Make() {
    if (auto* simulated = SimulatedNetwork::Current()) return simulated->MakeWebSocket();
    return std::make_unique<Link>();
}

}  // namespace engine
