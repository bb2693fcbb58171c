/*
 * Checks how templates and operations find a class when several share a short name, and how
 * template files are found by name. Tests write JSON below the cache folder, which the fixture
 * adds as a resource root, and then build from it. Templates keeps state between builds, so it
 * must be told to forget whenever the files change.
 */
#include <fstream>
#include <set>

#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/template.h"
#include "engine/view/house_style.h"
#include "test/support/game_test.h"

namespace engine {
namespace {

/// Three classes with one short name.
template <int id> struct Twin : Component {
    static const TypeOf<Twin> type;
    void Poke() { ++value; }
    int value = 0;
};
using ShopTwin = Twin<0>;
using ChatTwin = Twin<1>;
using ClanTwin = Twin<2>;
// Explicit specializations, since the twins differ in full name and only the shop one offers Poke.
template <>
const TypeOf<ShopTwin> ShopTwin::type{"Test.Shop.Twin",
                                      {Field("value", &ShopTwin::value), Operation("Poke", &ShopTwin::Poke)}};
template <> const TypeOf<ChatTwin> ChatTwin::type{"Test.Chat.Twin", {Field("value", &ChatTwin::value)}};
template <> const TypeOf<ClanTwin> ClanTwin::type{"Test.Clan.Twin", {Field("value", &ClanTwin::value)}};

struct LookupTest : test::GameTest {
    LookupTest() { Resources::AddRoot(Folders::Cache()); }
    // Files go first, then what was remembered of them, so that the next test starts with neither.
    ~LookupTest() override {
        std::filesystem::remove_all(Folders::Cache() / "templates");
        Templates::Forget();
    }
    void WriteTemplate(const std::string& file, std::string_view text) {
        const auto path = Folders::Cache() / "templates" / file;
        std::filesystem::create_directories(path.parent_path());
        // The temporary stream closes at the end of this statement, so the text is on disk before
        // anything looks for it.
        std::ofstream(path) << text;
        Templates::Forget();
    }
    std::string ErrorOfBuilding(const std::string& name) {
        try {
            Templates::Build(name, Root());
        } catch (const std::exception& e) {
            return e.what();
        }
        return "";
    }
};

TEST_F(LookupTest, ClassesWithOneShortNameEachGetTheirOwnTemplate) {
    WriteTemplate("Twin.json", R"({"Test.Shop.Twin": {"value": 1}})");
    WriteTemplate("Test.Chat.Twin.json", R"({"Test.Chat.Twin": {"value": 2}})");
    EXPECT_EQ(Templates::Build<ShopTwin>(Root()).value, 1);
    EXPECT_EQ(Templates::Build<ChatTwin>(Root()).value, 2);
    // Twin.json matches this short name too, but its content names the shop class, so it must not
    // be used here.
    EXPECT_EQ(Templates::Build<ClanTwin>(Root()).value, 0);  // no file: the house style
}

TEST_F(LookupTest, AnAmbiguousClassInATemplateIsAnErrorThatNamesTheCandidates) {
    WriteTemplate("Unclear.json", R"({"Twin": {}})");
    EXPECT_NE(ErrorOfBuilding("Unclear").find("Test.Shop.Twin"), std::string::npos);
}

TEST_F(LookupTest, AnOperationMayNameItsClassByASharedShortName) {
    auto& twin = Add<ShopTwin>();
    RunOperation(twin.GetNode(), "Twin.Poke");
    RunOperation(twin.GetNode(), "Test.Shop.Twin.Poke");
    // The node holds no chat twin, so this throws and leaves the count at the two earlier pokes.
    EXPECT_THROW(RunOperation(twin.GetNode(), "Test.Chat.Twin.Poke"), std::runtime_error);
    EXPECT_EQ(twin.value, 2);
}

TEST_F(LookupTest, AFileNameThatComesTwiceFailsEveryTimeAndHidesNoOtherTemplate) {
    WriteTemplate("a/Double.json", "{}");
    WriteTemplate("b/Double.json", "{}");
    WriteTemplate("z/Single.json", "{}");
    // Nothing is forgotten between the rounds, so the second meets whatever the first failure left
    // behind.
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_NE(ErrorOfBuilding("Double").find("templates/b/Double.json"), std::string::npos);
        EXPECT_EQ(ErrorOfBuilding("Single"), "");
    }
}

TEST_F(LookupTest, NoTwoClassesHaveOneFullName) {
    std::set<std::string> names;
    // insert reports false for a name already in the set.
    for (auto* type : Type::All())
        EXPECT_TRUE(names.insert(type->fullName).second) << type->fullName;
}

}  // namespace
}  // namespace engine
