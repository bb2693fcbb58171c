/*
 * Opens the link under a tap on a label. OnCreate settles which label is meant, and OnClick asks
 * it for the address at the touch and passes that on only if IsWebAddress accepts it.
 */
#include "ui/rtl/rich_text_link_opener.h"

#include "foundation/util/link_opening.h"
#include "ui/util/pattern.h"

using namespace engine;

namespace ui {

const TypeOf<RichTextLinkOpener> RichTextLinkOpener::type{"Zolvane.RtlRichText.RichTextLinkOpener",
                                                          {Optional("label", &RichTextLinkOpener::label)}};

bool RichTextLinkOpener::IsWebAddress(const std::string& address) {
    // The whole string must match, without blanks, and at least one host character must follow the
    // slashes.
    static const Pattern webAddress(R"((?i)\Ahttps?://[^\s/?#:]\S*\z)");
    return webAddress.Find(address).has_value();
}

void RichTextLinkOpener::OnCreate() {
    if (!label) label = GetNode().Find<Label>();
    if (label) label->catches_touches = true;
}

void RichTextLinkOpener::OnClick(Touch& touch) {
    if (!label) return;
    const std::string address = label->LinkAt(touch.In(label->GetNode()));
    if (IsWebAddress(address)) foundation::ApplicationOpenUrlHelper::OpenUrl(address);
}

}  // namespace ui
