/*
 * Connects graphics to pictures that are found by URL. The setters reclaim the graphic from
 * GraphicBorrower and then give its ImageBinding a task to show, with callbacks, a placeholder or
 * a way to reload. The URLs themselves go to whichever RemoteSpriteSource is registered; with
 * none, or after an exception, the result is an empty sprite.
 */
#include "assets/images/remote_image.h"
#include "engine/kernel/strings.h"

#include "assets/images/graphic_borrower.h"
#include "assets/images/remote_image_loader.h"

namespace assets {
namespace {

engine::Task<engine::Sprite> Ready(engine::Sprite sprite) { co_return sprite; }

/// None for a blank address.
RemoteSpriteSource* SourceFor(const std::string& url) {
    return engine::IsBlank(url) ? nullptr : foundation::ServiceLocator::TryFind<RemoteSpriteSource>();
}

/// Nothing for an address that is none.
engine::Callback<engine::Task<engine::Sprite>()> ReloadOf(engine::Graphic& image, const std::string& url) {
    // Without a reload callback the binding has nothing to repeat. That is right for an address
    // that Normalize rejects, such as one with an ftp scheme, as it would fail again.
    if (!SourceFor(url) || RemoteImageLoader::Normalize(url).empty()) return {};
    const auto reload = [url] {
        // The source is looked up at reload time instead of being captured, so the callback holds
        // no pointer to a service that may be gone. AllowRetry has to come before Load, or the
        // remembered failure would still count.
        if (auto* source = SourceFor(url)) source->AllowRetry(url);
        return RemoteImage::Load(url);
    };
    return {&image, reload};
}

}  // namespace

void RemoteImage::SetRemoteImage(engine::Graphic& image, const std::string& url, Applied onApplied, Failed onFailed) {
    // A sprite that is ready is wrapped in a task, so both cases take the same path through the
    // binding and its callbacks.
    auto ready = TryGetReady(url);
    GraphicBorrower::Reclaim(image);
    ImageBinding::For(image).Show({.picture = ready ? Ready(ready) : Load(url),
                                   .onApplied = std::move(onApplied),
                                   .onFailed = std::move(onFailed),
                                   .reload = ReloadOf(image, url)});
}

void RemoteImage::SetSpriteWhenLoaded(engine::Graphic& image, engine::Task<engine::Sprite> sprite, Applied onApplied,
                                      Failed onFailed) {
    GraphicBorrower::Reclaim(image);
    ImageBinding::For(image).Show(
        {.picture = std::move(sprite), .onApplied = std::move(onApplied), .onFailed = std::move(onFailed)});
}

void RemoteImage::ReplaceWhenLoaded(engine::Graphic& image, engine::Task<engine::Sprite> sprite) {
    GraphicBorrower::Reclaim(image);
    ImageBinding::For(image).Show({.picture = std::move(sprite), .placeholder = ImageBinding::Drawn(image)});
}

void RemoteImage::ReplaceWhenLoaded(engine::Graphic& image, const std::string& url) {
    GraphicBorrower::Reclaim(image);
    ImageBinding::For(image).Show(
        {.picture = Load(url), .placeholder = ImageBinding::Drawn(image), .reload = ReloadOf(image, url)});
}

void RemoteImage::SetSprite(engine::Graphic& image, const engine::Sprite& sprite,
                            std::optional<engine::Task<engine::Sprite>> coming, Applied onApplied) {
    // With a task, `sprite` is not used, not even after a failure. The return also keeps onApplied
    // from running below after it was moved away.
    if (coming) return SetSpriteWhenLoaded(image, std::move(*coming), std::move(onApplied));
    SetSpriteNow(image, sprite);
    onApplied(sprite);
}

void RemoteImage::SetSpriteNow(engine::Graphic& image, const engine::Sprite& sprite) {
    GraphicBorrower::Reclaim(image);
    // Without this, a load under way could finish later and replace the sprite drawn here.
    CancelRemoteImage(image);
    ImageBinding::Draw(image, sprite);
}

void RemoteImage::CancelRemoteImage(engine::Graphic& image) {
    if (auto* binding = ImageBinding::Find(image)) binding->Cancel();
}

engine::Sprite RemoteImage::TryGetReady(const std::string& url) {
    auto* source = SourceFor(url);
    return source ? source->TryGetReady(url) : engine::Sprite();
}

// Takes the URL by value because the coroutine can outlive the caller's string.
engine::Task<engine::Sprite> RemoteImage::Load(std::string url) {
    try {
        if (auto* source = SourceFor(url)) {
            co_return co_await source->Load(url);
        }
    } catch (...) {
        // Exceptions end here, since callers such as Prefetch drop the task and would not see
        // them.
        engine::LogException("a picture of a server");
    }
    co_return engine::Sprite();
}

engine::Task<engine::Sprite> RemoteImage::LoadOr(std::string url, engine::Sprite fallback) {
    auto sprite = co_await Load(url);
    co_return sprite ? sprite : fallback;
}

}  // namespace assets
