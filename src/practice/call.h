#pragma once
#include <stdexcept>

#include "practice/web_server.h"

namespace practice {

using engine::Json;
class Players;
class Server;
class Store;

/// A time as all responses have it.
std::string Timestamp(std::int64_t millis);
/// An id in a request: a number, or a number as text. 0 when it is neither.
std::int64_t IdOf(const Json& value);

/// Thrown by a feature to refuse a request; its transaction is rolled back.
struct Refusal : std::runtime_error {
    int status;
    std::string code;
    Refusal(int status, std::string code, const std::string& detail = "")
        : std::runtime_error(detail), status(status), code(std::move(code)) {}
    Json Body() const;
};

/// A handler's response: JSON, or any bytes with their type.
struct Answer {
    int status = 200;
    std::string body, type = "application/json";
    Answer(const Json& json, int status = 200) : status(status), body(json.Text()) {}
    Answer(std::string bytes, std::string type) : body(std::move(bytes)), type(std::move(type)) {}
};

/// One request to the server.
struct Call {
    Server& server;
    Players& players;
    Store& store;
    WebRequest request;
    std::map<std::string, std::string> path;  // the parameters of "/api/player/{id}/"
    Json body;
    std::int64_t player = 0;  // the caller; 0 only on routes that are open to all
    std::string device;       // the caller's, as tokens name it

    std::int64_t Id(const std::string& parameter = "id") const;      // from the path; 404 when it is no number
    std::string Text(const std::string& member) const;               // from the body; refused when it is missing
    std::vector<std::int64_t> Ids(const std::string& member) const;  // a list of them; refused when it is none
    std::string Query(const std::string& name, std::string fallback = "") const;
    int Number(const std::string& name, int fallback) const;  // from the query
};

}  // namespace practice
