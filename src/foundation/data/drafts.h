#pragma once
#include "engine/kernel/record.h"
#include "engine/view/text_input.h"

/// What the player has written and neither sent nor given up, by what it is about: "feedback", "group 12". It is stored
/// on this device for the account, so it outlives its popup, a match, a restart and a sign-out.
///
///     foundation::KeepTyped(*inputFeedback, "feedback");  // in OnCreate: shows the draft and keeps what is typed
///     foundation::EndTyped("feedback", text);             // it was sent, also when the popup is gone or open anew
///
/// A form with more than a text keeps a record of its own:
///
///     foundation::KeepDraft("report 12", ToJson(form));
///     const auto form = foundation::DraftOf<Form>("report 12");  // a new Form when there is none
namespace foundation {

/// Without an account it does nothing. An empty text or list ends the draft.
void KeepDraft(const std::string& about, engine::Json draft);
inline void EndDraft(const std::string& about) { KeepDraft(about, {}); }
engine::Json FindDraft(const std::string& about);  // null when there is none

template <class T> T DraftOf(const std::string& about) {
    try {
        if (const engine::Json draft = FindDraft(about); !draft.IsNull()) return engine::FromJson<T>(draft);
    } catch (const engine::JsonError&) {  // from another version
    }
    return T();
}

/// Called again, the field shows and keeps what is about something else. An emptied field ends its draft.
void KeepTyped(engine::TextInput& input, std::string about);
/// That text was sent: it also leaves the field that shows it. What the player has written instead meanwhile stays.
void EndTyped(const std::string& about, const std::string& sent);

}  // namespace foundation
