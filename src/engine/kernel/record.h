#pragma once
#include <charconv>
#include <map>
#include <memory>

#include "engine/kernel/json.h"

// A record is a plain struct that goes to and from JSON. It lists its members once:
//
//     struct Reward {
//         int Id = 0;
//         std::string DisplayName, Picture;
//         FIELDS(kSnakeCase, Id, DisplayName, (Picture, "image.url"))  // "id", "display_name", "image": {"url"}
//     };
//     auto reward = engine::FromJson<Reward>(json);
//     engine::Json json = engine::ToJson(reward);
//
// A member's key is its name, or the one given with it in brackets; dots in that lead into nested objects. A missing or
// null member keeps its value, and one of another kind throws JsonError. The options of record::Option change this for
// the members listed after them. DERIVED_FIELDS(Base, ...) lists the members of a base first.
//
// Members may be numbers, strings, enum classes (as numbers), Json, records, vectors, maps by string or number,
// optional, shared_ptr, and types with a JsonForm. To check or derive something, a record defines
// `void AfterRead(const engine::Json& from)`, which may throw JsonError.

#define FIELDS(...) \
    template <class V> void Fields(V& fieldsVisitor) { FIELDS_LIST(__VA_ARGS__) }
#define DERIVED_FIELDS(Base, ...)                      \
    template <class V> void Fields(V& fieldsVisitor) { \
        Base::Fields(fieldsVisitor);                   \
        FIELDS_LIST(__VA_ARGS__)                       \
    }

// clang-format off
// FIELDS_ONE for each argument (at most 80): `member` becomes Named("member", member), `(member, "key")` Keyed(...).
#define FIELDS_LIST(...) \
    using enum engine::record::Option; \
    [[maybe_unused]] engine::record::MemberList<V> fieldsList{fieldsVisitor}; \
    __VA_OPT__(FIELDS_SCAN64(FIELDS_EACH(__VA_ARGS__)))
#define FIELDS_EACH(first, ...) FIELDS_ONE(first) __VA_OPT__(FIELDS_AGAIN FIELDS_BRACKETS(__VA_ARGS__))
#define FIELDS_AGAIN() FIELDS_EACH
#define FIELDS_BRACKETS ()
#define FIELDS_ONE(entry) FIELDS_CHOOSE(FIELDS_IF_BRACKETS entry, FIELDS_NAMED, )(entry)
#define FIELDS_IF_BRACKETS(...) , FIELDS_KEYED
#define FIELDS_CHOOSE(...) FIELDS_SECOND(__VA_ARGS__)
#define FIELDS_SECOND(first, second, ...) second
#define FIELDS_NAMED(member) fieldsList.Named(#member, member);
#define FIELDS_KEYED(memberAndKey) fieldsList.Keyed memberAndKey;
#define FIELDS_SCAN64(...) FIELDS_SCAN16(FIELDS_SCAN16(FIELDS_SCAN16(FIELDS_SCAN16(__VA_ARGS__))))
#define FIELDS_SCAN16(...) FIELDS_SCAN4(FIELDS_SCAN4(FIELDS_SCAN4(FIELDS_SCAN4(__VA_ARGS__))))
#define FIELDS_SCAN4(...) FIELDS_SCAN(FIELDS_SCAN(FIELDS_SCAN(FIELDS_SCAN(__VA_ARGS__))))
#define FIELDS_SCAN(...) __VA_ARGS__
// clang-format on

namespace engine {

/// For a value with a JSON form of its own, such as a date: specialised beside it, with
/// `static void Read(const Json&, T&)` and `static Json Write(const T&)`.
template <class T> struct JsonForm;
template <class T>
concept HasJsonForm = requires(const T& t) { JsonForm<T>::Write(t); };

template <class T> void ReadValue(const Json& from, T& to, bool lenient = false);
template <class T> Json WriteValue(const T& from);

namespace record {

enum class Option {
    /// Keys are the names in snake case: `ImageURL` and `imageUrl` are "image_url".
    kSnakeCase,
    /// "12" is a number, 12 a string, 1 and "true" are true. A member that still makes no sense keeps its value, and
    /// such an item of a list is left out. Holds for nested records too.
    kLenient,
    /// Keys match whatever their case.
    kIgnoreCase,
    /// A missing or null member throws. Holds up to kOptional.
    kRequired,
    kOptional,
};

/// Where a member stands in the JSON, and how it is read.
struct Slot {
    std::string key;
    bool lenient = false, ignoreCase = false, required = false;
};

std::string KeyOfMember(std::string_view name, bool snakeCase);
const Json& Find(const Json& object, std::string_view dottedKey, bool ignoreCase);
void Put(Json& object, std::string_view dottedKey, Json value);

// The lenient conversions. They throw JsonError for a value that can't be converted.
Json AsNumber(const Json& value);
bool AsBool(const Json& value);
std::string AsString(const Json& value);

/// Hands the entries of one FIELDS list to a reader or a writer.
template <class V> struct MemberList {
    V& visitor;
    bool snakeCase = false, lenient = false, ignoreCase = false, required = false;

    void Named(const char*, Option option) {
        snakeCase |= option == Option::kSnakeCase;
        lenient |= option == Option::kLenient;
        ignoreCase |= option == Option::kIgnoreCase;
        required = option == Option::kRequired || (required && option != Option::kOptional);
    }
    template <class T> void Named(const char* name, T& member) { Keyed(member, KeyOfMember(name, snakeCase)); }
    template <class T> void Keyed(T& member, std::string key) {
        visitor.Visit(Slot{std::move(key), lenient, ignoreCase, required}, member);
    }
};

template <class T> constexpr bool kVector = false;
template <class T> constexpr bool kVector<std::vector<T>> = true;
template <class T> constexpr bool kMap = false;
template <class K, class T>
constexpr bool kMap<std::map<K, T>> = std::is_same_v<K, std::string> || std::is_integral_v<K>;
template <class N> N Whole(const Json& from) {
    if (!std::in_range<N>(from.Int())) throw JsonError("the number " + from.Text() + " is too large");
    return N(from.Int());
}
template <class K> K Key(const std::string& text) {
    if constexpr (std::is_same_v<K, std::string>)
        return text;
    else {
        K key{};
        auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), key);
        if (fault != std::errc() || end != text.data() + text.size())
            throw JsonError("expected a number as key in place of " + text);
        return key;
    }
}
template <class T> constexpr bool kPointer = false;
template <class T> constexpr bool kPointer<std::optional<T>> = true;
template <class T> constexpr bool kPointer<std::shared_ptr<T>> = true;

