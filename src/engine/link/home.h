#pragma once
#include "engine/kernel/loop.h"

namespace engine {

/// The way home for what a port's own thread has to tell: only values cross, and nothing arrives once the port is gone.
template <class Port> class Home {
public:
    explicit Home(Port& port) : port_(&port), life_(port.Life()) {}
    /// From any thread. Runs on the main thread, in order.
    template <class F> void Tell(F tell) const {
        Loop::Post([port = port_, life = life_, tell = std::move(tell)]() mutable {
            if (life.Alive()) tell(*port);
        });
    }

private:
    Port* port_;
    LifeMark life_;
};

}  // namespace engine
