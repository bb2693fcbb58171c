#include "foundation/data/data_field.h"

#include <charconv>

#include "engine/device/store.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/log.h"
#include "engine/kernel/record.h"

using engine::Json;
using engine::Preferences;
using engine::Secrets;

namespace foundation {
namespace {

template <class N> N Whole(const std::string& digits) {
    N number{};
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error != std::errc() || end != digits.data() + digits.size()) throw std::runtime_error("no whole number");
    return number;
}

template <class T> Json Written(const T& value) { return engine::ToJson(value); }
Json Written(const std::map<int, bool>& value) {
    Json members = Json::Object();
    for (auto& [key, on] : value)
        members.Set(std::to_string(key), on);
    return members;
}
template <class T> void Read(const Json& json, T& value) { value = engine::FromJson<T>(json); }
void Read(const Json& json, std::map<int, bool>& value) {
    std::map<int, bool> read;
    for (auto& [key, on] : json.Members())
        read[Whole<int>(key)] = on.Bool();
    value = std::move(read);
}

}  // namespace

DataField::DataField(std::string name, DataFieldCategory category, unsigned rules)
    : name_(std::move(name)),
      key_(engine::EnumName(category) + "_Features.Core.DataManagement." + name_),
      category_(category),
      rules_(rules) {}

bool DataField::EndsWithAccount() const {
    if (rules_ & kPerAccount) return true;
    if (rules_ & (kPerDevice | kNotWiped)) return false;
    using enum DataFieldCategory;
    return std::ranges::count(std::array{CoreAuth, Profile, Flags, Match, Social, Group}, category_) > 0;
}

void DataField::WipePersistentData() const {
    Preferences::Remove(key_);
    if (IsSecret()) Secrets::Remove(key_);
}

template <class T> void ValueField<T>::WritePersistentData() const {
    const std::string& key = GetPersistentDataDictionaryKey();
    if constexpr (std::is_same_v<T, std::string>)
        IsSecret() ? Secrets::Set(key, value) : Preferences::Set(key, value);
    else if constexpr (std::is_same_v<T, std::int64_t>)
        Preferences::Set(key, std::to_string(value));  // phones store 32 bits
    else if constexpr (std::is_arithmetic_v<T>)
        Preferences::Set(key, value);
    else
        Preferences::Set(key, Written(value).Text());
}

template <class T> void ValueField<T>::ReadPersistentData() {
    const std::string& key = GetPersistentDataDictionaryKey();
    if constexpr (std::is_same_v<T, std::string>) {
        if (IsSecret()) {
            if (Preferences::Has(key)) {  // an earlier version kept it in the clear
                Secrets::Set(key, Preferences::Text(key));
                if (Secrets::Flush()) Preferences::Remove(key);
            }
            if (std::string secret = Secrets::Get(key); !secret.empty()) value = secret;
        } else {
            value = Preferences::Text(key, value);
        }
    } else if constexpr (std::is_same_v<T, bool>) {
        value = Preferences::Int(key) != 0;
    } else if constexpr (std::is_same_v<T, int>) {
        value = int(Preferences::Int(key, -1));
    } else if constexpr (std::is_same_v<T, float>) {
        value = float(Preferences::Number(key, -1));
    } else {
        value = Empty();
        std::string text = Preferences::Text(key);
        if (text.empty()) return;
        try {
            if constexpr (std::is_same_v<T, std::int64_t>)
                value = Whole<T>(text);
            else if (Json json = Json::Parse(text); !json.IsNull())
                Read(json, value);
        } catch (const std::exception& e) {
            engine::errorLog("stored data '" + key + "' can't be read: " + e.what());
        }
    }
}

template <class T> Json ValueField<T>::GetValue() const { return Written(value); }

template <class T> void ListDataField<T>::SetValue(const std::vector<T>& items) {
    for (auto& item : std::vector<T>(items))
        if (std::find(value.begin(), value.end(), item) == value.end()) value.push_back(item);
    this->Changed();
}

template <class T> void ListDataField<T>::RemoveValue(const T& item) {
    if (auto found = std::find(value.begin(), value.end(), item); found != value.end()) value.erase(found);
    this->WritePersistentData();
}

template <class T> void ListDataField<T>::MoveItemOfIndexToFront(std::size_t index) {
    T item = value.at(index);
    value.erase(value.begin() + std::ptrdiff_t(index));
    value.insert(value.begin(), std::move(item));
    this->WritePersistentData();
}

template class ValueField<std::string>;
template class ValueField<int>;
template class ValueField<float>;
template class ValueField<std::int64_t>;
template class ValueField<bool>;
template class ValueField<Json>;
template class ValueField<std::map<int, bool>>;
template class ValueField<std::vector<std::string>>;
template class ValueField<std::vector<int>>;
template class ValueField<std::vector<Json>>;
template class ListDataField<std::string>;
template class ListDataField<int>;
template class ListDataField<Json>;

}  // namespace foundation
