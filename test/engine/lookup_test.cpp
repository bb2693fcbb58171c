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
template <>
const TypeOf<ShopTwin> ShopTwin::type{"Test.Shop.Twin",
                                      {Field("value", &ShopTwin::value), Operation("Poke", &ShopTwin::Poke)}};
template <> const TypeOf<ChatTwin> ChatTwin::type{"Test.Chat.Twin", {Field("value", &ChatTwin::value)}};
template <> const TypeOf<ClanTwin> ClanTwin::type{"Test.Clan.Twin", {Field("value", &ClanTwin::value)}};

struct LookupTest : test::GameTest {
    LookupTest() { Resources::AddRoot(Folders::Cache()); }
    ~LookupTest() override {
        std::filesystem::remove_all(Folders::Cache() / "templates");
        Templates::Forget();
    }
    void WriteTemplate(const std::string& file, std::string_view text) {
        const auto path = Folders::Cache() / "templates" / file;
        std::filesystem::create_directories(path.parent_path());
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

TEST_F(LookupTest, classes_with_one_short_name_each_get_their_own_template) {
    WriteTemplate("Twin.json", R"({"Test.Shop.Twin": {"value": 1}})");
    WriteTemplate("Test.Chat.Twin.json", R"({"Test.Chat.Twin": {"value": 2}})");
    EXPECT_EQ(Templates::Build<ShopTwin>(Root()).value, 1);
    EXPECT_EQ(Templates::Build<ChatTwin>(Root()).value, 2);
    EXPECT_EQ(Templates::Build<ClanTwin>(Root()).value, 0);  // no file: the house style
}

TEST_F(LookupTest, an_ambiguous_class_in_a_template_is_an_error_that_names_the_candidates) {
    WriteTemplate("Unclear.json", R"({"Twin": {}})");
    EXPECT_NE(ErrorOfBuilding("Unclear").find("Test.Shop.Twin"), std::string::npos);
}

TEST_F(LookupTest, an_operation_may_name_its_class_by_a_shared_short_name) {
    auto& twin = Add<ShopTwin>();
    RunOperation(twin.GetNode(), "Twin.Poke");
    RunOperation(twin.GetNode(), "Test.Shop.Twin.Poke");
    EXPECT_THROW(RunOperation(twin.GetNode(), "Test.Chat.Twin.Poke"), std::runtime_error);
    EXPECT_EQ(twin.value, 2);
}

TEST_F(LookupTest, a_file_name_that_comes_twice_fails_every_time_and_hides_no_other_template) {
    WriteTemplate("a/Double.json", "{}");
    WriteTemplate("b/Double.json", "{}");
    WriteTemplate("z/Single.json", "{}");
    for (int attempt = 0; attempt < 2; ++attempt) {
        EXPECT_NE(ErrorOfBuilding("Double").find("templates/b/Double.json"), std::string::npos);
        EXPECT_EQ(ErrorOfBuilding("Single"), "");
    }
}

TEST_F(LookupTest, no_two_classes_have_one_full_name) {
    std::set<std::string> names;
    for (auto* type : Type::All())
        EXPECT_TRUE(names.insert(type->full_name).second) << type->full_name;
}

}  // namespace
}  // namespace engine
