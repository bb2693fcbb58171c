#pragma once
#include <span>

#include "engine/kernel/type.h"

namespace ui {

/// Lies on the parent of toasts and gives each the place where it hides the least of what the player reads or taps,
/// near the usual one in the upper half of the screen. Where there is no room for another, it soon comes to lie on the
/// one before it, like a card on a pile, unless it would hide more there.
class ToastPlace final : public engine::Component {
public:
    static const engine::TypeOf<ToastPlace> type;
    void OnFrame(double seconds) override;

private:
    struct Toast {
        engine::Ref<engine::Node> node;
        double top = 0;    // where it goes, from the screen's upper edge
        double shown = 0;  // where it is on its way there
        double age = 0;    // in seconds
        double scale = 1;
        bool isCovered = false;
        bool IsNew() const { return shown == 0; }
    };
    struct Obstacle {
        engine::Area area;
        double weight;
    };

    bool TakeIn();
    void Look();
    /// Returns the price of what it hides there.
    double MoveToBestPlace(Toast& toast, std::span<const Obstacle> obstacles) const;
    /// How much it would hide there, and how far that is from the usual place.
    double PriceOf(const Toast& toast, double top, std::span<const Obstacle> obstacles) const;
    static void Glide(Toast& toast, double seconds);
    std::vector<Obstacle> Obstacles() const;
    engine::Area AreaOf(const Toast& toast, double top) const;

    double usual = 200;  // from the screen's upper edge
    std::vector<Toast> toasts_;
    double untilNextLook_ = 0;             // in seconds
    const engine::Node* front_ = nullptr;  // only to compare: a popup that opened or closed since the last look
};

}  // namespace ui
