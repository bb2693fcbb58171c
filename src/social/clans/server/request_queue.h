#pragma once
#include "engine/kernel/task.h"

namespace social::clans {

/// Runs steps strictly one after another, and stops at the first that fails.
template <class Result = bool> class RequestQueue {
public:
    using Step = engine::Callback<engine::Task<Result>()>;
    void Add(Step step) { steps_.push_back(std::move(step)); }
    /// The last result: true when all steps have succeeded.
    engine::Task<Result> Start() const { return Process(steps_); }

private:
    static engine::Task<Result> Process(std::vector<Step> steps) {
        Result result = true;
        for (auto step = steps.begin(); result && step != steps.end(); ++step)
            result = co_await (*step)();
        co_return result;
    }
    std::vector<Step> steps_;
};

}  // namespace social::clans
