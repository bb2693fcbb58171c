/*
 * Checks sound packs from catalogue to playback: List gives the service a catalogue, Serve puts
 * zips on the scripted server, and Fetch waits for a pack to be downloaded and installed. Store
 * tests call Install directly and compare the files on disk; the others go through the service and
 * count requests. Restart stands for a new start of the app: what is on disk stays, while the
 * catalogue has to be listed again.
 */
#include <gmock/gmock.h>

#include "assets/sound_packs/sound_pack_playback.h"
#include "assets/sound_packs/sound_pack_store.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/strings.h"
#include "foundation/settings/restriction_service.h"
#include "test/assets/assets_test.h"
#include "test/assets/packs.h"

using namespace assets;
using foundation::ServiceLocator;
using test::Zip;
using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;
namespace fs = std::filesystem;

namespace {

struct SoundPacksTest : test::AssetsTest {
    SoundPackService& Packs() { return ServiceLocator::Find<SoundPackService>(); }
    SoundPackPlayback& Playback() { return ServiceLocator::Find<SoundPackPlayback>(); }
    static std::string Wav() { return engine::Resources::Text("sounds/tab.wav"); }

    // The preview address has a capital extension and a query, so the stored name, such as
    // old.wav, shows that both are dealt with. A new version makes an installed pack out of date.
    void List(const std::vector<std::string>& ids, int version = 1) {
        engine::Json packs = engine::Json::Array();
        for (auto& id : ids)
            packs.Add({{"id", id},
                       {"version", version},
                       {"preview", "http://a.example/" + id + ".WAV?x=1"},
                       {"content", {{"url", "http://a.example/" + id + ".zip"}}}});
        Packs().SetRemoteEntries({{"packs", packs}});
    }
    void Serve(const std::string& id, const test::Files& files, double delay = 0) {
        http.On("GET", "/" + id + ".zip", {.body = Zip(files), .delay = delay});
    }
    bool Fetch(const std::string& id) { return Result(Packs().Prefetch(id, DownloadPriority::Icon)); }
    // With "built_in" as the game's own clip, the result shows whether a pack added to the line,
    // replaced it or left it alone.
    Clips Line(const std::string& key) { return Playback().ClipsFor(key, {"built_in"}); }

    std::vector<std::string> Stored() const {
        std::vector<std::string> files;
        for (auto& file : fs::recursive_directory_iterator(root))
            if (file.is_regular_file()) files.push_back(fs::relative(file.path(), root));
        // Folders are walked in no fixed order, so the list is sorted to be comparable. Empty
        // folders don't show up in it.
        std::ranges::sort(files);
        return files;
    }

    // Must stay above store, which is built from it.
    const fs::path root = engine::Folders::Persistent() / "SoundPacks";
    const SoundPackStore store{root};
};

}  // namespace

TEST_F(SoundPacksTest, OnlyRecordingsInFoldersAreInstalled) {
    const std::string zip = Zip({{"AskDoctor/a.mp3", "1"},
                                 {"askdoctor/A.mp3", "2"},
                                 {"AskDoctor/b.OGG", "3"},
                                 {"Voices/StartNight/x.wav", "4"},
                                 {"top.mp3", ""},
                                 {"AskDoctor/notes.txt", ""},
                                 {".hidden/a.mp3", ""},
                                 {" .. /a.mp3", ""},
                                 {"__MACOSX/AskDoctor/._a.mp3", ""}});
    EXPECT_EQ(store.Install("a/b", "s", zip), 4);
    EXPECT_THAT(Stored(), ElementsAre("a_b/.stamp", "a_b/AskDoctor/A_2.mp3", "a_b/AskDoctor/a.mp3",
                                      "a_b/AskDoctor/b.OGG", "a_b/StartNight/x.wav"));
    EXPECT_THAT(store.Files("a/b", "STARTNIGHT"), ElementsAre(EndsWith("x.wav")));
    EXPECT_TRUE(store.IsReady("a/b", ""));
    EXPECT_FALSE(store.IsReady("a/b", "other"));

    const auto before = Stored();
    // Half a zip lacks the directory at its end, and the next one points out of the pack. Both
    // must throw before the installed pack is touched, so files and stamp stay as they were.
    EXPECT_ANY_THROW(store.Install("a/b", "t", zip.substr(0, zip.size() / 2)));
    EXPECT_ANY_THROW(store.Install("a/b", "t", Zip({{"../AskDoctor/a.mp3", ""}})));
    EXPECT_EQ(Stored(), before);
    EXPECT_TRUE(store.IsReady("a/b", "s"));
}

