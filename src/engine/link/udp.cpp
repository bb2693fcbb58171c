#include "engine/link/udp.h"

#include <enet/enet.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

#include "engine/link/home.h"
#include "engine/link/look_up.h"
#include "engine/link/simulated_network.h"

namespace engine {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

class Enet;

/// One connection with its thread.
class Line {
public:
    struct Order {
        enum { Message, Close, End } kind;
        std::string text = {};
        bool reliable = true;
    };

    Line(Home<Enet> home, std::string host, int port, UdpPort::Options options)
        : home_(home), hostName_(std::move(host)), port_(port), options_(std::move(options)), thread_([this] {
              Run();
          }) {}
    ~Line() {
        Put({Order::End});
        thread_.join();
        ::close(wake_);
    }

    void Put(Order order) {
        {
            std::lock_guard lock(lock_);
            orders_.push_back(std::move(order));
        }
        [[maybe_unused]] auto written = eventfd_write(wake_, 1);
    }
    double RoundTrip() const { return roundTrip_; }

private:
    enum class Stage { Connecting, Greeting, Asking, Open, Closing, Over };

    void Run();
    bool Connect();
    void Serve(const ENetEvent& event);
    void Obey(const Order& order);
    void Transmit(const std::string& text, bool reliable);
    void Finish(const std::string& cause);
    // ENet begins with half a second, and a first message that gets lost would take many times that.
    void ExpectQuickAnswers() {
        peer_->roundTripTime = 100;
        peer_->roundTripTimeVariance = 25;
    }
    static Clock::time_point In(double seconds) {
        return Clock::now() + std::chrono::milliseconds(int(seconds * 1000));
    }

    Home<Enet> home_;
    std::string hostName_;
    int port_;
    UdpPort::Options options_;
    ENetHost* host_ = nullptr;
    ENetPeer* peer_ = nullptr;
    Stage stage_ = Stage::Connecting;
    Clock::time_point limit_;
    bool asked_ = false, ending_ = false;
    std::vector<Order> held_;  // until the link is open
    std::atomic<double> roundTrip_ = 0;
    int wake_ = eventfd(0, EFD_NONBLOCK);
    std::mutex lock_;
    std::vector<Order> orders_;
    std::thread thread_;
};

class Enet final : public UdpPort, public Object {
public:
    ~Enet() override { Retire(); }
    void Open(const std::string& host, int port, Options options) override {
        Retire();  // what the old line still has to tell is not heard
        Revive();
        open_ = false;
        line_ = std::make_unique<Line>(Home<Enet>(*this), host, port, std::move(options));
    }
    void Send(std::string message, bool reliable) override {
        if (line_) line_->Put({Line::Order::Message, std::move(message), reliable});
    }
    void Close() override {
        if (line_) line_->Put({Line::Order::Close});
    }
    bool IsOpen() const override { return open_; }
    double RoundTrip() const override { return line_ ? line_->RoundTrip() : 0; }

