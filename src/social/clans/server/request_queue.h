#pragma once
#include "engine/kernel/task.h"

namespace social::clans {

/// Runs steps strictly one after another, and stops at the first that fails.
class RequestQueue {
public:
    using Step = engine::Callback<engine::Task<bool>()>;
    void Add(Step step) { steps_.push_back(std::move(step)); }
    /// True when all steps have succeeded.
    engine::Task<bool> Start() const { return Process(steps_); }

private:
    static engine::Task<bool> Process(std::vector<Step> steps) {
        for (const Step& step : steps)
            if (!co_await step()) co_return false;
        co_return true;
    }
    std::vector<Step> steps_;
};

}  // namespace social::clans
