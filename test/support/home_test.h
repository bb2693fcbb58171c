#pragma once
#include "test/support/start_test.h"

namespace test {

/// The whole game, with a player called سارا on the home page:
///
///     struct Wishes : test::HomeTest {};
///
///     TEST_F(Wishes, OutliveAFailedSave) {
///         ComeHome();
///         Open<Popup_Wish>();
///         server.Fail("POST /api/wish/", practice::Fault::Parse("503 busy x1"));
///         Tap("Save");
///         EXPECT_TRUE(Says("ذخیره نشد"));
///     }
class HomeTest : public StartTest {
protected:
    HomeTest();
    /// Launches, and closes what opens by itself.
    void ComeHome();

    template <class T> T& Open() {
        T* popup = foundation::Popups().OpenPopup<T>();
        if (!popup) throw std::runtime_error("there is no " + T::type.ShortName());
        return *popup;
    }

    std::int64_t me = 0;  // the player's id, from ComeHome on
};

}  // namespace test
