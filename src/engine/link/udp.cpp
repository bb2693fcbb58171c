/*
 * Runs each ENet connection on its own thread and reports to a port on the main thread. The port
 * queues commands and wakes the thread through an eventfd; Run executes them, lets ENet work,
 * checks the deadline and sleeps in poll. A connection passes through the stages in order, though
 * it may skip some, and Finish alone sets the last, so its end is posted once. ENet's objects are
 * used by that thread only; the command list is shared under a lock, and the round trip is atomic.
 */
#include "engine/link/udp.h"

#include <enet/enet.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

#include "engine/link/look_up.h"
#include "engine/link/main_thread_poster.h"
#include "engine/link/simulated_network.h"

namespace engine {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

class Enet;

/// One connection with its thread.
class UdpConnection {
public:
    struct Command {
        // Close ends the connection but leaves the thread waiting; End also lets the thread
        // finish.
        enum { Message, Close, End } kind;
        std::string text = {};
        bool reliable = true;
    };

    UdpConnection(MainThreadPoster<Enet> poster, std::string host, int port, UdpPort::Options options)
        : poster_(poster), hostName_(std::move(host)), port_(port), options_(std::move(options)), thread_([this] {
              Run();
          }) {}
    ~UdpConnection() {
        // The thread polls wake_, so the descriptor may be closed only after the join. An open
        // link gets 0.1 seconds for its goodbye, during which the destructor blocks.
        Enqueue({Command::End});
        thread_.join();
        ::close(wake_);
    }

    void Enqueue(Command command) {
        {
            std::lock_guard lock(lock_);
            commands_.push_back(std::move(command));
        }
        // The counter keeps the wake-up: a command queued after Run took the list, but before it
        // polls, ends that poll at once.
        [[maybe_unused]] auto written = eventfd_write(wake_, 1);
    }
    double RoundTrip() const { return roundTrip_; }

private:
    // The order counts: Execute treats every stage below Open as not yet usable.
    enum class Stage { Connecting, AwaitingGreeting, AwaitingReply, Open, Closing, Closed };

    void Run();
    int PollMilliseconds() const;
    void Connect();
    void HandleEvent(const ENetEvent& event);
    void Execute(const Command& command);
    void Transmit(const std::string& text, bool reliable);
    void Finish(UdpPort::End end);
    // ENet's first estimate is half a second, so a lost first message would be retransmitted only after seconds.
    void LowerInitialRoundTrip() {
        // ENet retransmits after the round trip plus four times the variance, here 100 + 4 * 25 =
        // 200 ms.
        peer_->roundTripTime = 100;
        peer_->roundTripTimeVariance = 25;
    }
    static Clock::time_point Deadline(double seconds) {
        return Clock::now() + std::chrono::milliseconds(int(seconds * 1000));
    }

    MainThreadPoster<Enet> poster_;
    std::string hostName_;
    int port_;
    UdpPort::Options options_;
    ENetHost* host_ = nullptr;
    ENetPeer* peer_ = nullptr;
    Stage stage_ = Stage::Connecting;
    // For opening and for closing; Run ignores it while the link is open.
    Clock::time_point deadline_;
    // closedLocally_ makes Finish report Closed, whatever ended the link in the end.
    bool closedLocally_ = false, ending_ = false;
    std::vector<Command> buffered_;  // until the link is open
    std::atomic<double> roundTrip_ = 0;
    int wake_ = eventfd(0, EFD_NONBLOCK);
    std::mutex lock_;
    std::vector<Command> commands_;
    // Declared last, because it starts in the constructor and uses the members above.
    std::thread thread_;
};

class Enet final : public UdpPort, public Object {
public:
    // Precedes the destruction of connection_, whose thread may still post its end while it is
    // being joined.
    ~Enet() override { Retire(); }
    void Open(const std::string& host, int port, Options options) override {
        Retire();  // drops the events that the old connection has posted
        // The new poster takes its mark from this new life. The old connection is destroyed by the
        // assignment below, and what it posts until then carries the old mark.
        Revive();
        open_ = false;
        connection_ = std::make_unique<UdpConnection>(MainThreadPoster<Enet>(*this), host, port, std::move(options));
    }
    void Send(std::string message, bool reliable) override {
        if (connection_) connection_->Enqueue({UdpConnection::Command::Message, std::move(message), reliable});
    }
    void Close() override {
        if (connection_) connection_->Enqueue({UdpConnection::Command::Close});
    }
    bool IsOpen() const override { return open_; }
    double RoundTrip() const override { return connection_ ? connection_->RoundTrip() : 0; }

