/*
 * Keeps unsent input as one JSON object per account in the preferences, with a member for each
 * subject. Reads go through a parsed copy that is renewed when the stored text differs; writes
 * change a copy of it and store the whole object again. Text inputs are tied to a subject by a
 * component on their node, which saves each change and lets a sent text be cleared from the fields
 * that show it.
 */
#include "foundation/data/drafts.h"

#include "engine/device/store.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"

using engine::Json;
using engine::Preferences;

namespace foundation {
namespace {

constexpr std::size_t kMostDrafts = 100;  // of an account; the oldest go first

std::string MyId() {
    auto* data = ServiceLocator::IsInited() ? ServiceLocator::TryFind<DataManager>() : nullptr;
    return data ? data->GetFieldOfType<ID>().value : "";
}

std::string StoreKey() { return "Drafts " + MyId(); }

/// What is stored, read anew only when it has changed.
struct ReadDrafts final : StateService<ReadDrafts> {
    // The text that `drafts` was parsed from. Comparing text also covers a change of account,
    // since equal texts mean equal drafts.
    std::string text;
    Json drafts = Json::Object();
};

/// By what they are about, the latest last.
const Json& StoredDrafts() {
    ReadDrafts& read = ReadDrafts::Get();
    std::string text = Preferences::Text(StoreKey());
    if (text == read.text) return read.drafts;
    const auto drafts = Json::TryParse(text);
    // Text that doesn't parse to an object counts as no drafts; it is remembered too, so it isn't
    // parsed again on each call.
    read.drafts = drafts && drafts->IsMap() ? *drafts : Json::Object();
    read.text = std::move(text);
    return read.drafts;
}

bool IsEmpty(const Json& draft) {
    return draft.IsNull() || (draft.IsString() && draft.String().empty()) || (draft.IsList() && draft.Size() == 0);
}

/// Lies beside a text input.
struct TypedDraft final : engine::Component {
    static const engine::TypeOf<TypedDraft> type;
    std::string about;
};
const engine::TypeOf<TypedDraft> TypedDraft::type{"Foundation.TypedDraft", {}};

}  // namespace

void KeepDraft(const std::string& about, Json draft) {
    if (MyId().empty()) return;
    if (IsEmpty(draft)) draft = {};
    if (StoredDrafts()[about] == draft) return;
    Json drafts = StoredDrafts();
    // Removing first makes Set append the subject at the end, so the front member is the one
    // changed longest ago.
    drafts.Remove(about);
    if (!draft.IsNull()) drafts.Set(about, std::move(draft));
    auto& members = drafts.MutableMembers();
    // A call adds at most one member: 100 drafts and a new subject make 101, and the front one
    // goes.
    if (members.size() > kMostDrafts) members.erase(members.begin());
    if (members.empty())
        Preferences::Remove(StoreKey());
    else
        Preferences::Set(StoreKey(), drafts.Text());
}

Json FindDraft(const std::string& about) { return StoredDrafts()[about]; }

void KeepTyped(engine::TextInput& input, std::string about) {
    auto* typed = input.GetNode().Find<TypedDraft>();
    if (!typed) {
        typed = &input.GetNode().Add<TypedDraft>();
        // Added only along with the component, so repeated calls don't save twice. The handler
        // reads `about` when it runs and so follows a later change of subject.
        input.changed.Add(typed, [typed](const std::string& text) { KeepDraft(typed->about, text); });
    }
    // Must come before Set: if that reports a change, the handler would otherwise store the new
    // text under the old subject.
    typed->about = std::move(about);
    input.Set(DraftOf<std::string>(typed->about));
}

void EndTyped(const std::string& about, const std::string& sent) {
    if (DraftOf<std::string>(about) != sent) return;
    EndDraft(about);
    for (TypedDraft* typed : engine::World::Get().FindAll<TypedDraft>(true))
        if (typed->about == about) typed->GetNode().Find<engine::TextInput>()->Set("");
}

}  // namespace foundation
