#pragma once
#include <atomic>
#include <deque>
#include <future>
#include <mutex>
#include <random>

#include "engine/kernel/sender_budget.h"
#include "practice/call.h"
#include "practice/fault.h"
#include "practice/finished_match.h"
#include "practice/players.h"
#include "practice/socket_io_server.h"
#include "practice/store.h"
#include "practice/tokens.h"
#include "practice/udp_server.h"

namespace practice {

using Member = SocketIoServer::Member;
enum class Access { Player, Anyone };  // who may call a route

/// What is taken from an account's budget, by the work that it makes for others.
namespace cost {
inline constexpr double kRequest = 1, kToTable = 3;
inline constexpr double kSecondOfWork = 100;
inline constexpr double kJoin = 20;  // all hear of it, and somebody sends the whole table
}  // namespace cost

struct ServerOptions {
    int port = 0, matchPort = 0;   // 0: any free one
    std::filesystem::path data;    // the folder of the database; empty: in memory
    std::filesystem::path config;  // files that override those of resources/practice
    bool plenty = false;           // more of everything; see practice/plenty.h
    bool log = false;              // writes each request to the console
    std::map<std::string, Fault> faults = {};
    bool stepped = false;  // for tests: no thread and no sockets; see WebServer::StartStepped
};

/// Plays the game's servers on this machine: HTTP and Socket.IO on one port, matches and voice on two more, all on
/// 127.0.0.1. Runs on its own thread from its construction to its destruction.
class Server {
public:
    using Options = ServerOptions;
    explicit Server(Options options = {});
    ~Server();

    // For programs and tests, from any thread
    std::string Address() const;  // "http://127.0.0.1:8000"
    int MatchPort() const { return udp_.Port(); }
    int VoicePort() const { return voice_.Port(); }
    /// Injects a fault into a route, such as "GET /api/player/{id}/"; "*" means every route.
    void Fail(const std::string& call, Fault fault);
    void Heal(const std::string& call = "");  // removes one fault, or all
    struct LoggedRequest {
        std::string method, path;
        WebRequest request;
        Json body;
        int status = 0;
        std::int64_t player = 0;
    };
    /// The last thousand requests, oldest first; with a route, only those to it.
    std::vector<LoggedRequest> Calls(const std::string& call = "") const;
    /// Runs a function on the server's thread and returns its result: for tests that inspect or change the state.
    template <class F> auto Do(F run) {
        if (options_.stepped) return run();
        auto task = std::make_shared<std::packaged_task<decltype(run())()>>(std::move(run));
        auto result = task->get_future();
        web_.Post([task] { (*task)(); });
        return result.get();
    }
    /// The server's time, in milliseconds since 1970. It is the real one until it is set.
    std::int64_t Now() const;
    void SetTime(std::int64_t millis) { time_ = millis; }
    /// Moves the server's calendar, on top of its real or set time.
    void MoveTime(std::int64_t millis) { timeShift_ += millis; }

    // For features, on the server's thread
    using Handler = std::function<Answer(Call&)>;
    void On(const std::string& method, const std::string& path, Handler handler, Access access = Access::Player) {
        routes_.push_back({method, path, std::move(handler), access});
    }
    void Get(const std::string& path, Handler handler, Access access = Access::Player) {
        On("GET", path, std::move(handler), access);
    }
    void Post(const std::string& path, Handler handler, Access access = Access::Player) {
        On("POST", path, std::move(handler), access);
    }
    /// A plain WebSocket route; the handler returns the HTTP status, 101 to accept the socket.
    using Connect = std::function<int(const WebRequest&, const std::shared_ptr<WebSocket>&)>;
    void Socket(const std::string& path, Connect connect) { sockets_[path] = std::move(connect); }
    /// A Socket.IO namespace for signed-in players. The token is taken from the query ("token") or from the connect
    /// packet ("token" or "authorization").
    SocketIoServer::Space& Space(const std::string& name);
    /// Sends an event to all of a player's connections in a namespace.
    void Push(std::int64_t player, const std::string& event, const Json& data, const std::string& space = "/social");
    Client ClientOf(std::string token);  // whose access token it is, with or without "Bearer "
    std::int64_t PlayerOf(const std::string& token) { return ClientOf(token).player; }  // 0: nobody's
    bool IsOnline(std::int64_t player) const;  // connected to the social socket
    /// Whether the account may make that much more work for others now. It has one budget for all its requests and
    /// sockets. Requests and Socket.IO events are counted already.
    bool Spend(std::int64_t player, double cost);
    UdpServer& Matches() { return udp_; }
    UdpServer& Voices() { return voice_; }
    void After(double seconds, std::function<void()> run) { web_.After(seconds, std::move(run)); }
    /// What a practice person does after a while. By then it may no longer be possible, which is no fault.
    void ActAfter(double seconds, std::function<void()> act);
    /// Holds what a feature needs for as long as the server runs.
    void Keep(std::shared_ptr<void> state) { kept_.push_back(std::move(state)); }
    /// Called for each person of a finished match, within the transaction that pays it out.
    std::vector<std::function<void(const FinishedMatch&)>> matchListeners;

    /// One of the lines that practice people may say, and none that was said lately: they don't repeat each other.
    const Json& PickLine(const Json& lines);

    std::mt19937_64 random{std::random_device()()};  // for all randomness in the game's world; tests seed it
    Store store;
    Players players{*this};
    /// A file of resources/practice or of the config folder. Read again when it changes, so it can be edited while the
    /// server runs.
    const Json& Data(const std::string& name) const;
    void ReplaceData(const std::string& name, Json data) { replaced_[name] = std::move(data); }  // for tests
    void Say(const std::string& line) const;  // to the console, when logging is on

protected:
    WebServer& Web() { return web_; }

private:
    struct Route {
        std::string method, path;
        Handler handler;
        Access access;
        std::string Name() const { return method + " " + path; }
    };
    WebResponse HandleRequest(const WebRequest& request);
    const Route* FindRoute(const WebRequest& request, std::map<std::string, std::string>& parameters) const;
    Answer RunRoute(const Route* route, Call& call);
    std::optional<Fault> TakeFault(const Route* route, const WebRequest& request);
    void AddAdminRoutes();
    void ServeMatches();

    Options options_;
    std::vector<Route> routes_;
    std::map<std::string, Connect> sockets_;
    mutable std::mutex lock_;  // for the two below
    std::map<std::string, Fault> faults_;
    std::deque<LoggedRequest> requestLog_;
    std::atomic<std::int64_t> time_ = 0;
    std::atomic<std::int64_t> timeShift_ = 0;
    struct File {
        std::filesystem::path path;
        std::filesystem::file_time_type time;
        Json data;
    };
    mutable std::map<std::string, File> files_;
    std::map<std::string, Json> replaced_;
    std::deque<std::string> saidLately_;
    engine::SenderBudgets budgets_{{.most = 300, .perSecond = 30}};  // by account
    std::map<std::int64_t, double> unpaidWork_;                      // which an account's next request pays for
    UdpServer udp_, voice_;
    WebServer web_;
    SocketIoServer spaces_{web_};
    std::vector<std::shared_ptr<void>> kept_;  // declared last, so destroyed first
};

}  // namespace practice