    void OnOpened() {
        open_ = true;
        opened.Raise();
    }
    void OnClosed(End end) {
        open_ = false;
        closed.Raise(end);
    }

private:
    std::unique_ptr<UdpConnection> connection_;
    bool open_ = false;
};

/// ENet retransmits by the clock, so it needs a look at every tick until all is acknowledged. After that only the next
/// ping is due. What arrives or is sent meanwhile doesn't wait for the tick.
int UdpConnection::PollMilliseconds() const {
    constexpr int kIdle = 200, kClosed = 1000;
    if (stage_ == Stage::Closed) return kClosed;
    const bool idle = stage_ == Stage::Open && peer_ && enet_list_empty(&peer_->sentReliableCommands);
    // The default tick of 0.01 gives 10 ms. The minimum of 1 keeps poll from returning at once and
    // the loop from spinning.
    return idle ? kIdle : std::max(1, int(options_.tick * 1000));
}

void UdpConnection::Run() {
    deadline_ = Deadline(options_.connectTimeout);
    Connect();
    for (;;) {
        std::vector<Command> commands;
        {
            std::lock_guard lock(lock_);
            // Taken over in one go, so that Enqueue never waits for ENet's work.
            commands.swap(commands_);
        }
        for (auto& command : commands)
            Execute(command);
        // Handles whatever is ready without waiting; the waiting is done by poll below, which a
        // command can interrupt.
        for (ENetEvent event; host_ && enet_host_service(host_, &event, 0) > 0;)
            HandleEvent(event);
        if (peer_) roundTrip_ = peer_->roundTripTime / 1000.0;
        if (stage_ != Stage::Open && stage_ != Stage::Closed && Clock::now() >= deadline_)
            Finish(UdpPort::End::TimedOut);
        // End alone is not enough: an open link first passes through Closing, until the server
        // confirms or the deadline ends it.
        if (ending_ && stage_ == Stage::Closed) break;
        // poll ignores the negative descriptor that stands in when no host was created.
        pollfd ready[] = {{wake_, POLLIN, 0}, {host_ ? int(host_->socket) : -1, POLLIN, 0}};
        poll(ready, 2, PollMilliseconds());
        eventfd_t count;
        // Resets the counter, or each later poll would return immediately. One read covers any
        // number of writes.
        if (ready[0].revents) eventfd_read(wake_, &count);
    }
    if (host_) enet_host_destroy(host_);
}

void UdpConnection::Connect() {
    auto found = LookUp(hostName_);
    // Waits in short steps, so that the deadline or a Close can end it. Messages stay in the list
    // until Run takes them.
    while (found.wait_for(10ms) != std::future_status::ready) {
        if (Clock::now() >= deadline_) return Finish(UdpPort::End::HostNotFound);
        std::lock_guard lock(lock_);
        if (std::ranges::any_of(commands_, [](auto& command) { return command.kind != Command::Message; }))
            return;  // Run closes it
    }
    ENetAddress address{.port = enet_uint16(port_)};
    // Stops at the first address that ENet accepts, which `address` then holds.
    if (std::ranges::none_of(found.get(),
                             [&](auto& text) { return enet_address_set_host_ip(&address, text.c_str()) == 0; }))
        return Finish(UdpPort::End::HostNotFound);
    // Room for one peer with two channels, as Transmit needs, and no bandwidth limit.
    host_ = enet_host_create(nullptr, 1, 2, 0, 0);
    peer_ = host_ ? enet_host_connect(host_, &address, 2, 0) : nullptr;
    if (!peer_) return Finish(UdpPort::End::HostNotFound);
    auto silence = enet_uint32(options_.silenceTimeout * 1000);
    // Equal lower and upper limits make the configured silence decide: 10 seconds become 10000 ms.
    enet_peer_timeout(peer_, 0, silence, silence);
    enet_peer_ping_interval(peer_, enet_uint32(options_.pingInterval * 1000));
    LowerInitialRoundTrip();
}

void UdpConnection::HandleEvent(const ENetEvent& event) {
    if (event.type == ENET_EVENT_TYPE_CONNECT) {
        stage_ = Stage::AwaitingGreeting;
        // Or both sides would drop unreliable messages on purpose whenever the round trip grows.
        enet_peer_throttle_configure(peer_, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_SCALE, 0);
        LowerInitialRoundTrip();
    } else if (event.type == ENET_EVENT_TYPE_DISCONNECT) {
        // ENet has already reset the peer, so Finish must not disconnect it again.
        peer_ = nullptr;
        if (!event.data)
            Finish(UdpPort::End::Lost);  // a deliberate close carries a reason
        else
            Finish(stage_ == Stage::AwaitingReply ? UdpPort::End::Refused : UdpPort::End::ClosedByServer);
    } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
        std::string message(reinterpret_cast<const char*>(event.packet->data), event.packet->dataLength);
        enet_packet_destroy(event.packet);
        // The greeting releases `hello`, and the next message opens the link. Without a `hello`
        // the greeting itself opens it.
        if (stage_ == Stage::AwaitingGreeting && !options_.hello.empty()) {
            stage_ = Stage::AwaitingReply;
            Transmit(options_.hello, true);
        } else if (stage_ == Stage::AwaitingGreeting || stage_ == Stage::AwaitingReply) {
            stage_ = Stage::Open;
            // Sent before anything that an `opened` callback can send, so the order of the calls
            // is kept.
            for (auto& command : std::exchange(buffered_, {}))
                Transmit(command.text, command.reliable);
            poster_.Post([](Enet& port) { port.OnOpened(); });
        }
        // A reply with content is raised as well, after `opened`, since both are posted in this
        // order.
        if (!message.empty())
            poster_.Post([message = std::move(message)](Enet& port) { port.received.Raise(message); });
    }
}

