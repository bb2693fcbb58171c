#pragma once
#include "engine/kernel/node.h"

namespace engine {

/// Keeps rows made from one template, and gives them out again.
class RowPool : public Object {
public:
    RowPool(Node& parent, std::string template_name) : parent_(&parent), template_(std::move(template_name)) {}
    Node& Take();  // active, as the last child
    template <class T> T& Take() { return *Take().FindBelow<T>(); }
    void Give(Node& row);  // switched off until it is taken again
    void GiveAll();
    const std::vector<Ref<Node>>& InUse() const { return used_; }

private:
    Ref<Node> parent_;
    std::string template_;
    std::vector<Ref<Node>> used_, free_;
};

}  // namespace engine
