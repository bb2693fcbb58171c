#include "net/http/server_connection.h"

#include "engine/device/store.h"
#include "engine/draw/sprite.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/log.h"
#include "net/http/request_log.h"
#include "net/http/vorn_rest_client.h"

namespace net {

VornServerConnectionManager::VornServerConnectionManager() {
    foundation::ServiceLocator::Find<foundation::ConfigurationManager>().Configure(*this);
}

void VornServerConnectionManager::Send(const HTTPRequest& request, double timeout, Whole onSuccess,
                                       Answered onFailure) {
    using Fault = engine::HttpAnswer::Fault;
    LogRequest(request);
    engine::HttpPort::Get().Send(Described(request, timeout), {this, [=](const engine::HttpAnswer& answer) {
                                                                   LogAnswer(request, answer);
                                                                   if (answer.Ok())
                                                                       onSuccess(answer);
                                                                   else if (answer.fault == Fault::NameUnresolved)
                                                                       onFailure("hostUnreachable", answer.status);
                                                                   else if (answer.fault == Fault::TimedOut)
                                                                       onFailure("timeout", answer.status);
                                                                   else
                                                                       onFailure(answer.body, answer.status);
                                                               }});
}

void VornServerConnectionManager::Request(const HTTPRequest& request, Answered onSuccess, Answered onFailure) {
    bool upload = !request.files.empty() || !request.multiFiles.empty();  // takes as long as it takes
    Send(
        request, upload ? 0 : ApiRequestTimeoutSeconds,
        [onSuccess](auto& answer) { onSuccess(answer.body, answer.status); }, onFailure);
}

void VornServerConnectionManager::RequestGetTexture(const HTTPRequest& request, Picture onSuccess, Answered onFailure) {
    Send(
        request, 0,
        [=](const engine::HttpAnswer& answer) {
            std::shared_ptr<const engine::Texture> texture;
            try {
                texture = engine::Texture::Decode(answer.body);
            } catch (const std::exception&) {}  // reported below
            auto header = [&](const char* name) {
                std::string value = answer.Header(name);
                return value.empty() ? "<null>" : value;
            };
            std::string type = header("Content-Type"), length = header("Content-Length");
            std::string size =
                texture ? std::to_string(texture->Width()) + "x" + std::to_string(texture->Height()) : "<null>";
            foundation::LogInfo("[VornServerConnectionManager] Texture response - Url:" + request.url +
                                ", Content-Type:" + type + ", Content-Length:" + length + ", Texture:" + size);
            if (texture)
                onSuccess(texture);
            else
                onFailure("invalidTextureResponse(content-type=" + type + ", content-length=" + length + ")",
                          answer.status);
        },
        onFailure);
}

void VornServerConnectionManager::RequestGetSound(const HTTPRequest& request, Text onSuccess, Text onFailure) {
    Send(request, 0,
         [=](const engine::HttpAnswer& answer) {
             auto file = engine::Folders::Cache() / "sounds" / std::to_string(StableHash(request.url));
             if (engine::WriteFileSafely(file, answer.body))
                 onSuccess(file.string());
             else
                 onFailure("");
         },
         {this, [onFailure](const std::string& text, int) { onFailure(text); }});
}

}  // namespace net
