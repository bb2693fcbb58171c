#pragma once
#include <string>
#include <string_view>

namespace engine {

/// For a component with operations that take an argument. A template writes it in brackets: "Play(Glow)".
struct ArgumentOperations {
    virtual ~ArgumentOperations() = default;
    /// False when there is no such operation.
    virtual bool RunWith(std::string_view operation, const std::string& argument) = 0;
};

}  // namespace engine
