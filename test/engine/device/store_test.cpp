/*
 * Checks that preferences and secrets survive restarts, killed writers, full disks and damaged
 * files. The tests change values through Preferences and Secrets, spoil the files behind their
 * backs with WriteAll, and call Reload to stand for a restart. What counts is which copy is read
 * afterwards: the current file, the one before it, or none. Errors are collected by the fixture,
 * and TakeErrors empties that list, so counts hold for the steps since the last call.
 */
#include <sys/prctl.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <sstream>

#include "engine/device/store.h"
#include "test/support/full_disk.h"
#include "test/support/game_test.h"

namespace engine {
namespace {
namespace fs = std::filesystem;

// A file that can't be opened reads as an empty text.
std::string ReadAll(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}
void WriteAll(const fs::path& path, std::string_view text) { std::ofstream(path, std::ios::binary) << text; }

struct StoreTest : test::GameTest {
    fs::path Preferred() { return Folders::Persistent() / "preferences.json"; }
    fs::path SecretFile() { return Folders::Persistent() / "secrets"; }
};

TEST_F(StoreTest, ValuesOfEachKindOutliveARestart) {
    EXPECT_EQ(Preferences::Int("coins", 5), 5);
    Preferences::Set("name", "سارا \"x\"\n");
    // Needs more than 32 bits.
    Preferences::Set("coins", std::int64_t(1) << 60);
    Preferences::Set("volume", 1.0);
    Preferences::Set("seen", true);
    Preferences::Set("gone", 1);
    Preferences::Remove("gone");
    // There is no Flush before this, so Reload itself must not lose changes that are still
    // waiting.
    Preferences::Reload();
    EXPECT_EQ(Preferences::Text("name"), "سارا \"x\"\n");
    EXPECT_EQ(Preferences::Int("coins"), std::int64_t(1) << 60);
    EXPECT_EQ(Preferences::Number("volume"), 1.0);
    // A bool can be read as a number, but a number asked for as text gives the fallback, as the
    // last check shows.
    EXPECT_EQ(Preferences::Int("seen"), 1);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::Text("coins", "other kind"), "other kind");
}

TEST_F(StoreTest, OnlyTheOwnerCanReadWhatIsStored) {
    Preferences::Set("phone", "0912");
    Preferences::Flush();
    fs::permissions(Preferred(), fs::perms(0644));  // as an older version left it
    // The second write has to narrow the rights again: 0644 lets everybody read, 0600 only the
    // owner.
    Preferences::Set("phone", "0935");
    Preferences::Flush();
    Secrets::Set("token", "x");
    Secrets::Flush();
    for (auto& file : fs::recursive_directory_iterator(Folders::Persistent()))
        if (file.is_regular_file()) EXPECT_EQ(file.status().permissions(), fs::perms(0600)) << file.path();
}

TEST_F(StoreTest, FoldersFollowTheSystemsChoice) {
    auto own = Folders::Persistent(), cache = Folders::Cache();
    // Empty paths hand the choice back to the environment. The test's own folders are put back at
    // the end.
    Folders::Set({}, {});
    setenv("XDG_DATA_HOME", "/chosen", 1);
    // A relative path is passed over in favor of .cache in the home folder.
    setenv("XDG_CACHE_HOME", "not/absolute", 1);
    EXPECT_EQ(Folders::Persistent(), "/chosen/gloamtide");
    EXPECT_TRUE(Folders::Cache().string().ends_with("/.cache/gloamtide")) << Folders::Cache();
    unsetenv("XDG_DATA_HOME");
    unsetenv("XDG_CACHE_HOME");
    Folders::Set(own, cache);
}

TEST_F(StoreTest, ChangesReachTheDiskByThemselves) {
    Preferences::Set("a", 1);
    // Nobody calls Flush here; the write has to come while the loop runs.
    EXPECT_TRUE(RunUntil([&] { return fs::exists(Preferred()); }, test::kHoldClock));
}

/// Another process writes two files in turn without end and is killed at any moment.
TEST_F(StoreTest, AKilledWriterLeavesAWholeFile) {
    // Different lengths and digits: a cut file or a mix of both equals neither text.
    std::string one(200'000, '1'), two(300'000, '2');
    auto path = Folders::Persistent() / "record";
    for (int round = 0; round < 12; ++round) {
        // Otherwise the wait below could end on the file of the last round, before this writer has
        // done anything.
        fs::remove(path);
        pid_t writer = fork();
        if (writer == 0) {
            // The child loops forever, so it must die with the test process should that end early.
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            for (;;) {
                WriteFileSafely(path, one);
                WriteFileSafely(path, two);
            }
        }
        EXPECT_TRUE(RunUntil([&] { return fs::exists(path); }, test::kHoldClock));
        // From 0 to 1430 microseconds over the twelve rounds, so that the kill falls on different
        // moments of a write.
        usleep(useconds_t(130 * round));
        kill(writer, SIGKILL);
        // Reaps the child, so the file is read only after its last write has ended.
        waitpid(writer, nullptr, 0);
        std::string left = ReadAll(path);
        EXPECT_TRUE(left == one || left == two) << left.size();
    }
}

TEST_F(StoreTest, AFileThatACrashLeftBrokenIsKeptAsideAndTheOneBeforeIsUsed) {
    // An empty file, one cut short, one of zero bytes, and valid JSON that isn't a map.
    for (std::string broken :
         {std::string(), std::string("{\"level\": 2"), std::string(40, '\0'), std::string("[1]")}) {
        Preferences::Clear();
        Preferences::Set("level", 1);
        Preferences::Flush();
        // The second Flush turns the file with level 1 into the one before. With the current file
        // broken, 1 is therefore the right answer and not 2.
        Preferences::Set("level", 2);
        Preferences::Flush();
        WriteAll(Preferred(), broken);
        WriteAll(Preferred().string() + ".new", "{\"lev");  // a write that never ended
        Preferences::Reload();
        EXPECT_EQ(Preferences::Int("level"), 1);
        EXPECT_EQ(ReadAll(Preferred().string() + ".broken"), broken);
        EXPECT_EQ(TakeErrors().size(), 1u);

        Preferences::Reload();  // nothing was changed since: still the old one
        EXPECT_EQ(Preferences::Int("level"), 1);
        Preferences::Set("level", 3);
        Preferences::Reload();
        EXPECT_EQ(Preferences::Int("level"), 3);
    }
}

TEST_F(StoreTest, AFullDiskIsAnErrorAndLosesNothing) {
    Preferences::Set("old", 1);
    ASSERT_TRUE(Preferences::Flush());
    std::string before = ReadAll(Preferred());
    {
        test::FullDisk full;
        Preferences::Set("text", std::string(100, 'x'));
        EXPECT_FALSE(Preferences::Flush());
        // A failed write leaves the value in memory, and it stays due: the Flush after the disk
        // has room again writes it.
        EXPECT_EQ(Preferences::Text("text").size(), 100u);
        loop.Frame();
        auto logged = TakeErrors();
        ASSERT_GE(logged.size(), 1u);
        EXPECT_NE(logged[0].find("preferences.json"), std::string::npos) << logged[0];
    }
    EXPECT_EQ(ReadAll(Preferred()), before);
    EXPECT_FALSE(fs::exists(Preferred().string() + ".new"));
    EXPECT_TRUE(Preferences::Flush());
    Preferences::Reload();
    EXPECT_EQ(Preferences::Text("text").size(), 100u);
}

TEST_F(StoreTest, SecretsAreUnreadableToOthers) {
    Secrets::Set("token", "top-secret-token");
    ASSERT_TRUE(Secrets::Flush());
    // Looking for "token" covers both the name and the value, since "top-secret-token" contains it
    // too.
    for (auto& path : {SecretFile(), Folders::Keys() / "secrets.key"}) {
        struct stat info{};
        ASSERT_EQ(stat(path.c_str(), &info), 0) << path;
        EXPECT_EQ(info.st_mode & 0777, 0600u) << path;
        EXPECT_EQ(ReadAll(path).find("token"), std::string::npos);
    }
    Secrets::Reload();
    EXPECT_EQ(Secrets::Get("token"), "top-secret-token");
}

TEST_F(StoreTest, ADamagedFileDoesNotBringRemovedSecretsBack) {
    Secrets::Set("token", "top-secret");
    Secrets::Set("other", "stays");
    Secrets::Flush();
    // The copy kept beside the file must not be the one of the first Flush, which still held the
    // token. "other" has to come back from a copy nonetheless.
    Secrets::Remove("token");
    Secrets::Flush();
    WriteAll(SecretFile(), "damaged");
    Secrets::Reload();
    EXPECT_EQ(Secrets::Get("token"), "");
    EXPECT_EQ(Secrets::Get("other"), "stays");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(StoreTest, SecretsWithAWrongKeyOrAChangedByteAreLostButNotTheGame) {
    auto spoilKey = [&] { WriteAll(Folders::Keys() / "secrets.key", std::string(32, 'k')); };
    auto shortenKey = [&] { WriteAll(Folders::Keys() / "secrets.key", "k"); };
    auto changeByte = [&] {
        auto bytes = ReadAll(SecretFile());
        // Flips a single bit of the last byte. The file must not be empty, which the Flush before
        // each call sees to.
        bytes.back() ^= 1;
        WriteAll(SecretFile(), bytes);
    };
    for (auto& spoil : std::vector<std::function<void()>>{spoilKey, shortenKey, changeByte}) {
        fs::remove(SecretFile().string() + ".previous");
        Secrets::Set("token", "top-secret");
        Secrets::Flush();
        // With an older copy at hand the reload could recover, and the loss would not be tested.
        fs::remove(SecretFile().string() + ".previous");
        spoil();
        Secrets::Reload();
        EXPECT_EQ(Secrets::Get("token"), "");
        auto logged = TakeErrors();
        ASSERT_EQ(logged.size(), 1u);
        // The log may tell of the loss but must not show the secret.
        EXPECT_EQ(logged[0].find("top-secret"), std::string::npos);
        // The store has to work again at once, even after its key was spoiled.
        Secrets::Set("token", "new");
        Secrets::Reload();
        EXPECT_EQ(Secrets::Get("token"), "new");
    }
}

}  // namespace
}  // namespace engine
