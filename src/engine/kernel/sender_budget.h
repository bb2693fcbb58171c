#pragma once
#include <algorithm>
#include <cstdint>
#include <map>

namespace engine {

/// Limits the work that a sender makes for others: a seat, a connection, an account. What is sent takes its cost from
/// the budget, which refills by time and holds enough for a burst. Set it far above what people do.
///
///     SenderBudget budget{{.most = 100, .perSecond = 10}};
///     if (!budget.Take(now)) return;  // or tell the sender, where the protocol has an answer
class SenderBudget {
public:
    struct Terms {
        double most = 0, perSecond = 0;
    };
    explicit SenderBudget(Terms terms) : terms_(terms), left_(terms.most) {}

    /// Whether one more may pass at this time, in seconds. The clock may be set back. What costs more than the budget
    /// holds needs a full one, and is paid off afterwards.
    bool Take(double now, double cost = 1) {
        left_ = std::min(terms_.most, left_ + std::max(0.0, now - last_) * terms_.perSecond);
        last_ = now;
        if (left_ < std::min(cost, terms_.most)) return false;
        left_ -= cost;
        return true;
    }

private:
    Terms terms_;
    double left_, last_ = 0;
};

/// A budget for each sender, by seat or account.
class SenderBudgets {
public:
    explicit SenderBudgets(SenderBudget::Terms terms) : terms_(terms) {}
    bool Take(std::int64_t sender, double now, double cost = 1) {
        return budgets_.try_emplace(sender, terms_).first->second.Take(now, cost);
    }

private:
    SenderBudget::Terms terms_;
    std::map<std::int64_t, SenderBudget> budgets_;
};

}  // namespace engine