    void Opened() {
        open_ = true;
        opened.Raise();
    }
    void Ended(bool asked, const std::string& cause) {
        open_ = false;
        closed.Raise(asked, cause);
    }

private:
    std::unique_ptr<Line> line_;
    bool open_ = false;
};

void Line::Run() {
    limit_ = In(options_.connect_timeout);
    if (!Connect()) Finish("the name can't be resolved");
    for (;;) {
        std::vector<Order> orders;
        {
            std::lock_guard lock(lock_);
            orders.swap(orders_);
        }
        for (auto& order : orders)
            Obey(order);
        for (ENetEvent event; host_ && enet_host_service(host_, &event, 0) > 0;)
            Serve(event);
        if (peer_) roundTrip_ = peer_->roundTripTime / 1000.0;
        if (stage_ != Stage::Open && stage_ != Stage::Over && Clock::now() >= limit_) Finish("timed out");
        if (ending_ && stage_ == Stage::Over) break;
        // ENet sends again by the clock, so it needs a look every few milliseconds.
        pollfd ready[] = {{wake_, POLLIN, 0}, {host_ ? int(host_->socket) : -1, POLLIN, 0}};
        poll(ready, 2, stage_ == Stage::Over ? 1000 : 10);
        eventfd_t count;
        if (ready[0].revents) eventfd_read(wake_, &count);
    }
    if (host_) enet_host_destroy(host_);
}

bool Line::Connect() {
    auto found = LookUp(hostName_);
    while (found.wait_for(10ms) != std::future_status::ready) {
        std::lock_guard lock(lock_);
        if (Clock::now() >= limit_ ||
            std::ranges::any_of(orders_, [](auto& order) { return order.kind != Order::Message; }))
            return false;
    }
    ENetAddress address{.port = enet_uint16(port_)};
    if (std::ranges::none_of(found.get(),
                             [&](auto& text) { return enet_address_set_host_ip(&address, text.c_str()) == 0; }))
        return false;
    host_ = enet_host_create(nullptr, 1, 2, 0, 0);
    peer_ = host_ ? enet_host_connect(host_, &address, 2, 0) : nullptr;
    if (!peer_) return false;
    auto silence = enet_uint32(options_.silence_timeout * 1000);
    enet_peer_timeout(peer_, 0, silence, silence);
    enet_peer_ping_interval(peer_, enet_uint32(options_.ping_interval * 1000));
    ExpectQuickAnswers();
    return true;
}

void Line::Serve(const ENetEvent& event) {
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
        stage_ = Stage::Greeting;
        ExpectQuickAnswers();
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
        peer_ = nullptr;
        if (!event.data)
            Finish("lost");  // a side that means it gives a reason
        else
            Finish(stage_ == Stage::Asking ? "refused" : "the server closed it");
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
        std::string message(reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength);
        enet_packet_destroy(event.packet);
        if (stage_ == Stage::Greeting && !options_.hello.empty()) {
            stage_ = Stage::Asking;
            Transmit(options_.hello, true);
        } else if (stage_ == Stage::Greeting || stage_ == Stage::Asking) {
            stage_ = Stage::Open;
            for (auto& order : std::exchange(held_, {}))
                Transmit(order.text, order.reliable);
            home_.Tell([](Enet& port) { port.Opened(); });
        }
        if (!message.empty()) home_.Tell([message = std::move(message)](Enet& port) { port.received.Raise(message); });
    }
}

void Line::Obey(const Order& order) {
    if (order.kind == Order::Message) {
        if (stage_ == Stage::Open)
            Transmit(order.text, order.reliable);
        else if (stage_ < Stage::Open)
            held_.push_back(order);
        return;
    }
    if (order.kind == Order::End) ending_ = true;
    if (stage_ == Stage::Over) return;
    asked_ = true;
    if (stage_ < Stage::Open) return Finish("closed");
    if (stage_ == Stage::Open) enet_peer_disconnect_later(peer_, 1);
    stage_ = Stage::Closing;
    limit_ = In(ending_ ? 0.1 : 1);
}

void Line::Transmit(const std::string& text, bool reliable) {
    // Channels of their own: a lost reliable message must not hold up the others.
    auto kind = reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
    auto* packet = enet_packet_create(text.data(), text.size(), kind);
    if (enet_peer_send(peer_, reliable ? 0 : 1, packet) < 0) enet_packet_destroy(packet);
}

void Line::Finish(const std::string& cause) {
    if (stage_ == Stage::Over) return;
    stage_ = Stage::Over;
    if (peer_) enet_peer_disconnect_now(peer_, 1);
    peer_ = nullptr;
    home_.Tell([asked = asked_, cause = asked_ ? "closed" : cause](Enet& port) { port.Ended(asked, cause); });
}

}  // namespace

std::unique_ptr<UdpPort> UdpPort::Make() {
    if (auto* simulated = SimulatedNetwork::Current()) return simulated->MakeUdpPort();
    return std::make_unique<Enet>();
}

}  // namespace engine
