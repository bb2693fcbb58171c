#include "settings/popup/volume_control.h"

#include "settings/player/settings_manager.h"

using namespace engine;
using foundation::ServiceLocator;

namespace settings {

const TypeOf<VolumeControl> VolumeControl::type{
    "Features.Settings.VolumeControl",
    {Field("kind", &VolumeControl::kind), Field("slider", &VolumeControl::slider), Field("icon", &VolumeControl::icon),
     Field("iconDisable", &VolumeControl::iconDisable), Operation("Less", &VolumeControl::Less),
     Operation("More", &VolumeControl::More)}};

void VolumeControl::Setup() {
    slider->changed.Add(this, [this](double volume) { Change(volume); });
    Show();
}

double VolumeControl::Volume() const {
    auto& data = ServiceLocator::Find<SettingsManager>().GetData();
    return kind == Kind::Sound ? data.sfxVolume : data.musicVolume;
}

void VolumeControl::Change(double volume) {
    auto& settings = ServiceLocator::Find<SettingsManager>();
    const float kept = float(std::clamp(volume, 0.0, 1.0));
    if (kind == Kind::Sound)
        settings.SetSoundVolume(kept);
    else
        settings.SetMusicVolume(kept);
    Show();
}

void VolumeControl::Show() {
    slider->Set(Volume(), false);
    icon->SetActive(Volume() > 0);
    iconDisable->SetActive(Volume() <= 0);
}

}  // namespace settings
