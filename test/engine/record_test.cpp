/*
 * Reads JSON text into small records through FromJson, writes some of them back through ToJson,
 * and compares the result or expects a JsonError. The records declare their keys and rules in
 * FIELDS or DERIVED_FIELDS, where a rule such as kSnakeCase or kRequired holds for the members
 * named after it. The last test leaves records aside and strains the parser itself.
 */
#include "engine/kernel/record.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

template <class T> T Parsed(std::string_view text) { return FromJson<T>(Json::Parse(text)); }

struct Owner {
    int ID = 0;
    FIELDS(kSnakeCase, ID)
};
struct Banner : Owner {
    std::string ImageURL, APIKey, tint, edge, keptAsIs;
    // keptAsIs stands before kSnakeCase and so keeps its name, while APIKey after it becomes
    // api_key. The dot in a given key leads into an object, so tint and edge share one "look".
    DERIVED_FIELDS(Owner, keptAsIs, kSnakeCase, ImageURL, APIKey, (tint, "look.tint"), (edge, "look.edge"))
};

TEST(Record, KeysAreTheNamesInSnakeCaseOrGivenAndMayBeNested) {
    const char* text = R"({"id":7,"keptAsIs":"k","image_url":"u","api_key":"a","look":{"tint":"red","edge":"gold"}})";
    const auto banner = Parsed<Banner>(text);
    EXPECT_EQ(banner.ID, 7);
    EXPECT_EQ(banner.edge, "gold");
    EXPECT_EQ(ToJson(banner).Text(), text);
    EXPECT_EQ(Parsed<Banner>(R"({"look":null})").tint, "");
    EXPECT_THROW(Parsed<Banner>(R"({"id":"7"})"), JsonError);
}

struct Loose {
    int number = -1;
    bool flag = false;
    std::string text = "none";
    std::vector<Owner> owners;
    std::optional<Owner> best;
    FIELDS(kLenient, kIgnoreCase, number, flag, text, owners, best)
};

TEST(Record, LenientMembersAreConvertedOrKeepTheirValue) {
    // In the first case the 5 is dropped from owners, but {"id":[]} stays as an owner whose ID
    // keeps its 0. In the second the number is too large for an int, so -1 stays.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"NUMBER":" 12 ","flag":"True","text":3,"owners":[{"id":"4"},5,{"id":[]}],"best":{"id":"9"}})",
         R"({"number":12,"flag":true,"text":"3","owners":[{"id":4},{"id":0}],"best":{"id":9}})"},
        {R"({"number":9223372036854775807,"flag":"perhaps","text":{},"owners":7,"best":"x"})",
         R"({"number":-1,"flag":false,"text":"none","owners":[],"best":null})"},
        {R"({"number":"1.5","flag":1,"text":true})",
         R"({"number":-1,"flag":true,"text":"true","owners":[],"best":null})"},
    };
    for (auto [sent, read] : cases)
        EXPECT_EQ(ToJson(Parsed<Loose>(sent)).Text(), read) << sent;
    EXPECT_THROW(Parsed<Loose>("[]"), JsonError);
}

struct Price {
    int amount = 0, discount = 0;
    FIELDS(kRequired, amount, kOptional, discount)
    void AfterRead(const Json&) {
        if (discount > amount) throw JsonError("the discount exceeds the amount");
    }
};

TEST(Record, RequiredMembersAndChecksRefuseARecord) {
    EXPECT_EQ(Parsed<Price>(R"({"amount":5})").amount, 5);
    for (auto text : {"{}", R"({"amount":null})", R"({"amount":5,"discount":6})"})
        EXPECT_THROW(Parsed<Price>(text), JsonError) << text;
}

// With a search for each member this takes minutes.
TEST(Json, AHugeObjectIsReadAndItsLastDuplicateHolds) {
    std::string text = "{";
    for (int i = 0; i < 200'000; ++i)
        text += fmt::format("\"k{}\":0,", i);
    // Both added keys repeat earlier ones, so the size stays 200,000 and k3 keeps its place at
    // index 3 with the new value.
    const Json json = Json::Parse(text + R"("k3":1,"k199999":{"a":2}})");
    EXPECT_EQ(json.Size(), 200'000u);
    EXPECT_EQ(json.Members()[3].second, Json(1));
    EXPECT_EQ(json["k199999"]["a"], Json(2));
}

}  // namespace
}  // namespace engine
