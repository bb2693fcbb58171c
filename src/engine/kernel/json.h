#pragma once
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace engine {

struct JsonError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A JSON value. Objects keep the order of their members. Reading never fails quietly: a value of another kind throws,
/// a missing member reads as null, and `Get` takes a fallback for both.
class Json {
public:
    using List = std::vector<Json>;
    using Map = std::vector<std::pair<std::string, Json>>;

    Json() = default;
    Json(std::nullptr_t) {}
    Json(bool value) : value_(value) {}
    template <class N> requires(std::is_integral_v<N> && !std::is_same_v<N, bool>)
    Json(N value) : value_(std::int64_t(value)) {}
    Json(double value) : value_(value) {}
    Json(const char* value) : value_(std::string(value)) {}
    Json(std::string_view value) : value_(std::string(value)) {}
    Json(std::string value) : value_(std::move(value)) {}
    Json(List value) : value_(std::move(value)) {}
    Json(Map value) : value_(std::move(value)) {}
    /// An object: Json{{"id", 7}, {"name", "Sara"}}
    Json(std::initializer_list<std::pair<std::string, Json>> members) : value_(Map(members)) {}
    static Json Array(std::initializer_list<Json> items = {}) { return Json(List(items)); }
    static Json Object() { return Json(Map()); }

    /// Throws JsonError with the place of the fault.
    static Json Parse(std::string_view text);
    static std::optional<Json> TryParse(std::string_view text);
    /// The text form; with an indent, on several lines.
    std::string Text(int indent = -1) const;

    bool IsNull() const { return value_.index() == 0; }
    bool IsBool() const { return std::holds_alternative<bool>(value_); }
    bool IsInt() const { return std::holds_alternative<std::int64_t>(value_); }
    bool IsNumber() const { return IsInt() || std::holds_alternative<double>(value_); }
    bool IsString() const { return std::holds_alternative<std::string>(value_); }
    bool IsList() const { return std::holds_alternative<List>(value_); }
    bool IsMap() const { return std::holds_alternative<Map>(value_); }

    bool Bool() const { return As<bool>("true or false"); }
    std::int64_t Int() const;  // a number with a fraction throws
    double Number() const;
    const std::string& String() const { return As<std::string>("a text"); }
    const List& Items() const { return As<List>("a list"); }
    const Map& Members() const { return As<Map>("an object"); }

    /// The member, or null when there is none or this is no object.
    const Json& operator[](std::string_view key) const;
    const Json& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    /// The item; throws past the end.
    const Json& operator[](std::size_t index) const { return Items().at(index); }
    const Json& operator[](int index) const { return Items().at(std::size_t(index)); }
    bool Has(std::string_view key) const;
    std::size_t Size() const { return IsList() ? Items().size() : IsMap() ? Members().size() : 0; }
    /// The member as a T (bool, whole or real number, text), or the fallback when it is missing or of another kind.
    template <class T> T Get(std::string_view key, T fallback) const { return (*this)[key].Or(std::move(fallback)); }
    std::string Get(std::string_view key, const char* fallback) const { return Get(key, std::string(fallback)); }
    template <class T> T Or(T fallback) const {
        if constexpr (std::is_same_v<T, bool>)
            return IsBool() ? Bool() : fallback;
        else if constexpr (std::is_integral_v<T>)
            return IsInt() ? T(Int()) : fallback;
        else if constexpr (std::is_floating_point_v<T>)
            return IsNumber() ? T(Number()) : fallback;
        else
            return IsString() ? T(String()) : fallback;
    }

    /// Sets a member, or adds it; null becomes an object first. Gives the member back.
    Json& Set(std::string_view key, Json value);
    void Remove(std::string_view key);
    /// Adds an item; null becomes a list first.
    Json& Add(Json value);
    List& MutableItems() { return const_cast<List&>(Items()); }
    Map& MutableMembers() { return const_cast<Map&>(Members()); }

    bool operator==(const Json&) const = default;

private:
    template <class T> const T& As(const char* wanted) const {
        if (auto* found = std::get_if<T>(&value_)) return *found;
        throw JsonError("expected " + std::string(wanted) + " in place of " + Kind());
    }
    std::string Kind() const;
    std::variant<std::nullptr_t, bool, std::int64_t, double, std::string, List, Map> value_;
};

}  // namespace engine
