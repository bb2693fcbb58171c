/*
 * Lends rows built from one template and keeps returned ones inactive for the next call. A row is
 * in the lent list or the idle list, and a component on the row itself remembers its authored pose
 * and the lifetime of its current use. Take and Give move rows between the lists; retiring takes
 * back what is lent, then destroys what is idle.
 */
#include "engine/view/row_pool.h"

#include "engine/kernel/template.h"
#include "engine/view/double_tap.h"

namespace engine {
namespace {

/// What the pool keeps on each of its rows.
struct PooledRow final : Component {
    Lifetime use{this};
    Vec2 authoredScale;
    double authoredRotation = 0;
};

}  // namespace

RowPool::RowPool(Node& parent, std::string templateName, Hooks hooks)
    : parent_(&parent), templateName_(std::move(templateName)), hooks_(std::move(hooks)) {}

Node& RowPool::Take() {
    if (!Alive()) throw std::logic_error("the ViewPool of '" + templateName_ + "' is disposed");
    std::erase(idle_, nullptr);  // rows may have been destroyed from outside
    std::erase(lent_, nullptr);
    if (idle_.empty()) return CreateRow();

    Node& row = *idle_.back();
    idle_.pop_back();
    lent_.push_back(&row);
    const PooledRow& pooled = *row.Find<PooledRow>();
    // The last user may have left the row scaled or turned, as by a tween.
    row.rect.scale = pooled.authoredScale;
    row.rect.rotation = pooled.authoredRotation;
    row.MakeLast();
    row.SetActive(true);
    return row;
}

Node& RowPool::CreateRow() {
    Node& row = Templates::Build(templateName_, *parent_);
    lent_.push_back(&row);
    PooledRow& pooled = row.Add<PooledRow>();
    pooled.authoredScale = row.rect.scale;
    pooled.authoredRotation = row.rect.rotation;
    row.SetActive(true);
    hooks_.onCreate(row);
    return row;
}

void RowPool::Give(Node& row) {
    // A second Give of the same row finds it no longer lent and does nothing, even if it comes
    // from the release hook.
    if (!row.Alive() || std::erase(lent_, Ref<Node>(&row)) == 0) return;
    // Judged before the use ends and the release hook runs, so canReuse sees the row as its user
    // left it.
    const bool keep = Alive() && idle_.size() < kMaxIdleRows && CanReuse(row);
    UseOf(row).End();
    // If the last click was on this row, the row counts as a new node when lent again, and a quick
    // second tap there won't press it.
    ForgetClicked(row);
    Guarded("releasing a row", [&] { hooks_.release(row); });
    row.SetActive(false);
    if (keep)
        idle_.push_back(&row);
    else
        row.Destroy();
}

void RowPool::GiveAll() {
    // Give takes the row off the list, and hooks may change the list too, so each round looks at
    // its end afresh.
    while (!lent_.empty()) {
        if (lent_.back())
            Give(*lent_.back());
        else
            lent_.pop_back();
    }
}

bool RowPool::CanReuse(Node& row) const { return !hooks_.canReuse.Alive() || hooks_.canReuse(row); }

Lifetime& RowPool::UseOf(const Node& node) {
    // Any node inside a row will do, as the search goes upwards.
    PooledRow* row = node.FindAbove<PooledRow>();
    if (!row) throw std::logic_error("node '" + node.Path() + "' is not part of a pooled row");
    return row->use;
}

void RowPool::OnRetire() {
    if (!parent_) return;  // the rows are going with their parent
    GiveAll();
    for (const Ref<Node>& row : std::exchange(idle_, {}))
        if (row) row->Destroy();
}

}  // namespace engine
