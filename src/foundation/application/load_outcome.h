#pragma once

namespace foundation {

/// How a load has ended. It is true when the data have come.
struct LoadOutcome {
    LoadOutcome(bool hasLoaded = false) : hasLoaded(hasLoaded) {}
    explicit operator bool() const { return hasLoaded; }
    bool hasLoaded = false;
    bool isRefused = false;  // the server has said no, and will say so again; see net::OutcomeOf
};

}  // namespace foundation
