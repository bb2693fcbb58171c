#include "settings/sound/sound_configurer.h"

#include "settings/sound/audio_manager.h"

namespace settings {
namespace {

template <class E> E ParseEnum(const engine::Json& name) {
    if (auto value = engine::EnumValue<E>(name.String())) return *value;
    throw engine::JsonError("sounds.json: '" + name.String() + "' is no " + engine::TypeName(typeid(E)));
}

}  // namespace

void SoundConfigurer::RegisterSelf(foundation::ConfigurationManager& manager) {
    manager.Register<AudioManager>(std::make_shared<SoundConfigurer>());
}

void SoundConfigurer::Configure(AudioManager& manager) {
    engine::Json json = foundation::ConfigurationFile("sounds");
    std::vector<SFXConfig> effects;
    for (auto& [type, clips] : json["effects"].Members()) {
        SFXConfig config{ParseEnum<SoundType>(type), {}};
        for (auto& clip : clips.Items())
            config.audio.push_back(clip.String());
        effects.push_back(std::move(config));
    }
    std::vector<MusicConfig> music;
    for (auto& piece : json["music"].Items())
        music.push_back({ParseEnum<SoundType>(piece["soundType"]), ParseEnum<SceneName>(piece["sceneName"]),
                         piece["audio"].String()});
    manager.SetupSFXConfigs(std::move(effects));
    manager.SetupMusicConfigs(std::move(music));
}

}  // namespace settings
