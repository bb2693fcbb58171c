#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/kernel/json.h"

namespace foundation {

/// The member's name is the first part of every stored key.
enum class DataFieldCategory {
    MetaData,
    CoreAuth,
    Profile,
    Match,
    ServerMetaData,
    Feature,
    Flags,
    Default,
    Social,
    Group,
    ZarinPal,
    FallbackMarket,
};

/// What sets an item apart from the usual one, which is stored on each change and ends when the player's data are
/// wiped.
enum DataFieldRule : unsigned {
    kUsual = 0,
    kNotStored = 1,
    kNotWiped = 2,     // outlives the wipe of all data
    kReadOnly = 4,     // what an earlier version stored is read at the start; changes are not stored
    kSecret = 8,       // a credential: kept in protected storage, never printed
    kPerAccount = 16,  // ends with the account, although its category doesn't
    kPerDevice = 32,   // outlives the account, although its category doesn't
};

/// One item of the player's data on this device. Read its `value`; change it with SetValue, which also stores it.
class DataField {
public:
    DataField(std::string name, DataFieldCategory category, unsigned rules);
    virtual ~DataField() = default;

    const std::string& Name() const { return name_; }
    const std::string& GetPersistentDataDictionaryKey() const { return key_; }
    DataFieldCategory GetFieldCategory() const { return category_; }
    bool IsWipeable() const { return !(rules_ & kNotWiped); }
    /// The categories CoreAuth, Profile, Flags, Match, Social and Group are the account's; a rule makes an exception.
    bool EndsWithAccount() const;
    bool IsPersistent() const { return !(rules_ & (kNotStored | kReadOnly)); }
    bool IsSecret() const { return rules_ & kSecret; }
    bool IsReadAtStart() const { return !(rules_ & kNotStored); }

    virtual void WritePersistentData() const = 0;
    /// Takes what is stored. Where nothing is, a text stays as it is, and all else goes back to its empty value.
    virtual void ReadPersistentData() = 0;
    /// Deletes what is stored; the value in memory stays.
    void WipePersistentData() const;
    /// Deletes it, and begins anew in memory as well.
    virtual void Reset() = 0;
    virtual engine::Json GetValue() const = 0;

private:
    const std::string name_, key_;
    const DataFieldCategory category_;
    const unsigned rules_;
};

/// An item with a value of type T. As long as nothing is known, numbers are -1 and all else is empty or false.
template <class T> class ValueField : public DataField {
public:
    using DataField::DataField;
    static T Empty() {
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>)
            return T(-1);
        else
            return T();
    }

    T value = Empty();
    void SetValue(T to) {
        value = std::move(to);
        Changed();
    }
    /// For numbers that serve as flags which may be unknown: true only for 1.
    bool GetBool() const requires std::is_same_v<T, int>
    {
        return value == 1;
    }

    /// What the item holds at each start, whatever is stored.
    void BeginWith(T first) { value = first_ = std::move(first); }
    void WritePersistentData() const override;
    void ReadPersistentData() override;
    void Reset() override {
        WipePersistentData();
        value = first_;
    }
    engine::Json GetValue() const override;

protected:
    void Changed() const {
        if (IsPersistent()) WritePersistentData();
    }

private:
    T first_ = Empty();
};

/// A list. What changes it is stored at once, for SetValue, ReplaceValue and AddValue only if the item is a stored one.
template <class T> class ListDataField : public ValueField<std::vector<T>> {
public:
    using ValueField<std::vector<T>>::ValueField;
    using ValueField<std::vector<T>>::value;

    /// Adds those items that the list does not hold yet. For a list that comes whole, use ReplaceValue.
    void SetValue(const std::vector<T>& items);
    void ReplaceValue(std::vector<T> items) {
        value = std::move(items);
        this->Changed();
    }
    void AddValue(T item) {
        value.push_back(std::move(item));
        this->Changed();
    }
    void AppendValue(const std::vector<T>& items) {
        value.insert(value.end(), items.begin(), items.end());
        this->WritePersistentData();
    }
    void RemoveValue(const T& item);  // the first that is equal
    void WipeList() {
        value.clear();
        this->WritePersistentData();
    }
    void MoveItemOfIndexToFront(std::size_t index);
};

/// A map of switches by id.
class DictionaryDataField : public ValueField<std::map<int, bool>> {
public:
    using ValueField::ValueField;
    /// Throws for a key that is there already.
    void AppendKeyValue(int key, bool on) {
        if (!value.emplace(key, on).second) throw std::invalid_argument(fmt::format("{} has the key {}", Name(), key));
        Changed();
    }
};

using StringDataField = ValueField<std::string>;
using IntegerDataField = ValueField<int>;
using FloatDataField = ValueField<float>;
using LongDataField = ValueField<std::int64_t>;
using BooleanDataField = ValueField<bool>;
/// A feature's own record, as JSON: `FromJson<Offer>(field.value)`, `field.SetValue(ToJson(offer))`. Null when there is
/// none.
using ClassDataField = ValueField<engine::Json>;

}  // namespace foundation
