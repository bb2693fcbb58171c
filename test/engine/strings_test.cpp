#include "engine/kernel/strings.h"

#include <gtest/gtest.h>

#include "engine/kernel/paragraph.h"
#include "engine/kernel/url.h"

namespace engine {
namespace {

using namespace std::string_literals;

TEST(Strings, PersianBytesSurviveCaseAndTrimming) {
    EXPECT_EQ(Lower(Trimmed(" \tسلام World\r\n")), "سلام world");
    EXPECT_EQ(Trimmed(" \n"), "");
    EXPECT_EQ(Join(Split(",a,,b,", ','), "|"), "|a||b|");
    EXPECT_TRUE(Split("", ',').empty());
}

TEST(Strings, AParagraphKeepsTheWordsAndNotTheLines) {
    EXPECT_EQ(SingleParagraph("\r\n سلام\n\n\n\tشهر  خوب \n"), "سلام شهر خوب");
    EXPECT_EQ(SingleParagraph("\n \n"), "");
    EXPECT_EQ(WithoutGaps("سلام\nشهر\n\n \n\n\nخوب"), "سلام\nشهر\n\n خوب");
    EXPECT_EQ(WithoutGaps("سلام\u2028\u2029\u2028\u2028خوب"), "سلام\n\nخوب");
}

TEST(Strings, Base64KeepsAllBytesAndRefusesWhatIsNotBase64) {
    const std::string bytes = "\xfb\xff\0a"s;
    EXPECT_EQ(ToBase64(bytes), "+/8AYQ==");
    EXPECT_EQ(ToBase64(bytes, Base64Alphabet::Url), "-_8AYQ");
    EXPECT_EQ(FromBase64("+/8AYQ=="), bytes);
    EXPECT_EQ(FromBase64("-_8AYQ", Base64Alphabet::Url), bytes);
    EXPECT_EQ(FromBase64(""), "");
    for (auto text : {"-_8AYQ==", "YQ", "Y Q==", "====", "!"})
        EXPECT_FALSE(FromBase64(text)) << text;
    EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(Url, ValuesComeBackFromAQuery) {
    const std::string value = "a+b &c=/?#%\0س"s;
    EXPECT_EQ(QueryValue("/x?first&v=" + Escaped(value) + "#v=2", "v"), value);
    EXPECT_EQ(ParseQuery("a=1+2&b=%zz&c="),
              (std::map<std::string, std::string>{{"a", "1 2"}, {"b", "%zz"}, {"c", ""}}));
    EXPECT_FALSE(QueryValue("/x?vv=1", "v"));
}

TEST(Url, IsSplitIntoHostPortAndTarget) {
    const std::pair<const char*, const char*> cases[] = {{"WSS://host", "host 443 /"},
                                                         {"ws://[::1]:81?a=%20", "::1 81 /?a=%20"},
                                                         {"http://user@host/a%2Fb#c", "host 80 /a%2Fb"}};
    for (auto [text, parts] : cases) {
        const Url url = Url::Parse(text).value();
        EXPECT_EQ(fmt::format("{} {} {}", url.host, url.PortOrDefault(), url.Target()), parts);
    }
    for (auto text : {"", "host/path", "ws://", "ws://host:99999", "ws://host:x"})
        EXPECT_FALSE(Url::Parse(text)) << text;
}

}  // namespace
}  // namespace engine
