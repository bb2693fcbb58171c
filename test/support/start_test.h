#pragma once
#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "test/support/practice_server.h"
#include "test/support/screen_test.h"

namespace test {

/// The whole game, without a window, against a practice server of its own:
///
///     Launch();
///     ASSERT_TRUE(ComesHome());
class StartTest : public PlayTest {
protected:
    StartTest();
    ~StartTest() override;

    /// Sets members of the server's configuration anew: Configure(R"({"last_bundle_version": 9})"). For a single value
    /// of any file there is server.Change.
    void Configure(const std::string& members);
    void Launch();
    /// Ends the game and starts it again on the same device.
    void Restart();
    /// Whether the home screen has started, after at most so many seconds; if not, how far the game came.
    testing::AssertionResult ComesHome(double seconds = 60);
    /// Waits for a text, or a part of one.
    bool Says(const std::string& text);

    const std::filesystem::path serverFiles = engine::Folders::Persistent() / "server";
    PracticeServer server{{.config = serverFiles}};
    std::string log;
};

}  // namespace test