TEST_F(SoundPacksTest, AnIdCanNotNameAnotherFolder) {
    const std::string zip = Zip({{"Line/a.mp3", "1"}});
    store.Install("good", "s", zip);
    store.WritePreview("good", "s", "1", ".mp3");
    const auto before = Stored();
    // Beside the packs, the root holds _previews and the ".unpacking" folders of unfinished
    // installs. Ids that would land there, in the root itself or above it are refused, whatever
    // their case or outer spaces.
    const std::vector<std::string> bad{".", "..", " .. ", "_previews", "_PREVIEWS", "good.unpacking", "", " "};
    for (auto& id : bad) {
        EXPECT_THROW(store.Install(id, "s", zip), std::invalid_argument) << id;
        EXPECT_THAT(store.Keys(id), IsEmpty()) << id;
    }
    EXPECT_EQ(Stored(), before);
    List(bad);
    EXPECT_THAT(Packs().CatalogIds(), IsEmpty());
}

TEST_F(SoundPacksTest, WhatTheCatalogueDropsIsDeleted) {
    for (auto id : {"x", "z"}) {
        store.Install(id, "s", Zip({}));
        store.WritePreview(id, "s", "1", ".mp3");
    }
    store.WritePreview("x", "t", "2", ".ogg");
    fs::copy(root / "x", root / "x.unpacking");
    // An empty catalogue deletes nothing. Seven files stay: three stamps, for x, z and
    // x.unpacking, and two preview files each for x and z, since x.ogg took the place of x.mp3.
    List({});
    test::RunFor(0.1);
    EXPECT_EQ(Stored().size(), 7u);
    // "x" and "X" are one pack and the later spelling wins. The files of x therefore stay, while z
    // and the unfinished copy go.
    List({"x", "y", "X"});
    test::RunFor(0.1);
    EXPECT_THAT(Packs().CatalogIds(), ElementsAre("y", "X"));
    EXPECT_THAT(Stored(), ElementsAre("_previews/x.ogg", "_previews/x.src", "x/.stamp"));
}

TEST_F(SoundPacksTest, APackIsDownloadedOnceForEachVersion) {
    Serve("old", {{"CityWin/1.wav", Wav()}}, 1);
    List({"old"});
    auto first = Packs().Prefetch("old", DownloadPriority::Icon);
    // Asked for while the first download is still running, with other case and spaces: both calls
    // have to share one request.
    EXPECT_TRUE(Fetch(" OLD "));
    EXPECT_TRUE(Result(first));
    Restart();
    List({"old"});
    EXPECT_THAT(Packs().Keys("old"), ElementsAre("CityWin"));
    EXPECT_EQ(http.calls.size(), 1u);

    List({"old"}, 2);
    // Version 2 hides the stored pack at once, before anything new is fetched.
    EXPECT_THAT(Packs().Keys("old"), IsEmpty());
    auto overtaken = Packs().Prefetch("old", DownloadPriority::Icon);
    // The catalogue moves on while version 2 is downloading, so that download must end as false
    // and not pass for version 3.
    List({"old"}, 3);
    EXPECT_FALSE(Result(overtaken));
    EXPECT_TRUE(Fetch("old"));
}

TEST_F(SoundPacksTest, OneThatUnpacksToTooMuchIsDownloadedTwice) {
    // 65 MiB of one letter pack down far enough to fit into the 1 MiB that Zip reads back.
    Serve("bomb", {{"CityWin/1.wav", std::string(65u << 20, 'x')}}, 1);
    for (int start = 0; start < 3; ++start) {
        List({"bomb"});
        EXPECT_FALSE(Fetch("bomb"));
        Restart();
    }
    // Failures are counted across restarts: the first two starts download the pack, the third
    // doesn't ask again.
    EXPECT_EQ(http.calls.size(), 2u);
}

