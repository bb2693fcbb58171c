#include "engine/link/look_up.h"

#include <netdb.h>

#include <thread>

namespace engine {
namespace {

std::vector<std::string> Resolve(const std::string& host, int flags) {
    addrinfo hint{}, *found = nullptr;
    hint.ai_socktype = SOCK_STREAM;
    hint.ai_flags = flags;
    std::vector<std::string> addresses;
    if (getaddrinfo(host.c_str(), nullptr, &hint, &found) != 0) return addresses;
    for (addrinfo* one = found; one; one = one->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(one->ai_addr, one->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) == 0)
            addresses.emplace_back(text);
    }
    freeaddrinfo(found);
    return addresses;
}

}  // namespace

std::shared_future<std::vector<std::string>> LookUp(const std::string& host) {
    std::promise<std::vector<std::string>> promise;
    auto result = promise.get_future().share();
    if (auto number = Resolve(host, AI_NUMERICHOST); !number.empty())
        promise.set_value(std::move(number));
    else
        std::thread([host, promise = std::move(promise)]() mutable {
            promise.set_value(Resolve(host, AI_ADDRCONFIG));
        }).detach();
    return result;
}

}  // namespace engine
