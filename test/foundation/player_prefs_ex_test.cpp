/*
 * Checks the scrambling of stored preferences and files, and the hashes and key values it is built
 * on. The first test works on fixed inputs without the fixture. The others write through
 * PlayerPrefsEx and then look at the raw store, to see that the stored form differs while reading
 * gives back the original.
 */
#include "foundation/data/player_prefs_ex.h"

#include "engine/device/store.h"
#include "foundation/data/md5_hasher.h"
#include "foundation/data/security_core.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

using namespace PlayerPrefsEx;
using ScrambledPreferences = test::GameTest;

TEST(SecurityCore, DerivesItsValuesFromTheOptions) {
    const security::Core core({.cryptokey = "AB", .salt = "c", .hashSalt = false, .valueKeySeed = 1}, "ab");
    // The device id is the upper-case MD5 of "ab" followed by the salt "c", so it matches the hash
    // of "abc" below.
    EXPECT_EQ(core.DeviceId, "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(core.Salt, "c");
    // Each character doubles the value and adds its code: 1 * 2 + 65 = 67, then 67 * 2 + 66 = 200.
    EXPECT_EQ(core.ValueKey, (1 * 2 + 'A') * 2 + 'B');
    // A character outside ASCII is hashed as "?", and the second argument is appended to the
    // first.
    EXPECT_EQ(security::Core::ComputeMD5("aس", ""), security::Core::ComputeMD5("a", "?"));
    std::istringstream stream("abc");
    EXPECT_EQ(MD5Hasher::GetHash(stream), "900150983cd24fb0d6963f7d28e17f72");
}

TEST_F(ScrambledPreferences, NamesAndTextsAreNotStoredInTheClear) {
    // Bytes are added to the repeating key modulo 256: ff + 02 wraps to 01, 01 + 03 = 04, 02 + 02
    // = 04.
    EXPECT_EQ(Encrypt("\xff\x01\x02", "\x02\x03"), "\x01\x04\x04");
    EXPECT_EQ(Decrypt("\x01\x04\x04", "\x02\x03"), "\xff\x01\x02");
    EXPECT_THROW(Encrypt("a", ""), std::invalid_argument);

    SetInt("level", 5);
    SetFloat("volume", 0.5f);
    SetString("name", "سارا");
    EXPECT_FALSE(engine::Preferences::Has("level"));
    // For a number the name is scrambled but the value is stored as it is.
    EXPECT_EQ(engine::Preferences::Int(EncryptString("level")), 5);
    EXPECT_NE(engine::Preferences::Text(EncryptString("name")), "سارا");
    EXPECT_EQ(GetInt("level", 0), 5);
    EXPECT_EQ(GetFloat("volume", 0), 0.5f);
    EXPECT_EQ(GetString("name", ""), "سارا");
    // The fallback is returned untouched; decoding it like a stored text would fail.
    EXPECT_EQ(GetString("missing", "not Base64"), "not Base64");
}

TEST_F(ScrambledPreferences, FilesComeBackUntilTheyAreCleared) {
    const std::vector<std::string> friends{"Sara", "Omid"};
    Serialize("lists/friends", friends);
    EXPECT_EQ(LoadData("lists/friends.pluvet").value().find("Sara"), std::string::npos);
    EXPECT_EQ(Deserialize<std::vector<std::string>>("lists/friends"), friends);
    ClearData();
    EXPECT_TRUE(Deserialize<std::vector<std::string>>("lists/friends").empty());
}

}  // namespace
}  // namespace foundation
