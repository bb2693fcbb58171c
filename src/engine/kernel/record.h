#pragma once
#include <charconv>
#include <map>
#include <memory>

#include "engine/kernel/json.h"

namespace engine {

// Plain structs that go to and from JSON name their members once:
//
//     struct Reward {
//         int id = 0;
//         std::string name;
//         template <class V> void Fields(V& v) { v("id", id), v("name", name); }
//     };
//     Reward r = FromJson<Reward>(json);     // a missing member keeps its value, one of another kind throws
//     Json json = ToJson(r);
//
// Members may be numbers, texts, enum classes (as numbers), records, vectors, maps by text or number, optional and
// shared_ptr.

class RecordReader;
class RecordWriter;
template <class T>
concept Record = requires(T& t, RecordReader& r) { t.Fields(r); };

/// For a type of another library, or an enumeration that is no number in JSON: specialised beside it, with
/// `static void Read(const Json&, T&)` and `static Json Write(const T&)`.
template <class T> struct JsonForm;
template <class T>
concept HasJsonForm = requires(const T& t) { JsonForm<T>::Write(t); };

template <class T> void ReadValue(const Json& from, T& to);
template <class T> Json WriteValue(const T& from);

class RecordReader {
public:
    static constexpr bool reads = true;
    explicit RecordReader(const Json& from) : from_(from) {}
    template <class T> RecordReader& operator()(const char* name, T& to) {
        const Json& value = from_[name];
        if (value.IsNull()) return *this;
        try {
            ReadValue(value, to);
        } catch (const JsonError& e) {
            throw JsonError(std::string(name) + ": " + e.what());
        }
        return *this;
    }

private:
    const Json& from_;
};

class RecordWriter {
public:
    static constexpr bool reads = false;
    template <class T> RecordWriter& operator()(const char* name, T& from) {
        result.MutableMembers().emplace_back(name, WriteValue(from));
        return *this;
    }
    Json result = Json::Object();
};

namespace record {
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
}  // namespace record

template <class T> void ReadValue(const Json& from, T& to) {
    if constexpr (std::is_same_v<T, Json>)
        to = from;
    else if constexpr (HasJsonForm<T>)
        JsonForm<T>::Read(from, to);
    else if constexpr (std::is_same_v<T, bool>)
        to = from.Bool();
    else if constexpr (std::is_enum_v<T>)
        to = T(record::Whole<std::underlying_type_t<T>>(from));
    else if constexpr (std::is_integral_v<T>)
        to = record::Whole<T>(from);
    else if constexpr (std::is_floating_point_v<T>)
        to = T(from.Number());
    else if constexpr (std::is_same_v<T, std::string>)
        to = from.String();
    else if constexpr (record::kVector<T>) {
        to.clear();
        for (auto& item : from.Items()) {
            typename T::value_type value{};
            ReadValue(item, value);
            to.push_back(std::move(value));
        }
    } else if constexpr (record::kMap<T>) {
        to.clear();
        for (auto& [key, item] : from.Members()) {
            auto& value = to[record::Key<typename T::key_type>(key)];
            if (!item.IsNull()) ReadValue(item, value);
        }
    } else if constexpr (record::kPointer<T>) {
        if (from.IsNull()) {
            to.reset();
            return;
        }
        if constexpr (requires { to.emplace(); })
            to.emplace();
        else
            to = std::make_shared<typename T::element_type>();
        ReadValue(from, *to);
    } else if constexpr (requires { FromJsonValue(from, to); })
        FromJsonValue(from, to);  // a type's own way, found beside it
    else {
        if (!from.IsMap()) throw JsonError("expected an object");
        RecordReader reader(from);
        to.Fields(reader);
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
                map.Set(std::to_string(key), WriteValue(item));
            else
                map.Set(key, WriteValue(item));
        }
        return map;
    } else if constexpr (record::kPointer<T>)
        return from ? WriteValue(*from) : Json();
    else if constexpr (requires { ToJsonValue(from); })
        return ToJsonValue(from);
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
