#pragma once
#include "engine/kernel/node.h"
#include "foundation/services/state_service.h"

namespace shop {

class NotificationBadgeVornViewAttribute;

/// A card that carries the mark of an unseen package.
struct ShopNotificationTarget {
    engine::Ref<engine::Node> Target;
    std::string NotificationIdentifier;
    engine::Ref<NotificationBadgeVornViewAttribute> notificationView;

    bool IsVisibleInHierarchy() const { return Target && Target->Active(); }
    void HideBadge() const;
};

/// The marked cards, for the page to scroll to. A card leaves by itself when it is destroyed or reset.
class ShopNotificationScrollTargetRegistry final
    : public foundation::StateService<ShopNotificationScrollTargetRegistry> {
public:
    /// A card that is listed already keeps its entry.
    void Register(ShopNotificationTarget target);
    void Unregister(const engine::Node* card);
    void Clear() { targets_.clear(); }
    std::vector<ShopNotificationTarget> GetTargetsSnapshot();
    /// The highest of the visible cards, the earlier one on a tie; or null.
    engine::Node* TryGetFirstTarget();

private:
    std::vector<ShopNotificationTarget> targets_;
};

}  // namespace shop
