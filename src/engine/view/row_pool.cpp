#include "engine/view/row_pool.h"

#include "engine/kernel/template.h"

namespace engine {

Node& RowPool::Take() {
    std::erase(free_, nullptr);  // rows may have been destroyed from outside
    std::erase(used_, nullptr);
    Ref<Node> row;
    if (free_.empty()) {
        row = &Templates::Build(template_, *parent_);
    } else {
        row = free_.back();
        free_.pop_back();
        row->MakeLast();
    }
    row->SetActive(true);
    used_.push_back(row);
    return *row;
}

void RowPool::Give(Node& row) {
    if (std::erase(used_, Ref<Node>(&row)) == 0) return;
    row.SetActive(false);
    free_.push_back(&row);
}

void RowPool::GiveAll() {
    while (!used_.empty()) {
        if (used_.back())
            Give(*used_.back());
        else
            used_.pop_back();
    }
}

}  // namespace engine