/// Reads a list's item or a map's value. False for one that is left out.
template <class T> bool ReadItem(const Json& from, T& to, bool lenient) {
    try {
        ReadValue(from, to, lenient);
        return true;
    } catch (const JsonError&) {
        if (!lenient) throw;
        return false;
    }
}

}  // namespace record

class RecordReader {
public:
    explicit RecordReader(const Json& from, bool lenient = false) : from_(from), lenient_(lenient) {}

    template <class T> void Visit(const record::Slot& slot, T& to) {
        const Json& value = record::Find(from_, slot.key, slot.ignoreCase);
        const bool lenient = lenient_ || slot.lenient;
        try {
            if (value.IsNull()) {
                if (slot.required) throw JsonError("is missing");
            } else if (lenient && !slot.required) {
                T read = to;
                if (record::ReadItem(value, read, lenient)) to = std::move(read);
            } else
                ReadValue(value, to, lenient);
        } catch (const JsonError& e) {
            throw JsonError(slot.key + ": " + e.what());
        }
    }

private:
    const Json& from_;
    bool lenient_;
};

class RecordWriter {
public:
    template <class T> void Visit(const record::Slot& slot, T& from) {
        record::Put(result, slot.key, WriteValue(from));
    }
    Json result = Json::Object();
};

template <class T> void ReadValue(const Json& from, T& to, bool lenient) {
    if constexpr (std::is_same_v<T, Json>)
        to = from;
    else if constexpr (HasJsonForm<T>)
        JsonForm<T>::Read(from, to);
    else if constexpr (std::is_same_v<T, bool>)
        to = lenient ? record::AsBool(from) : from.Bool();
    else if constexpr (std::is_enum_v<T>)
        to = T(record::Whole<std::underlying_type_t<T>>(lenient ? record::AsNumber(from) : from));
    else if constexpr (std::is_integral_v<T>)
        to = record::Whole<T>(lenient ? record::AsNumber(from) : from);
    else if constexpr (std::is_floating_point_v<T>)
        to = T(lenient ? record::AsNumber(from).Number() : from.Number());
    else if constexpr (std::is_same_v<T, std::string>)
        to = lenient ? record::AsString(from) : from.String();
    else if constexpr (record::kVector<T>) {
        to.clear();
        for (auto& item : from.Items()) {
            typename T::value_type value{};
            if (record::ReadItem(item, value, lenient)) to.push_back(std::move(value));
        }
    } else if constexpr (record::kMap<T>) {
        to.clear();
        for (auto& [key, item] : from.Members()) {
            typename T::mapped_type value{};
            if (item.IsNull() || record::ReadItem(item, value, lenient))
                to[record::Key<typename T::key_type>(key)] = std::move(value);
        }
    } else if constexpr (record::kPointer<T>) {
        to.reset();
        if (from.IsNull()) return;
        if constexpr (requires { to.emplace(); })
            to.emplace();
        else
            to = std::make_shared<typename T::element_type>();
        ReadValue(from, *to, lenient);
    } else {
        if (!from.IsMap()) throw JsonError("expected an object");
        RecordReader reader(from, lenient);
        to.Fields(reader);
        if constexpr (requires { to.AfterRead(from); }) to.AfterRead(from);
    }
}

template <class T> Json WriteValue(const T& from) {
    if constexpr (std::is_same_v<T, Json>)
        return from;
    else if constexpr (HasJsonForm<T>)
        return JsonForm<T>::Write(from);
    else if constexpr (std::is_enum_v<T>)
        return Json(std::int64_t(from));
    else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
        if constexpr (std::is_floating_point_v<T>)
            return Json(double(from));
        else
            return Json(from);
    } else if constexpr (record::kVector<T>) {
        Json list = Json::Array();
        for (const auto& item : from)
            list.Add(WriteValue<typename T::value_type>(item));
        return list;
    } else if constexpr (record::kMap<T>) {
        Json map = Json::Object();
        for (auto& [key, item] : from) {
            if constexpr (std::is_integral_v<typename T::key_type>)
                map.MutableMembers().emplace_back(std::to_string(key), WriteValue(item));
            else
                map.MutableMembers().emplace_back(key, WriteValue(item));
        }
        return map;
    } else if constexpr (record::kPointer<T>)
        return from ? WriteValue(*from) : Json();
    else {
        RecordWriter writer;
        const_cast<T&>(from).Fields(writer);
        return std::move(writer.result);
    }
}

template <class T> T FromJson(const Json& from) {
    T to{};
    ReadValue(from, to);
    return to;
}
template <class T> Json ToJson(const T& from) { return WriteValue(from); }

}  // namespace engine
