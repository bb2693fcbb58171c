#include "net/http/path.h"

#include <gtest/gtest.h>

#include "net/http/paged.h"

namespace net {
namespace {

TEST(Path, AValueCannotChangeThePathOrTheQuery) {
    EXPECT_EQ(Path("/group/{}/{}/?name={}&all={}", "../7", "..", std::string("a&b={}"), true),
              "/group/..%2F7/%2E%2E/?name=a%26b%3D%7B%7D&all=true");
    EXPECT_EQ(WithQuery(Path("/chat/{}", 7), {{"offset", nullptr}, {"limit", 0}, {"q", ""}, {"to", "a b"}}),
              "/chat/7?limit=0&to=a%20b");
}

TEST(Paged, NamesTheNextPage) {
    auto read = [](const char* text) { return engine::FromJson<Paged<int>>(engine::Json::Parse(text)); };
    const auto page = read(R"({"count":9,"next":"https://h/x/?per_page=2&page=3","previous":null,"results":[1,2]})");
    EXPECT_EQ(page.Results, (std::vector{1, 2}));
    EXPECT_EQ(page.NextPage(), 3);
    EXPECT_FALSE(read(R"({"next":null})").HasNext());
    EXPECT_FALSE(read(R"({"next":"/x/?page=two"})").NextPage());
    EXPECT_THROW(read(R"({"results":"garbage"})"), engine::JsonError);
}

}  // namespace
}  // namespace net
