#include "practice/server.h"

#include <chrono>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <sstream>

#include "engine/kernel/log.h"
#include "engine/kernel/resources.h"
#include "practice/features.h"
#include "practice/tokens.h"

namespace practice {
namespace {

constexpr auto kFeatures = {Common,  Accounts, Profiles, Inventory, Progress,  Social, Inbox,     MatchMaking, Assets,
                            Rewards, Shop,     Chat,     Seasons,   Supporter, Growth, Matchside, Settings,    Hosted};

std::vector<std::string_view> Steps(std::string_view path) {
    std::vector<std::string_view> steps;
    while (!path.empty()) {
        auto end = std::min(path.find('/'), path.size());
        if (end) steps.push_back(path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return steps;
}

/// How well a path fits "/api/player/{id}/": the number of steps that agree word for word, or -1.
int Fit(std::string_view pattern, std::string_view path, std::map<std::string, std::string>* places = nullptr) {
    auto wanted = Steps(pattern), steps = Steps(path);
    if (wanted.size() != steps.size()) return -1;
    int agreed = 0;
    for (std::size_t i = 0; i < steps.size(); ++i) {
        if (wanted[i].starts_with('{')) {
            if (places) (*places)[std::string(wanted[i].substr(1, wanted[i].size() - 2))] = steps[i];
        } else if (wanted[i] == steps[i])
            ++agreed;
        else
            return -1;
    }
    return agreed;
}

/// Whether a call's name, as tests and the command line write it, means this request.
bool Means(std::string_view name, const std::string& route, const WebRequest& request) {
    if (name == "*" || name == route) return true;
    auto space = name.find(' ');
    return space != name.npos && name.substr(0, space) == request.method &&
           Fit(name.substr(space + 1), request.path) >= 0;
}

}  // namespace

Server::Server(Options options)
    : store(options.data),
      options_(std::move(options)),
      faults_(options_.faults),
      udp_(options_.match_port),
      web_(options_.port) {
    for (auto feature : kFeatures)
        feature(*this);
    AdminCalls();
    WebServer::Handlers handlers{.call = [this](const WebRequest& request) { return Take(request); },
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
    web_.After(0.005, [this] { ServeMatches(); });
}

std::string Server::Address() const { return "http://127.0.0.1:" + std::to_string(web_.Port()); }

std::int64_t Server::Now() const {
    using namespace std::chrono;
    std::int64_t set = time_;
    return set ? set : duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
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

std::vector<Server::Heard> Server::Calls(const std::string& call) const {
    std::lock_guard lock(lock_);
    std::vector<Heard> calls;
    for (auto& heard : heard_)
        if (call.empty() || Means(call, heard.method + " " + heard.path, heard.request)) calls.push_back(heard);
    return calls;
}

const Server::Route* Server::Find(const WebRequest& request, std::map<std::string, std::string>& places) const {
    const Route* best = nullptr;
    int most = -1;
    for (auto& route : routes_)
        if (int fit = route.method == request.method ? Fit(route.path, request.path) : -1; fit > most) {
            best = &route;
            most = fit;
        }
    if (best) Fit(best->path, request.path, &places);
    return best;
}

std::optional<Fault> Server::FaultOf(const Route* route, const WebRequest& request) {
    std::lock_guard lock(lock_);
    for (auto& [name, fault] : faults_)
        if (Means(name, route ? route->Name() : "", request) && !request.path.starts_with("/practice/") &&
            fault.times != 0) {
            if (fault.times > 0) --fault.times;
            return fault;
        }
    return {};
}

Answer Server::Handle(const Route* route, Call& call) {
    if (!route) throw Refusal(404, "not_found", "there is no such call");
    call.player = PlayerOf(call.request.Header("authorization"));
    if (route->access == Access::Player && !call.player) throw Refusal(401, "token_not_valid", "access");
    return store.Together([&] { return route->handler(call); });
}

WebAnswer Server::Take(const WebRequest& request) {
    auto start = std::chrono::steady_clock::now();
    Call call{.server = *this, .players = players, .store = store, .request = request};
    const Route* route = Find(request, call.path);
    if (auto body = Json::TryParse(request.body)) call.body = std::move(*body);
    auto fault = FaultOf(route, request).value_or(Fault());

    WebAnswer sent{.delay = fault.late, .drop = fault.drop};
    try {
        if (fault.status) throw Refusal(fault.status, fault.code, fault.detail);
        Answer answer = fault.answer.empty() ? Handle(route, call) : Answer(fault.answer, "application/json");
        sent.status = answer.status;
        sent.body = std::move(answer.body);
        sent.type = answer.type;
    } catch (const Refusal& refusal) {
        sent.status = refusal.status;
        sent.body = refusal.Body().Text();
    } catch (const std::exception& error) {
        engine::error_log("practice server: " + request.method + " " + request.path + ": " + error.what());
        sent.status = 500;
        sent.body = Refusal(500, "server_error").Body().Text();
    }
    if (fault.garbage) sent.body = "<html>{\"id\": \xff";

    if (!request.path.starts_with("/practice/")) {
        std::lock_guard lock(lock_);
        heard_.push_back(
            {request.method, route ? route->path : request.path, request, call.body, sent.status, call.player});
        if (heard_.size() > 1000) heard_.pop_front();
    }
    double spent = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    char line[64];
    std::snprintf(line, sizeof line, "%3d %5.1f ms  %-6s ", sent.status, spent, request.method.c_str());
    std::string who = call.player ? "  player " + std::to_string(call.player) : "";
    std::string how = fault.drop ? "  (dropped)" : fault.garbage ? "  (garbage)" : "";
    Say(line + request.path + who + how);
    return sent;
}

void Server::AdminCalls() {
    Get(
        "/practice/calls/",
        [this](Call&) {
            Json list = Json::Array();
            for (auto& heard : Calls())
                list.Add({{"call", heard.method + " " + heard.request.path},
                          {"status", heard.status},
                          {"player", heard.player}});
            return list;
        },
        Access::Anyone);
    Post(
        "/practice/fail/",
        [this](Call& call) {  // {"call": "GET /api/...", "fault": "503 maintenance_mode"}; without a fault it is healed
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

std::int64_t Server::PlayerOf(std::string token) {
    if (token.starts_with("Bearer ")) token.erase(0, 7);
    return Tokens(*this).Read(token, "access");
}

bool Server::Here(std::int64_t player) const {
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
        file = {path, time, Json::Parse(text.str())};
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
