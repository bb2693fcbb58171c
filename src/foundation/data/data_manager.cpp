/*
 * Builds the store of typed local data from the rows of the field table. Each row becomes a field
 * object owned by a list in table order, and its address is also filed under the type of a pointer
 * to its name, the key that typed lookup uses. Bulk operations walk the list and pick fields by
 * their rules or by category.
 */
#include "foundation/data/data_manager.h"

#include "engine/kernel/enums.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

// Keeps what lies between the last colon and the closing star: in "foundation::AccessToken*", 24
// characters long, `from` is 12 and the 11 characters of "AccessToken" remain. Without a colon,
// npos + 1 wraps to 0 and the name starts at the front.
template <class Name> std::string NameOf(Name**) {
    std::string name = engine::TypeName(typeid(Name*));  // "foundation::AccessToken*"
    std::size_t from = name.rfind(':') + 1;
    return name.substr(from, name.size() - 1 - from);
}
template <Loaned kind> std::string NameOf(LoanInventoryItems<kind>**) {
    return "LoanInventoryItems`1[Features.Inventory.App.Domain.Model." + engine::EnumName(kind) + "]";
}

}  // namespace

template <class Name, class Kind, DataFieldCategory category, unsigned rules, auto... first>
void DataManager::Add(FieldRow<Name, Kind, category, rules, first...>) {
    auto field = std::make_unique<Kind>(NameOf(static_cast<Name**>(nullptr)), category, rules);
    if (field->IsReadAtStart()) field->ReadPersistentData();
    (field->BeginWith(decltype(field->value)(first)), ...);
    // The address is taken before the move empties `field`. It stays valid as the list grows,
    // because the object itself doesn't move.
    byName_[typeid(Name*)] = field.get();
    fields_.push_back(std::move(field));
}

template <class... Rows> void DataManager::AddAll(FieldTable<Rows...>*) {
    (void)std::initializer_list<int>{(Add(Rows()), 0)...};  // a fold takes no more than 256
}

DataManager::DataManager() { AddAll(static_cast<DataFields::All*>(nullptr)); }

std::vector<DataField*> DataManager::GetFieldsOfCategory(DataFieldCategory category) {
    std::vector<DataField*> found;
    for (auto& field : fields_)
        if (field->GetFieldCategory() == category) found.push_back(field.get());
    return found;
}

void DataManager::WipeAllPersistentData() {
    for (auto& field : fields_)
        if (field->IsWipeable()) field->WipePersistentData();
}
void DataManager::WipePersistentDataOfCategory(DataFieldCategory category) {
    for (auto* field : GetFieldsOfCategory(category))
        field->WipePersistentData();
}
void DataManager::ReadFieldsDataOfCategory(DataFieldCategory category) {
    for (auto* field : GetFieldsOfCategory(category))
        field->ReadPersistentData();
}
void DataManager::ResetAll() {
    for (auto& field : fields_)
        if (field->IsWipeable()) field->Reset();
}
void DataManager::ResetAccountData() {
    for (auto& field : fields_)
        if (field->EndsWithAccount()) field->Reset();
}

void DataManager::PrintAllFields() {
    std::string text = "DATA FIELDS: \n\n";
    // Compared by address below, so this item is masked whatever its own rules say.
    const DataField* matchToken = &GetFieldOfType<ClientGuid>();  // whoever knows it can act in the player's match
    for (auto& field : fields_) {
        const bool hidden = field->IsSecret() || field.get() == matchToken;
        text += field->Name() + ":\n" + (hidden ? "<hidden>" : field->GetValue().Text()) + "\n\n";
    }
    LogInfo(text);
}

}  // namespace foundation
