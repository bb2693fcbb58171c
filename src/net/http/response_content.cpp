#include "net/http/response_content.h"

#include "engine/device/store.h"
#include "engine/draw/picture_memory.h"
#include "foundation/util/background.h"
#include "net/http/http_request.h"

namespace net {

std::string FailureText(const engine::HttpResponse& response) {
    using Fault = engine::HttpResponse::Fault;
    if (response.fault == Fault::NameUnresolved) return "hostUnreachable";
    return response.fault == Fault::TimedOut ? "timeout" : response.body;
}

engine::Task<std::shared_ptr<const engine::Texture>> DecodeTexture(std::string bytes) {
    return foundation::Background::Run([bytes = std::move(bytes)]() -> std::shared_ptr<const engine::Texture> {
        try {
            return FitToMemory(engine::Texture::Decode(bytes));
        } catch (const std::exception&) {
            return nullptr;
        }
    });
}

engine::Task<std::string> SaveSound(const std::string& url, std::string bytes) {
    const auto file = engine::Folders::Cache() / "sounds" / std::to_string(StableHash(url));
    return foundation::Background::Run(
        [file, bytes = std::move(bytes)] { return engine::WriteFileSafely(file, bytes) ? file.string() : ""; });
}

}  // namespace net
