#include "ui/widgets/zolvane_id_btn.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace ui {
namespace {

constexpr std::string_view kIdPrefix = "ZUV";
constexpr float kToastSeconds = 1.5f;

}  // namespace

const TypeOf<ZolvaneIdBtn> ZolvaneIdBtn::type{
    "Features.Core.UI.ZolvaneIdBtn",
    {Field("idText", &ZolvaneIdBtn::idText), Field("IdCopied", &ZolvaneIdBtn::IdCopied),
     Operation("Execute", &ZolvaneIdBtn::Execute)}};

void ZolvaneIdBtn::Execute() {
    const std::string& text = idText->Text();
    const std::size_t start = text.find(kIdPrefix);
    Device::Get().SetClipboard(start == std::string::npos ? text : text.substr(start));
    Toast(Texts::Get(IdCopied), kToastSeconds);
}

}  // namespace ui
