// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/record.h"

/// Preferences and files with scrambled names and contents. This only hides them from a casual look: credentials belong
/// in engine::Secrets.
namespace foundation::PlayerPrefsEx {

// Add the key's bytes to the data's, or subtract them. They throw for an empty key.
std::string Encrypt(std::string data, std::string_view key);
std::string Decrypt(std::string data, std::string_view key);
/// Scrambled with the build's key, as Base64.
std::string EncryptString(const std::string& value);
/// Throws for a text that is not Base64.
std::string DecryptString(const std::string& value);

// Of numbers only the key is scrambled.
void SetInt(const std::string& key, int value);
int GetInt(const std::string& key, int defaultValue);
void SetFloat(const std::string& key, float value);
float GetFloat(const std::string& key, float defaultValue);
void SetString(const std::string& key, const std::string& value);
std::string GetString(const std::string& key, const std::string& defaultValue);

// Plain files; `path` is relative to the persistent folder. Failures are logged.
void SaveData(const std::string& path, std::string_view bytes);
std::optional<std::string> LoadData(const std::string& path);

// Records as scrambled files named KEY.pluvet.
void SaveJson(const std::string& key, const engine::Json& value);
engine::Json LoadJson(const std::string& key);  // null when the file is missing or damaged
template <class T> void Serialize(const std::string& key, const T& value) { SaveJson(key, engine::ToJson(value)); }
template <class T> T Deserialize(const std::string& key) {
    const engine::Json stored = LoadJson(key);
    return stored.IsNull() ? T() : engine::FromJson<T>(stored);
}

/// Empties the persistent folder and the cache folder.
void ClearData();

}  // namespace foundation::PlayerPrefsEx
