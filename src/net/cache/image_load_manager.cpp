/*
 * Fetches pictures through the registered PictureCache, or straight from the server connection
 * when there is none. Every way to fail, from an empty URL to an exception, ends as an empty
 * sprite, which Load turns into the fail callback.
 */
#include "net/cache/image_load_manager.h"

#include "foundation/util/log.h"
#include "net/http/server_connection.h"

namespace net {
namespace {

engine::Task<engine::Sprite> Download(std::string url) {
    engine::Completion<engine::Sprite> done;
    engine::Object* owner = &engine::Loop::Get();
    // Both callbacks complete the same completion, the second with an empty sprite, so a failed
    // request ends the wait too. Each holds its own copy of the handle, as the local one is gone
    // once this function returns.
    foundation::ServiceLocator::Find<ServerConnection>().RequestGetTexture(
        {.requestType = HTTPRequestType::GET_IMAGE, .url = url},
        {owner, [done](ImageLoadManager::Texture texture) { done.Set(engine::Sprite::Of(texture)); }},
        {owner, [done](const std::string&, int) { done.Set(engine::Sprite()); }});
    return done.Result();
}

}  // namespace

engine::Task<engine::Sprite> ImageLoadManager::TryDownloadImageFromURL(std::string imageUrl) {
    if (imageUrl.empty()) co_return engine::Sprite();
    engine::Sprite sprite;
    try {
        auto* cache = foundation::ServiceLocator::TryFind<PictureCache>();
        // The URL is a by-value parameter, so it lives in the coroutine while the cache, which
        // takes it by reference, is awaited.
        sprite = co_await (cache ? cache->Load(imageUrl) : Download(imageUrl));
    } catch (const std::exception&) {}  // logged below
    if (!sprite) foundation::LogWarning("Can't download image from url: {}", imageUrl);
    co_return sprite;
}

engine::Task<> ImageLoadManager::Load(std::string url, engine::Callback<void(Texture)> done,
                                      engine::Callback<void()> fail) {
    auto sprite = co_await TryDownloadImageFromURL(url);
    if (sprite)
        done(sprite.texture);
    else
        fail();
}

std::string ImageLoadManager::GetHashNameFromUrl(const std::string& url) {
    return std::to_string(StableHash(url)) + ".png";
}

bool ImageLoadManager::IsTextureInCachedFromUrl(const std::string& url) {
    auto* cache = foundation::ServiceLocator::TryFind<PictureCache>();
    return cache && cache->Contains(url);
}

}  // namespace net
