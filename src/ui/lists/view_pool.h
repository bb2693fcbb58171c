#pragma once
#include "engine/kernel/type.h"
#include "engine/view/row_pool.h"

namespace ui {

/// The hooks of an `engine::RowPool`, for rows of one view class. `Row` is a component on the root of the row's
/// template, or `engine::Node` for a row without a class.
template <class Row> struct RowHooks {
    engine::Callback<void(Row&)> onCreate;  // the first time a row is lent
    engine::Callback<void(Row&)> release;   // whenever a row comes back
    engine::Callback<bool(Row&)> canReuse;  // false destroys the row instead of keeping it

    static Row& ViewOf(engine::Node& node) {
        if constexpr (std::is_same_v<Row, engine::Node>) {
            return node;
        } else {
            Row* row = node.Find<Row>();
            if (!row) throw std::logic_error("row '" + node.Path() + "' has no " + engine::TypeName(typeid(Row)));
            return *row;
        }
    }

    /// The same hooks for the rows' nodes. They end with the owner.
    engine::RowPool::Hooks ForNodes(engine::Object* owner) const {
        return {
            .onCreate = {owner, [hook = onCreate](engine::Node& node) { hook(ViewOf(node)); }},
            .release = {owner, [hook = release](engine::Node& node) { hook(ViewOf(node)); }},
            .canReuse = {owner, [hook = canReuse](engine::Node& node) { return !hook.Alive() || hook(ViewOf(node)); }}};
    }
};

/// A pool of row views, for screens that arrange their rows themselves. `UseOf(node)` is a row's `Lifetime`.
template <class Row> class ViewPool final : public engine::RowPool {
public:
    ViewPool(engine::Node& parent, std::string rowTemplate, const RowHooks<Row>& hooks = {})
        : RowPool(parent, std::move(rowTemplate), hooks.ForNodes(&parent)) {}

    Row& Get() { return RowHooks<Row>::ViewOf(Take()); }

    void Return(Row& row) {
        if constexpr (std::is_same_v<Row, engine::Node>)
            Give(row);
        else
            Give(row.GetNode());
    }

    /// Destroys all rows, as dropping the pool does.
    void Dispose() { Retire(); }
};

}  // namespace ui
