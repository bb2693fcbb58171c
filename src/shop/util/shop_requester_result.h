#pragma once
#include <optional>
#include <stdexcept>
#include <string>

namespace shop {

/// The outcome of a request. A failure, also an unreadable response, is a result without data and never an exception.
template <class T> struct ShopRequesterResult {
    std::optional<T> data;
    /// Equal for responses that say the same; only for the lists that are refreshed.
    std::optional<std::string> fingerprint;

    bool IsSucceed() const { return data.has_value(); }
    /// Throws after a failure.
    const T& GetResponseData() const {
        if (!data) throw std::runtime_error("the shop's request failed");
        return *data;
    }
};

}  // namespace shop
