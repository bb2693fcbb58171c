#include "assets/images/remote_image.h"

namespace assets {
namespace {
engine::Task<engine::Sprite> Ready(engine::Sprite sprite) { co_return sprite; }
}  // namespace

void RemoteImage::SetRemoteImage(engine::Graphic& image, const std::string& url, Applied onApplied, Failed onFailed) {
    auto ready = TryGetReady(url);
    SetSpriteWhenLoaded(image, ready ? Ready(ready) : Load(url), std::move(onApplied), std::move(onFailed));
}

void RemoteImage::SetSpriteWhenLoaded(engine::Graphic& image, engine::Task<engine::Sprite> sprite, Applied onApplied, Failed onFailed) {
    ImageBinding::For(image).Show({.picture = std::move(sprite), .onApplied = std::move(onApplied), .onFailed = std::move(onFailed)});
}

void RemoteImage::SetSpriteNow(engine::Graphic& image, const engine::Sprite& sprite) {
    CancelRemoteImage(image);
    ImageBinding::Draw(image, sprite);
}

void RemoteImage::CancelRemoteImage(engine::Graphic& image) {
    if (auto* binding = ImageBinding::Find(image)) binding->Cancel();
}

engine::Sprite RemoteImage::TryGetReady(const std::string& url) {
    auto* source = foundation::ServiceLocator::TryFind<RemoteSpriteSource>();
    return source ? source->TryGetReady(url) : engine::Sprite();
}

engine::Task<engine::Sprite> RemoteImage::Load(const std::string& url) {
    auto* source = foundation::ServiceLocator::TryFind<RemoteSpriteSource>();
    return source ? source->Load(url) : Ready({});
}

engine::Task<engine::Sprite> RemoteImage::LoadOr(std::string url, engine::Sprite fallback) {
    auto load = Load(url);
    auto sprite = co_await load;
    co_return sprite ? sprite : fallback;
}

}  // namespace assets