void UdpConnection::Execute(const Command& command) {
    if (command.kind == Command::Message) {
        // Messages that come after a Close are dropped.
        if (stage_ == Stage::Open)
            Transmit(command.text, command.reliable);
        else if (stage_ < Stage::Open)
            buffered_.push_back(command);
        return;
    }
    if (command.kind == Command::End) ending_ = true;
    if (stage_ == Stage::Closed) return;
    closedLocally_ = true;
    if (stage_ < Stage::Open) return Finish(UdpPort::End::Closed);
    // ENet first sends what is queued. The 1 is the reason that marks a deliberate close.
    if (stage_ == Stage::Open) enet_peer_disconnect_later(peer_, 1);
    stage_ = Stage::Closing;
    // An End that follows a Close sets a new deadline, so a destructor needn't wait out the full
    // second.
    deadline_ = Deadline(ending_ ? 0.1 : 1);
}

void UdpConnection::Transmit(const std::string& text, bool reliable) {
    // Channels of their own: a lost reliable message must not hold up the others.
    auto kind = reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
    auto* packet = enet_packet_create(text.data(), text.size(), kind);
    // ENet owns the packet once it is accepted; after a failure it still belongs to this side.
    if (enet_peer_send(peer_, reliable ? 0 : 1, packet) < 0) enet_packet_destroy(packet);
}

void UdpConnection::Finish(UdpPort::End end) {
    if (stage_ == Stage::Closed) return;
    stage_ = Stage::Closed;
    // Notifies the server once and raises no further event, so the end has to be posted here.
    if (peer_) enet_peer_disconnect_now(peer_, 1);
    peer_ = nullptr;
    poster_.Post([end = closedLocally_ ? UdpPort::End::Closed : end](Enet& port) { port.OnClosed(end); });
}

}  // namespace

std::unique_ptr<UdpPort> UdpPort::Make() {
    if (auto* simulated = SimulatedNetwork::Current()) return simulated->MakeUdpPort();
    return std::make_unique<Enet>();
}

}  // namespace engine
