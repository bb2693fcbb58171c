/*
 * Checks when collected log lines are written to files, how the batches are named and when they
 * are also sent to the server. Tests log through the ordinary log functions, trigger a save by
 * count, by call or by an application event, and read the numbered files back. Batch numbers rise
 * with each save, so the presence or absence of the next number shows whether a save took place.
 */
#include "settings/devtools/log_saver.h"

#include <fstream>

#include "engine/app/app.h"
#include "engine/device/store.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/feature_setup.h"
#include "test/support/net_test.h"

using namespace devtools;
using namespace engine;
using namespace foundation;

namespace {

struct LogSaverTest : test::NetTest {
    LogSaverTest() {
        AddBuildSettings<ApplicationMetaDataConfig>("application");
        AddServices<ApplicationMetaDataContainer>();
        http.On("POST", "/api/common/log/", Json::Object());
        saver = &Add<LogSaver>();
        saver->batchSize = 3;
    }
    /// The lines of the batch whose name ends so, or null.
    Json Saved(const std::string& ending) {
        // The name holds the test clock in seconds. A missing file reads as empty text, which
        // fails to parse and becomes null, whereas a batch saved without lines is an empty list.
        std::ifstream file(Folders::Persistent() / (fmt::format("LOG_{}{}.txt", epoch / 1000, ending)));
        return Json::TryParse(std::string(std::istreambuf_iterator<char>(file), {})).value_or(Json());
    }
    Ref<LogSaver> saver;
};

TEST_F(LogSaverTest, SavesFullBatchesAndWhenAsked) {
    LogInfo("a \"quoted\"\nline");
    saver->SaveLogs();
    LogWarning("b");
    // This is the third line since the start, so it completes a batch of 3 and saves by itself,
    // although the first line was already written. The explicit save that follows finds nothing
    // left and writes an empty batch.
    errorLog("c");
    TakeErrors();
    saver->SaveLogs();
    EXPECT_EQ(Saved("_short_0"), Json::Array({"Log :: a \"quoted\"\nline"}));
    EXPECT_EQ(Saved("_short_1"), Json::Array({"Warning :: b", "Error :: c"}))
        << "an early save doesn't restart the count";
    EXPECT_EQ(Saved("_short_2"), Json::Array());

    saver->logLength = LogLength::WithStackTrace;
    // With a size of 0 a single line is enough to cause a save.
    saver->batchSize = 0;
    LogInfo("d");
    EXPECT_TRUE(Saved("_long_3")[0].String().starts_with("Log :: d :: "));

    saver->isActive = false;
    LogInfo("e");
    saver->SaveLogs();
    EXPECT_TRUE(Saved("_long_4").IsNull());
}

TEST_F(LogSaverTest, SavesWhenTheGameIsPausedAndWhenItQuits) {
    // The size is out of reach, so only the events can cause a save. Pausing writes one batch,
    // resuming none and quitting the next.
    saver->batchSize = 1000;  // others log at these moments too
    App::paused.Raise(true);
    App::paused.Raise(false);
    EXPECT_TRUE(Saved("_short_0").IsList());
    EXPECT_TRUE(Saved("_short_1").IsNull());
    App::quitting.Raise();
    EXPECT_TRUE(Saved("_short_1").IsList());
}

TEST_F(LogSaverTest, AWriteThatFailsIsNotFedBack) {
    saver->batchSize = 1;
    // A directory that isn't empty takes the place of the batch's file, so the file can't be
    // opened. With a batch size of 1, collecting the resulting error would at once start another
    // save.
    std::filesystem::create_directories(OfflineLogProcessor::GetLogTargetPath(saver->GetThisBatchName()) /
                                        "in the way");
    saver->SaveLogs();
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_TRUE(Saved("_short_1").IsNull());
}

TEST_F(LogSaverTest, UploadsOnlyWithTheProfilesFlag) {
    saver->SetMode(LogSaverMode::Hybrid);
    saver->SaveLogs();
    EXPECT_FALSE(Saved("_short_0").IsNull());
    EXPECT_TRUE(http.calls.empty());

    SetData<IsLiveLoggingActive>(1);
    // The mode is set again after the flag has changed. Hybrid now writes the file and sends one
    // request, whose content is the list as JSON text and not as a nested array.
    saver->SetMode(LogSaverMode::Hybrid);
    saver->SetLogCategory(LogCategory::Gameplay, "match", "player");
    LogInfo("sent");
    saver->SaveLogs();
    EXPECT_EQ(Saved("_short_1"), Json::Array({"Log :: sent"}));
    ASSERT_EQ(http.calls.size(), 1u);
    const Json body = http.calls[0].Body();
    EXPECT_EQ(body["content"].String(), R"(["Log :: sent"])");
    EXPECT_EQ(body["category"].Int(), 2);
    EXPECT_EQ(body["target_id"].String(), "match");
    EXPECT_TRUE(body["config"].Has("device_model"));

    SetData<IsLiveLoggingActive>(0);
    // Without the flag, online mode has nowhere to put lines, so the saver is switched off.
    saver->SetMode(LogSaverMode::Online);
    EXPECT_FALSE(saver->isActive);
}

}  // namespace
