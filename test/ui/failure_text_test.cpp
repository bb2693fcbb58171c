/*
 * Checks which sentence a player is told for a failed server reply, from its status, code and
 * detail. One table pairs replies with texts.
 */
#include "ui/toasts/failure_text.h"

#include "test/support/screen_test.h"
#include "ui/texts/message_popup_texts.h"

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

using FailureTexts = test::ScreenTest;

TEST_F(FailureTexts, AReasonIsToldAsOneAndTroubleNeverIs) {
    // A detail written in Persian for a refused request is passed on as it is. An English or
    // technical one is replaced: by a text for its code if that is known, as with "not_found", or
    // else by a general refusal. With 503 the detail is ignored, and a 403 without a code counts
    // as server trouble.
    const struct {
        net::RawReply reply;
        std::string text;
    } cases[] = {
        {{.status = 0}, PopupTexts::message_FailedToConnectToServer},
        {{.status = 503, .detail = "nginx is down"}, PopupTexts::message_ServerNotAvailable},
        {{.status = 403}, PopupTexts::message_ServerNotAvailable},  // a proxy's
        {{.status = 429, .detail = "throttled"}, PopupTexts::message_SignupError},
        {{.status = 429, .detail = "کمی بعد"}, "کمی بعد"},
        {{.status = 402, .code = "PAYMENT_REQUIRED", .detail = "x"}, "موجودی کافی نیست."},
        {{.status = 400, .code = "tag_expired", .detail = "اعتبار تگ تمام شده است"}, "اعتبار تگ تمام شده است"},
        {{.status = 404, .code = "not_found", .detail = "چنین بازیکنی نیست"}, "چنین بازیکنی نیست"},
        {{.status = 404, .code = "not_found", .detail = "Not found."}, "این دیگر وجود ندارد."},
        {{.status = 403, .code = "odd", .detail = "not_owner"}, "سرور این کار را نپذیرفت."},
    };
    for (auto& c : cases)
        EXPECT_EQ(ui::FailureText(c.reply), c.text) << c.reply.status << c.reply.code;
}

}  // namespace
