#pragma once
#include "engine/device/store.h"
#include "foundation/data/data_manager.h"

namespace shop::payment {

/// Notes on purchases that a restart must not lose. Each account has its own, which outlive a sign-out.
class StoredNotes {
public:
    explicit StoredNotes(const std::string& name) : key_(name + "_" + foundation::Data<foundation::ID>()) {}

    engine::Json Load() const {
        return engine::Json::TryParse(engine::Preferences::Text(key_)).value_or(engine::Json::Object());
    }
    void Set(const std::string& purchase, engine::Json note) {
        engine::Json notes = Load();
        notes.Set(purchase, std::move(note));
        Save(notes);
    }
    void Remove(const std::string& purchase) {
        engine::Json notes = Load();
        if (!notes.Has(purchase)) return;
        notes.Remove(purchase);
        Save(notes);
    }

private:
    void Save(const engine::Json& notes) {
        engine::Preferences::Set(key_, notes.Text());
        engine::Preferences::Flush();
    }

    std::string key_;
};

}  // namespace shop::payment
