#pragma once
#include <memory>

namespace engine {

class UdpPort;
class WsLink;

/// Takes the place of real sockets during its life, for tests. Socket timeouts then follow the frame loop's clock.
class SimulatedNetwork {
public:
    SimulatedNetwork() { current_ = this; }
    virtual ~SimulatedNetwork() { current_ = nullptr; }
    static SimulatedNetwork* Current() { return current_; }

    virtual std::unique_ptr<WsLink> MakeWebSocket() = 0;
    virtual std::unique_ptr<UdpPort> MakeUdpPort() = 0;

private:
    static inline SimulatedNetwork* current_ = nullptr;
};

}  // namespace engine
