#pragma once
#include "assets/sound_packs/sound_pack_service.h"

namespace assets {

using Clips = std::vector<std::string>;

/// The narrator of one match. The selected pack replaces the voice lines of the build, and lines that it lacks are
/// silent. Until it is installed, or when none is selected, the pack "default" adds its recordings to the build's.
class SoundPackMatchSession final : public engine::Object {
public:
    explicit SoundPackMatchSession(SoundPackService& service);

    /// Loads what is installed and asks for what is not. A pack that arrives later counts from then on.
    void Start();
    const std::string& SelectedPack() const { return selected_; }
    bool PackActive() const { return packActive_; }
    /// The clips to pick from for a line, of those that have loaded so far.
    Clips ClipsFor(const std::string& key, Clips bundled) const;

private:
    using Lines = std::map<std::string, Clips>;  // by key in lower case

    bool UsesPack() const { return !SoundPackIds::IsDefault(selected_); }
    void LoadOrRequest(const std::string& packId);
    void OnPackReady(const std::string& packId);
    void ActivatePack();
    /// Adds every line at once, and then their clips one by one.
    engine::Task<> LoadAll(std::string packId, Lines SoundPackMatchSession::* into);

    engine::Ref<SoundPackService> service_;
    std::string selected_;
    Lines defaultClips_;
    Lines packClips_;
    bool packActive_ = false;
    bool defaultLoading_ = false;
};

}  // namespace assets
