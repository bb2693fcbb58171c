#pragma once
#include "engine/kernel/record.h"

namespace match {

/// The unique id of a match or of a client within one: 36 characters in lower case, all zeros when none is set.
class Guid {
public:
    Guid() = default;
    static std::optional<Guid> Parse(std::string_view text);  // in either case
    static Guid New();
    const std::string& Text() const { return text_; }
    bool IsEmpty() const { return *this == Guid(); }
    auto operator<=>(const Guid&) const = default;

private:
    std::string text_ = "00000000-0000-0000-0000-000000000000";
};

}  // namespace match

template <> struct engine::JsonForm<match::Guid> {
    static void Read(const Json& from, match::Guid& to);
    static Json Write(const match::Guid& id) { return id.Text(); }
};
