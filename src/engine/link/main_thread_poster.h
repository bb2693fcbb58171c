#pragma once
#include "engine/kernel/loop.h"

namespace engine {

/// Posts results from a worker thread to the main thread. They are dropped once the port is gone.
template <class Port> class MainThreadPoster {
public:
    explicit MainThreadPoster(Port& port) : port_(&port), life_(port.Life()) {}
    /// From any thread. Runs on the main thread, in order.
    template <class F> void Post(F callback) const {
        Loop::Post([port = port_, life = life_, callback = std::move(callback)]() mutable {
            if (life.Alive()) callback(*port);
        });
    }

private:
    Port* port_;
    LifeMark life_;
};

}  // namespace engine
