#pragma once
#include "engine/view/slider.h"

namespace settings {

/// A slider for the volume of the sounds or of the music, with a button at each end. What it shows is what is stored.
class VolumeControl final : public engine::Component {
public:
    static const engine::TypeOf<VolumeControl> type;
    static constexpr double soundStep = 0.1;
    enum class Kind { Sound, Music };
    void Less() { Change(Volume() - soundStep); }
    void More() { Change(Volume() + soundStep); }

    void Setup();

private:
    double Volume() const;
    void Change(double volume);
    void Show();
    Kind kind = Kind::Sound;
    engine::Ref<engine::Slider> slider;
    engine::Ref<engine::Node> icon, iconDisable;
};

}  // namespace settings
