/*
 * Decides which recordings a match plays for a line, and loads them while it runs. Start loads a
 * pack that is installed or requests it, and PackReady later brings in one that arrives during the
 * match. Once the selected pack is active, it stays so until the session ends.
 */
#include "assets/sound_packs/sound_pack_match_session.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {

SoundPackMatchSession::SoundPackMatchSession(SoundPackService& service)
    : service_(&service), selected_(service.SelectedId()) {
    if (!service.FindEntry(selected_)) selected_ = SoundPackIds::Default;
}

void SoundPackMatchSession::Start() {
    if (SoundPackService::IsMuted()) return;
    // Subscribed before anything is requested, so that a pack that gets ready quickly isn't
    // missed.
    service_->PackReady.Add(this, [this](const std::string& packId) { OnPackReady(packId); });
    if (UsesPack()) LoadOrRequest(selected_);
    if (!packActive_) LoadOrRequest(SoundPackIds::Default);
}

void SoundPackMatchSession::LoadOrRequest(const std::string& packId) {
    if (service_->IsReady(packId))
        OnPackReady(packId);
    else
        service_->Prefetch(packId, DownloadPriority::Owned).Forget();
}

void SoundPackMatchSession::OnPackReady(const std::string& packId) {
    if (packActive_) return;
    if (UsesPack() && engine::EqualsIgnoringCase(packId, selected_))
        ActivatePack();
    else if (SoundPackIds::IsDefault(packId) && !std::exchange(defaultLoading_, true))
        LoadAll(packId, &SoundPackMatchSession::defaultClips_).Forget();
}

void SoundPackMatchSession::ActivatePack() {
    packActive_ = true;
    LoadAll(selected_, &SoundPackMatchSession::packClips_).Forget();
    // The size is already right here, because LoadAll adds all keys before it first waits for a
    // clip.
    foundation::LogInfo("[SoundPacks] match plays {} ({} lines)", selected_, packClips_.size());
}

engine::Task<> SoundPackMatchSession::LoadAll(std::string packId, Lines SoundPackMatchSession::* into) {
    Lines& lines = this->*into;
    for (auto& key : service_->Keys(packId))
        lines.try_emplace(engine::Lower(key));
    for (auto& [key, clips] : lines) {
        // The service may have gone while a clip was loading.
        if (!service_) co_return;
        for (auto& path : service_->Files(packId, key)) {
            if (std::string clip = co_await SoundPackService::LoadClip(path); !clip.empty())
                clips.push_back(std::move(clip));
        }
    }
}

Clips SoundPackMatchSession::ClipsFor(const std::string& key, Clips bundled) const {
    const std::string line = engine::Lower(key);
    if (packActive_) {
        auto own = packClips_.find(line);
        // With a pack that has "win" but not "lose", "lose" is silent. "Win" finds its line in
        // lower case, and while that has no clips yet, it falls through to the bundled ones.
        if (own == packClips_.end()) return {};
        if (!own->second.empty()) return own->second;
    }
    if (auto added = defaultClips_.find(line); added != defaultClips_.end())
        bundled.insert(bundled.end(), added->second.begin(), added->second.end());
    return bundled;
}

}  // namespace assets
