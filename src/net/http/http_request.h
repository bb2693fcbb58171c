#pragma once
#include <map>

#include "engine/kernel/json.h"
#include "engine/link/http.h"

namespace net {

enum class HTTPRequestType { GET, POST, GET_IMAGE, UPLOAD, PUT, PATCH, NONE, DELETE };

using TextMap = std::map<std::string, std::string>;

using FormSection = engine::FormPart;
/// Gets the downloaded share in percent.
using ProgressCallback = engine::Callback<void(int)>;

/// One request as the server connection sends it.
struct HTTPRequest {
    HTTPRequestType requestType = HTTPRequestType::GET;
    std::string url, body;                // body: JSON text
    TextMap headers, parameters, bodies;  // parameters of the query, fields of a form
    std::string files;                    // raw bytes
    std::vector<FormSection> multiFiles;
    bool once = false;  // see engine::HttpRequest
};

/// Fills a request step by step. Build returns a reference, which shows later changes too.
class HTTPRequestBuilder : HTTPRequest {
public:
    using Self = HTTPRequestBuilder&;
    Self SetType(HTTPRequestType type) {
        requestType = type;
        return *this;
    }
    Self SetURL(std::string address) {
        url = std::move(address);
        return *this;
    }
    Self SetBody(std::string text) {
        body = std::move(text);
        return *this;
    }
    Self SetFiles(std::string bytes) {
        files = std::move(bytes);
        return *this;
    }
    Self SetMultiFiles(std::vector<FormSection> sections) {
        multiFiles = std::move(sections);
        return *this;
    }
    Self SetOnce(bool isSentOnce) {
        once = isSentOnce;
        return *this;
    }
    /// One form field for each member of an object.
    Self SetBodies(const engine::Json& object) {
        for (auto& [name, value] : object.Members())
            bodies[name] = value.IsString() ? value.String() : value.Text();
        return *this;
    }
    Self AddHeader(const std::string& name, std::string value) {
        headers[name] = std::move(value);
        return *this;
    }
    Self AddParameters(const std::string& name, std::string value) {
        parameters[name] = std::move(value);
        return *this;
    }
    const HTTPRequest& Build() const { return *this; }
};

/// The same number for the same text in every run and on every device; names files after URLs.
std::uint32_t StableHash(std::string_view text);

}  // namespace net
