#include "practice/server.h"

#include <chrono>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <sstream>

#include "engine/kernel/log.h"
#include "engine/kernel/resources.h"
#include "practice/clans/clans.h"
#include "practice/features.h"
#include "practice/plenty.h"
#include "practice/tokens.h"

namespace practice {
namespace {

constexpr auto kFeatures = {Common,      Accounts,  Profiles, Inventory, Progress, Social,  Inbox,
                            MatchMaking, Assets,    Rewards,  Shop,      Chat,     Seasons, Supporter,
                            Growth,      Matchside, Settings, Clans,     Reports};

std::vector<std::string_view> Segments(std::string_view path) {
    std::vector<std::string_view> segments;
    while (!path.empty()) {
        auto end = std::min(path.find('/'), path.size());
        if (end) segments.push_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return segments;
}

/// Matches a path against "/api/player/{id}/": the number of literal segments, or -1 when it doesn't match.
int MatchPath(std::string_view pattern, std::string_view path,
              std::map<std::string, std::string>* parameters = nullptr) {
    auto wanted = Segments(pattern), segments = Segments(path);
    if (wanted.size() != segments.size()) return -1;
    int literals = 0;
    for (std::size_t i = 0; i < segments.size(); ++i) {
        if (wanted[i].starts_with('{')) {
            if (parameters) (*parameters)[std::string(wanted[i].substr(1, wanted[i].size() - 2))] = segments[i];
        } else if (wanted[i] == segments[i])
            ++literals;
        else
            return -1;
    }
    return literals;
}

/// Whether a route's name, as tests and the command line write it, matches this request.
bool MatchesRouteName(std::string_view name, const std::string& route, const WebRequest& request) {
    if (name == "*" || name == route) return true;
    auto space = name.find(' ');
    return space != name.npos && name.substr(0, space) == request.method &&
           MatchPath(name.substr(space + 1), request.path) >= 0;
}

constexpr std::size_t kRequestLogSize = 1000, kRequestLogBytes = 16 << 20;
constexpr double kUdpPollSeconds = 0.005;
/// Far below the parser's limit: features store bodies inside their records, and those must stay readable.
constexpr int kMaxBodyDepth = 64;

int DepthOf(const Json& json) {
    int deepest = 0;
    if (json.IsList())
        for (auto& item : json.Items())
            deepest = std::max(deepest, DepthOf(item));
    if (json.IsMap())
        for (auto& [key, member] : json.Members())
            deepest = std::max(deepest, DepthOf(member));
    return deepest + 1;
}

/// Of this thread, without the time in which others had the processor.
double SecondsOfWork() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

}  // namespace

Server::Server(Options options)
    : store(options.data),
      options_(std::move(options)),
      faults_(options_.faults),
      udp_(options_.matchPort),
      web_(options_.port) {
    for (auto feature : kFeatures)
        feature(*this);
    AddAdminRoutes();
    spaces_.admits = [this](const Member& member) { return Spend(member.player, cost::kRequest); };
    WebServer::Handlers handlers{.call = [this](const WebRequest& request) { return HandleRequest(request); },
                                 .connect =
                                     [this](const WebRequest& request, const std::shared_ptr<WebSocket>& socket) {
                                         if (request.path.starts_with("/socket.io"))
                                             return spaces_.Connect(request, socket);
                                         auto found = sockets_.find(request.path);
                                         return found == sockets_.end() ? 404 : found->second(request, socket);
                                     }};
    if (options_.stepped) {
        web_.StartStepped(std::move(handlers));
        return;
    }
    web_.Start(std::move(handlers));
    web_.Post([this] { ServeMatches(); });
}

Server::~Server() { web_.Stop(); }

void Server::ServeMatches() {
    udp_.Serve();
    voice_.Serve();
    web_.After(kUdpPollSeconds, [this] { ServeMatches(); });
}

std::string Server::Address() const { return "http://127.0.0.1:" + std::to_string(web_.Port()); }

std::int64_t Server::Now() const {
    using namespace std::chrono;
    std::int64_t set = time_;
    return timeShift_ + (set ? set : duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

void Server::ActAfter(double seconds, std::function<void()> act) {
    After(seconds, [this, act = std::move(act)] {
        try {
            store.InTransaction(act);
        } catch (const Refusal& refusal) {
            Say("a practice person gave up: " + refusal.code);
        }
    });
}

const Json& Server::PickLine(const Json& lines) {
    constexpr std::size_t kRemembered = 30;
    std::vector<const Json*> fresh;
    for (const Json& line : lines.Items())
        if (!std::ranges::count(saidLately_, line.Text())) fresh.push_back(&line);
    const Json& line = fresh.empty() ? lines[std::size_t(random() % lines.Size())] : *fresh[random() % fresh.size()];
    saidLately_.push_back(line.Text());
    if (saidLately_.size() > kRemembered) saidLately_.pop_front();
    return line;
}

void Server::Fail(const std::string& call, Fault fault) {
    std::lock_guard lock(lock_);
    faults_[call] = std::move(fault);
}

void Server::Heal(const std::string& call) {
    std::lock_guard lock(lock_);
    if (call.empty())
        faults_.clear();
    else
        faults_.erase(call);
}

std::vector<Server::LoggedRequest> Server::Calls(const std::string& call) const {
    std::lock_guard lock(lock_);
    std::vector<LoggedRequest> calls;
    for (auto& logged : requestLog_)
        if (call.empty() || MatchesRouteName(call, logged.method + " " + logged.path, logged.request))
            calls.push_back(logged);
    return calls;
}

const Server::Route* Server::FindRoute(const WebRequest& request,
                                       std::map<std::string, std::string>& parameters) const {
    // The last slash decides only between two routes that differ in nothing else.
    const auto scoreOf = [&](const Route& route) {
        const int literals = route.method == request.method ? MatchPath(route.path, request.path) : -1;
        return literals < 0 ? -1 : 2 * literals + (route.path.ends_with('/') == request.path.ends_with('/'));
    };
    const Route* best = nullptr;
    int bestScore = -1;
    for (auto& route : routes_)
        if (int score = scoreOf(route); score > bestScore) {
            best = &route;
            bestScore = score;
        }
    if (best) MatchPath(best->path, request.path, &parameters);
    return best;
}

std::optional<Fault> Server::TakeFault(const Route* route, const WebRequest& request) {
    std::lock_guard lock(lock_);
    for (auto& [name, fault] : faults_)
        if (MatchesRouteName(name, route ? route->Name() : "", request) && !request.path.starts_with("/practice/") &&
            fault.times != 0) {
            if (fault.times > 0) --fault.times;
            return fault;
        }
    return {};
}

Answer Server::RunRoute(const Route* route, Call& call) {
    if (!route) throw Refusal(404, "not_found", "there is no such call");
    const Client caller = ClientOf(call.request.Header("authorization"));
    call.player = caller.player;
    call.device = caller.device;
    if (route->access == Access::Player && !call.player) throw Refusal(401, "token_not_valid", "access");
    if (call.player) {
        double& work = unpaidWork_[call.player];
        if (!Spend(call.player, cost::kRequest + work)) throw Refusal(429, "too_many_requests");
        work = 0;
    }
    if (DepthOf(call.body) > kMaxBodyDepth) throw Refusal(400, "invalid", "the body is nested too deeply");
    return store.InTransaction([&] { return route->handler(call); });
}

WebResponse Server::HandleRequest(const WebRequest& request) {
    auto start = std::chrono::steady_clock::now();
    const double workBefore = SecondsOfWork();
    Call call{.server = *this, .players = players, .store = store, .request = request};
    const Route* route = FindRoute(request, call.path);
    if (auto body = Json::TryParse(request.body)) call.body = std::move(*body);
    auto fault = TakeFault(route, request).value_or(Fault());

    WebResponse response{.delay = fault.late, .drop = fault.drop};
    try {
        if (fault.status) throw Refusal(fault.status, fault.code, fault.detail);
        Answer answer = fault.answer.empty() ? RunRoute(route, call) : Answer(fault.answer, "application/json");
        response.status = answer.status;
        response.body = std::move(answer.body);
        response.type = answer.type;
    } catch (const Refusal& refusal) {
        response.status = refusal.status;
        response.body = refusal.Body().Text();
    } catch (const std::exception& error) {
        engine::errorLog("practice server: " + request.method + " " + request.path + ": " + error.what());
        response.status = 500;
        response.body = Refusal(500, "server_error").Body().Text();
    }
    if (fault.garbage) response.body = "<html>{\"id\": \xff";

    if (!request.path.starts_with("/practice/")) {
        std::lock_guard lock(lock_);
        requestLog_.push_back(
            {request.method, route ? route->path : request.path, request, call.body, response.status, call.player});
        const auto isTooLarge = [this] {
            std::size_t bytes = 0;
            for (auto& logged : requestLog_)
                bytes += logged.request.body.size();
            return requestLog_.size() > kRequestLogSize || bytes > kRequestLogBytes;
        };
        while (requestLog_.size() > 1 && isTooLarge())
            requestLog_.pop_front();
    }
    // A stepped server must not depend on how fast the machine is.
    if (call.player && !options_.stepped)
        unpaidWork_[call.player] += (SecondsOfWork() - workBefore) * cost::kSecondOfWork;
    double spent = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    std::string player = call.player ? "  player " + std::to_string(call.player) : "";
    std::string faultNote = fault.drop ? "  (dropped)" : fault.garbage ? "  (garbage)" : "";
    Say(fmt::format("{:3} {:5.1f} ms  {:<6} {}{}{}", response.status, spent, request.method, request.path, player,
                    faultNote));
    return response;
}

void Server::AddAdminRoutes() {
    Get(
        "/practice/calls/",
        [this](Call&) {
            Json list = Json::Array();
            for (auto& logged : Calls())
                list.Add({{"call", logged.method + " " + logged.request.path},
                          {"status", logged.status},
                          {"player", logged.player}});
            return list;
        },
        Access::Anyone);
    Post(
        "/practice/clock/",
        [this](Call& call) {  // {"hours": 24} moves the calendar on by a day
            const std::chrono::duration<double, std::ratio<3600>> hours(call.body.Get("hours", 0.0));
            if (std::chrono::abs(hours) > std::chrono::years(100)) throw Refusal(400, "invalid", "too far");
            MoveTime(std::chrono::round<std::chrono::milliseconds>(hours).count());
            return Json{{"now", Now() / 1000}};
        },
        Access::Anyone);
    Post(
        "/practice/fail/",
        [this](Call& call) {  // {"call": "GET /api/...", "fault": "503 maintenance_mode"}; no fault removes it
            auto fault = call.body.Get("fault", "");
            if (fault.empty())
                Heal(call.body.Get("call", ""));
            else
                Fail(call.Text("call"), Fault::Parse(fault));
            return Json::Object();
        },
        Access::Anyone);
}

SocketIoServer::Space& Server::Space(const std::string& name) {
    auto& space = spaces_.spaces[name];
    if (!space.refuse)
        space.refuse = [this](Member& member) -> std::optional<Json> {
            std::string token = member.request.Query("token");
            for (auto key : {"token", "authorization"})
                if (token.empty()) token = member.auth.Get(key, "");
            member.player = PlayerOf(token);
            return member.player ? std::nullopt : std::optional(Json{{"message", "NOT AUTHORIZED"}});
        };
    return space;
}

void Server::Push(std::int64_t player, const std::string& event, const Json& data, const std::string& space) {
    for (auto& member : std::vector(spaces_.spaces[space].members))
        if (member->player == player) member->Emit(event, {data});
}

Client Server::ClientOf(std::string token) {
    if (token.starts_with("Bearer ")) token.erase(0, 7);
    return Tokens(*this).Read(token, "access");
}

bool Server::Spend(std::int64_t player, double cost) {
    constexpr double kMillis = 1000;
    return budgets_.Take(player, double(Now()) / kMillis, cost);
}

bool Server::IsOnline(std::int64_t player) const {
    auto found = spaces_.spaces.find("/social");
    if (found == spaces_.spaces.end()) return false;
    return std::ranges::any_of(found->second.members, [&](auto& member) { return member->player == player; });
}

const Json& Server::Data(const std::string& name) const {
    if (auto replaced = replaced_.find(name); replaced != replaced_.end()) return replaced->second;
    auto path = options_.config / name;
    if (options_.config.empty() || !std::filesystem::exists(path)) path = engine::Resources::Find("practice/" + name);
    auto time = std::filesystem::last_write_time(path);
    auto& file = files_[name];
    if (file.path != path || file.time != time) {
        std::ostringstream text;
        text << std::ifstream(path).rdbuf();
        Json data = Json::Parse(text.str());
        file = {path, time, options_.plenty ? WithPlenty(name, std::move(data)) : std::move(data)};
    }
    return file.data;
}

void Server::Say(const std::string& line) const {
    if (!options_.log) return;
    std::time_t now = std::time(nullptr);
    char clock[16];
    std::strftime(clock, sizeof clock, "%H:%M:%S", std::localtime(&now));
    std::printf("%s  %s\n", clock, line.c_str());
    std::fflush(stdout);
}

}  // namespace practice