TEST_F(SoundPacksTest, AnErrorPageIsTriedThreeTimes) {
    http.others = {.body = "<html>"};
    List({"old"});
    const double start = loop.real.now;
    EXPECT_FALSE(Fetch("old"));
    // Two pauses lie between three tries; together they take about 8 s.
    EXPECT_NEAR(loop.real.now - start, 8, 0.3);
    EXPECT_EQ(Result(Packs().LoadPreview("old")), "");
    // Three requests for the zip and three for the preview.
    EXPECT_EQ(http.calls.size(), 6u);
    EXPECT_EQ(TimesLogged("gave up on old"), 1);

    http.others = {.body = Wav()};
    EXPECT_THAT(Result(Packs().LoadPreview("old")), EndsWith("_previews/old.wav"));
    EXPECT_THAT(Result(Packs().LoadPreview("old")), EndsWith("_previews/old.wav"));
    // Only one more: a failed preview may be asked for again at once, and the second call finds
    // the file on disk.
    EXPECT_EQ(http.calls.size(), 7u);
}

TEST_F(SoundPacksTest, TheSelectionIsStoredAndOnlyItAndTheDefaultPackAreFetched) {
    Restart(Prefetching::On);
    http.others = {.body = Zip({})};
    int changes = 0;
    Packs().SelectionChanged.Add(&Packs(), [&] { ++changes; });
    Packs().Select(" old ");
    // The same pack in another spelling, so no change is announced; the two counted at the end are
    // to "old" and back to the default.
    Packs().Select("OLD");
    EXPECT_EQ(engine::Preferences::Text("SelectedSoundPack"), "old");
    List({"old", "young", "default"});
    test::RunFor(10);
    EXPECT_TRUE(Packs().IsReady("old") && Packs().IsReady("default"));
    EXPECT_EQ(http.calls.size(), 2u);
    Packs().Select(" Default ");
    // The default pack is stored as no preference at all.
    EXPECT_FALSE(engine::Preferences::Has("SelectedSoundPack"));
    EXPECT_EQ(changes, 2);
}

// The restriction has to hold on every path to a download: the catalogue, a selection, the start
// of a match and a direct fetch. It is logged once, not once for each refusal.
TEST_F(SoundPacksTest, ABuildWithoutANarratorDownloadsNothing) {
    struct Restricted final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    ServiceLocator::Register(engine::Make<Restricted>());
    List({"old", "default"});
    Packs().Select("old");
    Playback().BeginMatch();
    EXPECT_FALSE(Fetch("old"));
    EXPECT_FALSE(Fetch("default"));
    EXPECT_THAT(http.calls, IsEmpty());
    EXPECT_EQ(TimesLogged("no narrator in this build"), 1);
}

TEST_F(SoundPacksTest, TheDefaultPackAddsToALineUntilTheSelectedOneReplacesIt) {
    Serve("default", {{"AskDoctor/d.wav", Wav()}, {"AskDoctor/broken.wav", "noise"}});
    Serve("old", {{"askdoctor/1.wav", Wav()}, {"askdoctor/2.wav", Wav()}, {"EndOfTurn/broken.wav", "noise"}}, 5);
    List({"old", "default"});
    Packs().Select("old");
    Playback().BeginMatch();
    Packs().Select("default");  // counts from the next match on
    test::RunFor(1);
    // After 1 s only the default pack is there. It adds to the built-in clip, and its broken file
    // is left out.
    EXPECT_THAT(Line("AskDoctor"), ElementsAre("built_in", EndsWith("d.wav")));
    EXPECT_THAT(Line("CityWin"), ElementsAre("built_in"));

    test::RunFor(5);
    // The selected pack, 5 s on its way, now replaces both. A line it has no folder for falls
    // silent, but a line whose only recording is broken keeps the built-in clip.
    EXPECT_THAT(Line("AskDoctor"), ElementsAre(EndsWith("1.wav"), EndsWith("2.wav")));
    EXPECT_THAT(Line("CityWin"), IsEmpty());
    EXPECT_THAT(Line("EndOfTurn"), ElementsAre("built_in"));

    Playback().BeginMatch();
    // Clips that finish loading after the match has ended must not be used.
    Playback().EndMatch();  // while it loads
    test::RunFor(1);
    EXPECT_THAT(Line("AskDoctor"), ElementsAre("built_in"));
}
