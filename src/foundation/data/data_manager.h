#pragma once
#include <typeindex>
#include <unordered_map>

#include "foundation/data/data_fields.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// The one store of typed local data: account, profile, what the server's configuration said, and what was done before.
/// The items are the rows of data_fields.h. What is kept on the device is written on each change and read when the game
/// starts.
///
///     const std::string& token = Data<AccessToken>();     // the value, by the registered store
///     SetData<AccessToken>(fresh);
///     ServiceLocator::Find<DataManager>().GetFieldOfType<Friends>().RemoveValue(7);
class DataManager final : public engine::Object, public Service {
public:
    /// What a name of the table stands for: StringDataField for AccessToken.
    template <class Name>
    using Field = std::remove_reference_t<decltype(DataFields::All::Find(static_cast<Name*>(nullptr)))>;

    DataManager();

    /// The item lives as long as the store: callers may keep the reference.
    template <class Name> Field<Name>& GetFieldOfType() { return static_cast<Field<Name>&>(Look(typeid(Name*))); }
    template <class Name, class V> void SetValueForFieldOfType(V&& value) {
        GetFieldOfType<Name>().SetValue(std::forward<V>(value));
    }

    /// In the order of the table.
    std::vector<DataField*> GetFieldsOfCategory(DataFieldCategory category);
    /// As when the game was new here: nothing stored and nothing in memory, but for what outlives a wipe.
    void ResetAll();
    void ResetAccountData();  // the items that end with the account

    /// Writes all values to the log; credentials are masked.
    void PrintAllFields();

    // Kept for others
    void WipeAllPersistentData();
    void WipePersistentDataOfCategory(DataFieldCategory category);  // also what outlives the wipe of all data
    void ReadFieldsDataOfCategory(DataFieldCategory category);

private:
    DataField& Look(std::type_index name) { return *byName_.at(name); }
    template <class Name, class Kind, DataFieldCategory category, unsigned rules, auto... first>
    void Add(FieldRow<Name, Kind, category, rules, first...>);
    template <class... Rows> void AddAll(FieldTable<Rows...>*);

    std::vector<std::unique_ptr<DataField>> fields_;
    std::unordered_map<std::type_index, DataField*> byName_;
};

/// The value of an item of the registered store, and how to set it.
template <class Name> const auto& Data() { return ServiceLocator::Find<DataManager>().GetFieldOfType<Name>().value; }
template <class Name, class V> void SetData(V&& value) {
    static_assert(
        !requires(DataManager::Field<Name> field) { field.WipeList(); }, "For a list, say ReplaceData or MergeData.");
    ServiceLocator::Find<DataManager>().SetValueForFieldOfType<Name>(std::forward<V>(value));
}
/// Makes a list hold just these items.
template <class Name> void ReplaceData(const decltype(DataManager::Field<Name>::Empty())& items) {
    ServiceLocator::Find<DataManager>().GetFieldOfType<Name>().ReplaceValue(items);
}
/// Adds those items to a list that it does not hold yet.
template <class Name> void MergeData(const decltype(DataManager::Field<Name>::Empty())& items) {
    ServiceLocator::Find<DataManager>().GetFieldOfType<Name>().SetValue(items);
}

}  // namespace foundation
