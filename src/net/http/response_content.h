#pragma once
#include "engine/kernel/task.h"
#include "engine/link/http.h"

namespace engine {
class Texture;
}

/// What the HTTP clients make of a response.
namespace net {

/// "hostUnreachable", "timeout", or else the response's body.
std::string FailureText(const engine::HttpResponse& response);

/// Decodes off the main thread. Null for bytes that are no picture.
engine::Task<std::shared_ptr<const engine::Texture>> DecodeTexture(std::string bytes);

/// Writes a downloaded sound to the cache folder, off the main thread. Gives the file's path; empty when that failed.
engine::Task<std::string> SaveSound(const std::string& url, std::string bytes);

}  // namespace net
