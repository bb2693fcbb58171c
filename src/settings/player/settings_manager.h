#pragma once
#include "foundation/services/event_manager.h"
#include "foundation/services/feature_config.h"
#include "foundation/services/service_installer.h"
#include "foundation/settings/setting_data.h"

namespace settings {

using foundation::SettingData;

/// The settings' entry in the list of features; it shows the values that are in force.
struct SettingManagerConfig : foundation::BaseFeatureConfig, SettingData {
    SettingManagerConfig() { installerType = foundation::InstallerType::SettingManager; }
};

/// What the player chose on this device. Each change is stored at once, and volumes reach the audio manager at once.
class SettingsManager final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    explicit SettingsManager(std::shared_ptr<SettingManagerConfig> config = nullptr);

    /// Both also set that volume on what plays now; they throw when there is no audio manager.
    float GetSfxSoundVolume();
    float GetMusicVolume();
    void SetSoundVolume(float volume);
    void SetMusicVolume(float volume);
    void SetShowPlayerNumber(bool on) { Set(&SettingData::showPlayerRandomName, on); }
    bool IsShowPlayerNumber() const { return data_.showPlayerRandomName; }
    void SetRavisVoice(bool on) { Set(&SettingData::ravisVoice, on); }
    bool IsRavisVoiceOn() const { return data_.ravisVoice; }
    void SetSearchable(bool on) { Set(&SettingData::searchable, on); }
    bool IsSearchableOn() const { return data_.searchable; }

    void SetSettingConfig(std::shared_ptr<SettingManagerConfig> config);
    /// Replaces the record in memory; it is stored with the next change.
    void SetData(const SettingData& data) { data_ = data; }
    const SettingData& GetData() const { return data_; }
    void OnEvent(const foundation::GameEvent&, engine::Object*) override {}

private:
    template <class T> void Set(T SettingData::* member, T value) {
        data_.*member = value;
        SetSettingConfig(config_);
        data_.Store();
    }
    SettingData data_ = SettingData::Stored();
    std::shared_ptr<SettingManagerConfig> config_;
};

class SettingsManager_ServiceInstaller final : public foundation::AbstractSingleServiceInstaller {
public:
    explicit SettingsManager_ServiceInstaller(std::shared_ptr<SettingManagerConfig> config)
        : config_(std::move(config)) {}
    void Install() override;

private:
    std::shared_ptr<SettingManagerConfig> config_;
};

}  // namespace settings
