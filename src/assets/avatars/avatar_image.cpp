#include "assets/avatars/avatar_image.h"

#include "assets/images/graphic_borrower.h"

namespace assets {
namespace {
AvatarAssetService* Source() { return foundation::ServiceLocator::TryFind<AvatarAssetService>(); }
}  // namespace

Gender GetGender(const std::string& avatarId) {
    return Source() ? Source()->GetGender(avatarId) : AvatarAssetService::BuiltInGender(avatarId);
}

engine::Sprite AvatarImage::GetDefault(const std::string& avatarId, AvatarPart part) {
    if (part == AvatarPart::FullBody) return {};
    return AvatarAssetService::DefaultIcon(GetGender(avatarId));
}

engine::Sprite AvatarImage::TryGetReady(const std::string& avatarId, AvatarPart part) {
    if (auto* source = Source()) return source->TryGetReady(AvatarAssetService::Key(avatarId, part)).Sprite;
    return part == AvatarPart::Icon ? AvatarAssetService::BuiltInIcon(avatarId) : engine::Sprite();
}

engine::Task<engine::Sprite> AvatarImage::Load(std::string avatarId, AvatarPart part) {
    if (!Source()) co_return TryGetReady(avatarId, part);
    try {
        auto visual = co_await Source()->Load(AvatarAssetService::Key(avatarId, part));
        co_return visual.Sprite;
    } catch (...) {
        engine::LogException("an avatar");
        co_return engine::Sprite();
    }
}

void AvatarImage::Show(engine::Image& image, const std::string& avatarId, AvatarPart part, Applied onApplied) {
    GraphicBorrower::Reclaim(image);
    const auto ready = TryGetReady(avatarId, part);
    const std::string key = AvatarAssetService::Key(avatarId, part);
    const bool needsDownload = !ready && Source() && Source()->CanRetry(key);
    if (!needsDownload) {
        Cancel(image);
        image.sprite = ready ? ready : GetDefault(avatarId, part);
        onApplied(image.sprite);
        if (!ready) Prefetch(avatarId, part);  // logs that there is no such avatar
        return;
    }
    auto retry = [&image, avatarId, part, onApplied, key] {
        if (Source()) Source()->AllowRetry(key);
        Show(image, avatarId, part, onApplied);
    };
    ImageBinding::For(image).Show({.picture = Load(avatarId, part),
                                   .placeholder = GetDefault(avatarId, part),
                                   .onApplied = onApplied,
                                   .retry = {&image, retry}});
}

void AvatarImage::Cancel(engine::Image& image) {
    if (auto* binding = ImageBinding::Find(image)) binding->Cancel();
}

engine::Sprite AvatarImage::GetReadyOrDefault(const std::string& avatarId, AvatarPart part) {
    if (auto ready = TryGetReady(avatarId, part)) return ready;
    Prefetch(avatarId, part);
    return GetDefault(avatarId, part);
}

engine::Task<engine::Sprite> AvatarImage::LoadOrDefault(std::string avatarId, AvatarPart part) {
    const auto fallback = GetDefault(avatarId, part);  // the download may outlast the services
    auto sprite = co_await Load(avatarId, part);
    co_return sprite ? sprite : fallback;
}

}  // namespace assets
