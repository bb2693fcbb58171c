/*
 * Spreads the darkness behind the popups over their scrims. Each frame picks a front popup,
 * derives how much light may pass, then walks from the newest popup to the oldest and sets what
 * share of its scrim each open one shows. The darkness reached is kept in darkness_ as the
 * starting point of the next frame.
 */
#include "ui/popups/popup_scrims.h"

#include "engine/draw/style.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace ui {
namespace {

double ScrimAlpha() { return HouseBox("scrim").fill.front().a; }

/// What a scrim of this strength, from 0 to 1, lets through.
double LightThrough(double strength) { return 1 - ScrimAlpha() * strength; }

/// How strong a scrim has to be to turn `light` into `wanted`.
double StrengthFor(double wanted, double light = 1) {
    // Reverses LightThrough: with a scrim alpha of 0.8, strength 0.5 lets 0.6 through, and 0.6
    // wanted of 1 gives 0.4 / 0.8 = 0.5.
    return std::clamp((1 - wanted / light) / ScrimAlpha(), 0.0, 1.0);
}

}  // namespace

std::vector<BasePopup*> PopupScrims::DimmingPopups() {
    std::vector<BasePopup*> popups;
    const auto* manager = foundation::PrimitiveGameManager::PopupAndStateManagerInstance();
    if (!manager) return popups;
    for (const auto& page : manager->OpenPopups())
        if (auto* popup = dynamic_cast<BasePopup*>(page.Get()); popup && popup->Enabled() && popup->Scrim())
            popups.push_back(popup);
    return popups;
}

const foundation::Page* PopupScrims::TopPopup() {
    for (const auto& page : foundation::Popups().OpenPopups()) {
        const auto* popup = dynamic_cast<const BasePopup*>(page.Get());
        // A page that isn't a BasePopup has no closing state and counts as open.
        if (page && !(popup && popup->closing_)) return page.Get();
    }
    return nullptr;
}

void PopupScrims::AfterFrame(double) {
    const auto popups = DimmingPopups();
    const auto isOpen = [](const BasePopup* popup) { return !popup->closing_; };
    // A quiet popup becomes the front one only when no other is open.
    auto front = std::ranges::find_if(popups, [&](auto* popup) { return isOpen(popup) && !popup->IsQuiet(); });
    if (front == popups.end()) front = std::ranges::find_if(popups, isOpen);
    const bool hasFront = front != popups.end();
    const double wanted = LightThrough(hasFront ? std::max(darkness_, (*front)->Scrim()->color.a) : 0);

    double light = 1, lightThroughQuiet = 1;
    for (auto each = popups.begin(); each != popups.end(); ++each) {
        BasePopup& popup = **each;
        const double strength = popup.Scrim()->color.a;
        if (hasFront && !popup.closing_) {
            // With alpha 0.8 and 0.2 wanted, a new scrim at strength 0.5 leaves 0.6, so a full
            // scrim behind it gets (1 - 0.2 / 0.6) / 0.8 = 0.83.
            const double share = strength > 0 ? std::min(StrengthFor(wanted, light) / strength, 1.0) : 1;
            // Behind the front popup shares only fall; from the front one on they only rise.
            popup.Show(each > front ? std::min(popup.share_, share) : std::max(popup.share_, share));
        }
        // Kept apart until the loop ends, so that a quiet popup doesn't make the scrims behind it
        // fade.
        const bool isExtra = popup.IsQuiet() && each != front;
        (isExtra ? lightThroughQuiet : light) *= LightThrough(strength * popup.share_);
    }
    light *= lightThroughQuiet;

    // One that closes may lose its scrim before the next one's is there.
    if (hasFront && light > wanted && (*front)->popupAnimation->isInAnimation) {
        double& strength = (*front)->Scrim()->color.a;
        // Dividing the front scrim's own part out leaves the light that it has to darken to
        // `wanted`.
        const double lightThroughOthers = light / LightThrough(strength * (*front)->share_);
        strength = StrengthFor(wanted, lightThroughOthers);
        light = wanted;
    }
    darkness_ = StrengthFor(light);
}

}  // namespace ui
