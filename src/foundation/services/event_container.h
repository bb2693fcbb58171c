// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// An event that is recorded and polled for. For events with listeners see event_manager.h.
struct IEvent {
    virtual ~IEvent() = default;
};
struct GameplayEvents : IEvent {};
struct UserActionEvents : GameplayEvents {};

using RecordedEvents = std::vector<std::shared_ptr<const IEvent>>;

struct EventRegistryPort : virtual Service {
    virtual void AddEvent(std::shared_ptr<const IEvent> event) = 0;
    virtual void Clear() = 0;
};
struct EventProviderPort : virtual Service {
    /// In the order of recording. The reference shows later changes too.
    virtual const RecordedEvents& GetEvents() const = 0;
};

/// Records the players' actions until a reader clears them.
class EventContainer final : public engine::Object, public EventRegistryPort, public EventProviderPort {
public:
    void AddEvent(std::shared_ptr<const IEvent> event) override { events_.push_back(std::move(event)); }
    void Clear() override { events_.clear(); }
    const RecordedEvents& GetEvents() const override { return events_; }

private:
    RecordedEvents events_;
};

/// Not part of the start-up: a feature that records events runs it.
struct EventSystem_ServiceInstaller {
    static void Install();
};

}  // namespace foundation
