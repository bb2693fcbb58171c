#pragma once
#include "foundation/util/json_getters.h"

namespace account {

/// Reads a player's object. A member that makes no sense counts as missing: one odd value must not keep the player out.
struct LenientReader {
    const engine::Json& from;

    LenientReader In(const char* key) const { return {from[key]}; }
    std::string Text(const char* key, const char* missing = "") const {
        return foundation::NodeJsonExtention::GetString(from, key, missing);
    }
    int Int(const char* key, int missing = 0) const { return Try(foundation::NodeJsonExtention::GetInt, key, missing); }
    bool Bool(const char* key, bool missing = false) const {
        return Try(foundation::NodeJsonExtention::GetBoolean, key, missing);
    }

private:
    template <class F, class T> T Try(F get, const char* key, T missing) const {
        try {
            return get(from, key, missing);
        } catch (const engine::JsonError&) {
            return missing;
        }
    }
};

}  // namespace account
