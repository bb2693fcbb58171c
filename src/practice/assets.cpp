/*
 * Answers GET requests for files from two resource folders, the pictures and the downloads, with
 * the whole file as the body and a content type taken from its extension.
 */
#include "engine/kernel/resources.h"
#include "practice/features.h"
#include "practice/server.h"

namespace practice {
namespace {

const char* ContentTypeOf(const std::string& name) {
    static const std::map<std::string, const char*> kTypes{
        {".gif", "image/gif"}, {".png", "image/png"}, {".wav", "audio/wav"}, {".zip", "application/zip"}};
    auto found = kTypes.find(std::filesystem::path(name).extension());
    return found == kTypes.end() ? "application/octet-stream" : found->second;
}

/// Serves the files that the set-up has made in a folder of build/art.
void ServeFolder(Server& on, const std::string& route, const std::string& folder) {
    auto sendFile = [folder](Call& call) {
        const std::string& name = call.path.at("name");
        // A slash or a leading dot would let a name point outside the folder, so "../x" gets the
        // same 404 as a missing file. Capitals and hyphens are refused too: "Logo.png" isn't
        // served even if it exists.
        const bool isPlainName =
            !name.starts_with('.') && name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_.") == name.npos;
        if (!isPlainName || engine::Resources::Find(folder + "/" + name).empty()) throw Refusal(404, "not_found");
        return Answer(engine::Resources::Text(folder + "/" + name), ContentTypeOf(name));
    };
    on.Get(route + "/{name}", sendFile, Access::Anyone);
}

}  // namespace

void Assets(Server& on) {
    ServeFolder(on, "/pictures", "art");         // made by tools/art
    ServeFolder(on, "/downloads", "downloads");  // made by tools/downloads
}

}  // namespace practice
