/*
 * Checks how texts are found, filled in and switched between Persian and English, and that the
 * game's own tables agree in both languages. The fixture writes small tables into the cache
 * folder, adds that folder as a resource root and loads them. Loading ends only while the loop
 * runs, so a test that writes more tables must call Load again before it asks for them. The last
 * two tests skip the fixture's tables and compare the real ones.
 */
#include "engine/device/texts.h"

#include <fstream>

#include "engine/kernel/placeholders.h"
#include "engine/kernel/resources.h"
#include "test/support/game_test.h"
#include "test/support/temp_folders.h"

namespace engine {
namespace {

struct TextsTest : test::GameTest {
    TextsTest() {
        // A root of its own that goes with the test's folders; the tables are read anew each time.
        Write("fa/texts_test.json", R"({"hello": "سلام {0}، {1} سکه", "leave": {"title": "خروج؟"}, "Doctor": "پزشک"})");
        Write("en/texts_test.json",
              R"({"hello": "Hi {0}, {1} coins", "leave": {"title": "Leave?"}, "only": "English only"})");
        Resources::AddRoot(Folders::Cache());
        Load();
    }
    // Runs before the base class is torn down, so the loop can still finish the loading. Without
    // it the test tables and the locale would stay in Texts for later tests.
    ~TextsTest() override {
        Texts::SetLocale("fa");
        std::filesystem::remove_all(Folders::Cache() / "texts");
        Load();
    }
    int changes = 0;
    void Write(const std::string& file, std::string_view text) {
        auto path = Folders::Cache() / "texts" / file;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    // Texts must not be ready right after the call; RunUntil then runs the loop until they are.
    void Load() {
        Texts::Load();
        EXPECT_FALSE(Texts::Ready());
        EXPECT_TRUE(RunUntil([] { return Texts::Ready(); }));
    }
};

TEST_F(TextsTest, FindsTextsByTableOrKeyAndFallsBackToEnglish) {
    EXPECT_EQ(Texts::Get("texts_test.leave.title"), "خروج؟");
    EXPECT_EQ(Texts::Get("texts_test.Doctor"), "پزشک");
    EXPECT_EQ(Texts::Get("texts_test.only"), "English only");
    // A bare key is enough when a single table has it, even if only the English one does.
    EXPECT_EQ(Texts::Get("only"), "English only");
    // "leave" is a map of texts and not a text itself.
    EXPECT_FALSE(Texts::Has("texts_test.leave"));
}

TEST_F(TextsTest, ABareKeyOfSeveralTablesIsRefusedUnlessASharedTableHasIt) {
    Write("fa/a_test.json", R"({"twice": "a", "common_word": "a"})");
    Write("fa/b_test.json", R"({"twice": "b"})");
    Write("fa/global_test.json", R"({"common_word": "shared"})");
    Write("en/b_test.json", R"({"twice": "b"})");
    Load();
    // Both a_test and global_test have this key, and the shared table wins instead of the key
    // being refused.
    EXPECT_EQ(Texts::Get("common_word"), "shared");
    EXPECT_EQ(Texts::Get("b_test.twice"), "b");
    EXPECT_FALSE(Texts::Has("twice"));
    EXPECT_EQ(Texts::Get("twice"), "twice");
    const auto logged = TakeErrors();
    // Has and Get together leave one error, which names the tables to choose from.
    ASSERT_EQ(logged.size(), 1u);
    EXPECT_NE(logged[0].find("a_test or b_test"), std::string::npos);
}

TEST_F(TextsTest, ArgumentsAreFilledOnce) {
    // The first argument looks like a placeholder itself and must come out as it is, not as the
    // second argument.
    EXPECT_EQ(Texts::Get("texts_test.hello", {"{1}", "۵"}), "سلام {1}، ۵ سکه");
    // {1}{0}{1} gives "bab". A number without an argument, a name, empty braces and an unclosed
    // brace stay as written.
    EXPECT_EQ(Texts::Fill("{1}{0}{1} {2} {x} {} { {0", {"a", "b"}), "bab {2} {x} {} { {0");
}

TEST_F(TextsTest, AWordFollowsItsNumber) {
    // {0:one|many} picks a word by argument 0. Only a whole 1 takes the first word, in Latin or
    // Persian digits, so 11 takes the second. Without a bar or without an argument the placeholder
    // stays.
    const std::string text = "{0} {0:gem is|gems are} here {0:x} {1:a|b}";
    EXPECT_EQ(Texts::Fill(text, {"1"}), "1 gem is here {0:x} {1:a|b}");
    EXPECT_EQ(Texts::Fill(text, {"۱"}), "۱ gem is here {0:x} {1:a|b}");
    EXPECT_EQ(Texts::Fill(text, {"11"}), "11 gems are here {0:x} {1:a|b}");
}

TEST_F(TextsTest, PlaceholdersMayHaveNames) {
    // The value of tag is not filled again, though days has a value.
    const std::map<std::string, std::string> values{{"days", "1"}, {"tag", "{days}"}};
    EXPECT_EQ(Filled("{tag}: {days} {days:day|days}, {0} {hours:hour|hours}", values),
              "{days}: 1 day, {0} {hours:hour|hours}");
}

TEST_F(TextsTest, AMissingTextShowsItsKeyAndIsLoggedOnce) {
    EXPECT_EQ(Texts::Get("texts_test.nowhere"), "texts_test.nowhere");
    EXPECT_EQ(Texts::Get("texts_test.nowhere"), "texts_test.nowhere");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(TextsTest, AnotherLocaleIsAnnounced) {
    Texts::changed.Add(&world, [this] { ++changes; });
    Texts::SetLocale("en");
    EXPECT_EQ(Texts::Get("texts_test.leave.title"), "Leave?");
    Texts::SetLocale("en");
    // An unknown locale logs an error and leaves the current one. Neither this nor choosing "en"
    // twice is announced, so one change is counted.
    Texts::SetLocale("xx");
    EXPECT_EQ(Texts::Locale(), "en");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(TextsTest, ABrokenTableIsLoggedAndSpoilsNoOther) {
    Write("fa/texts_test_broken.json", R"({"a": "b", )");
    Write("fa/texts_test_number.json", R"({"a": 5})");
    Load();
    EXPECT_EQ(TakeErrors().size(), 2u);
    EXPECT_EQ(Texts::Get("texts_test.Doctor"), "پزشک");
}

/// A text that is missing shows its bare key to the players of that language.
TEST_F(TextsTest, EveryTextIsTranslated) {
    const auto keysOf = [](const std::string& language) {
        std::set<std::string> keys;
        // Walks nested maps and joins the names with dots, giving keys such as
        // "table.leave.title". It is a std::function because it calls itself.
        std::function<void(const std::string&, const Json&)> add = [&](const std::string& at, const Json& text) {
            if (!text.IsMap()) {
                keys.insert(at);
                return;
            }
            for (auto& [key, part] : text.Members())
                add(at + "." + key, part);
        };
        for (auto& file : Resources::List("texts/" + language))
            if (const auto table = std::filesystem::path(file).stem().string(); !table.starts_with("texts_test"))
                add(table, Json::Parse(Resources::Text(file)));
        return keys;
    };
    const auto persian = keysOf("fa"), english = keysOf("en");
    std::vector<std::string> missing;
    // Finds keys that only one language has, whichever it is. Both ranges must be sorted, which
    // std::set provides.
    std::ranges::set_symmetric_difference(persian, english, std::back_inserter(missing));
    // English counts days in digits.
    std::erase_if(missing, [](const std::string& key) { return key.starts_with("match_flow.ordinal."); });
    EXPECT_EQ(missing, std::vector<std::string>());
}

/// A word that follows a number isn't counted: Persian needs none.
TEST_F(TextsTest, BothLanguagesTakeAsManyArguments) {
    std::function<void(const std::string&, const Json&, const Json&)> compare = [&](const std::string& at,
                                                                                    const Json& en, const Json& fa) {
        if (en.IsMap()) {
            for (auto& [key, text] : en.Members())
                compare(at + "." + key, text, fa[key]);
            return;
        }
        // Keys missing in Persian are the concern of the test above.
        if (!fa.IsString()) return;
        // Which ones may differ: a day is counted in words here and in digits there.
        const auto words = std::ranges::count(en.String(), '|');
        EXPECT_EQ(std::ranges::count(en.String(), '{') - words, std::ranges::count(fa.String(), '{')) << at;
    };
    for (auto& file : Resources::List("texts/en")) {
        std::string table = std::filesystem::path(file).stem().string(), persian = "texts/fa/" + table + ".json";
        if (table == "texts_test") continue;
        if (Resources::Find(persian).empty()) continue;
        compare(table, Json::Parse(Resources::Text(file)), Json::Parse(Resources::Text(persian)));
    }
}

}  // namespace
}  // namespace engine
