#pragma once
#include "engine/kernel/node.h"

namespace engine {

/// Lends rows built from one template and reuses the returned ones. Its rows are destroyed with it.
///
///     Node& row = pool->Take();
///     row.Find<Button>()->clicked.Add(&RowPool::UseOf(row), [this, id] { Buy(id); });
class RowPool : public Object {
public:
    static constexpr std::size_t kMaxIdleRows = 64;

    struct Hooks {
        Callback<void(Node&)> onCreate;  // the first time a row is lent
        Callback<void(Node&)> release;   // whenever a lent row comes back, or ends with the pool
        Callback<bool(Node&)> canReuse;  // false destroys the row instead of keeping it
    };

    RowPool(Node& parent, std::string templateName, Hooks hooks = {});

    /// Lends a row: active, the parent's last child, with the template's scale and rotation.
    Node& Take();
    template <class T> T& Take() { return *Take().FindBelow<T>(); }
    /// Takes a row back and ends its use. A row that isn't lent is ignored.
    void Give(Node& row);
    void GiveAll();
    bool CanReuse(Node& row) const;
    const std::vector<Ref<Node>>& InUse() const { return lent_; }

    /// The current use of the pooled row that the node belongs to. Bind to it the listeners and tasks that are about
    /// the row's item: they end when the row is returned or shows another item.
    static Lifetime& UseOf(const Node& node);

private:
    Node& CreateRow();
    void OnRetire() override;

    Ref<Node> parent_;
    std::string templateName_;
    Hooks hooks_;
    std::vector<Ref<Node>> lent_;
    std::vector<Ref<Node>> idle_;
};

}  // namespace engine
