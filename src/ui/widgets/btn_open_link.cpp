/*
 * Opens the link held in a template field when the button is clicked. The subscription made in
 * OnCreate calls the virtual OnClick, so a subclass can change what a click does; the one-off
 * variant adds only its own type.
 */
#include "ui/widgets/btn_open_link.h"

#include "foundation/util/link_opening.h"

using namespace engine;

namespace ui {

const TypeOf<BtnOpenLink> BtnOpenLink::type{"Features.Core.UI.BtnOpenLink",
                                            {Base<Button>(), Field("Link", &BtnOpenLink::Link)}};
const TypeOf<BtnOpenLinkOneoffReward> BtnOpenLinkOneoffReward::type{"Features.Core.UI.BtnOpenLinkOneoffReward",
                                                                    {Base<BtnOpenLink>()}};

void BtnOpenLink::OnCreate() {
    feedback = false;
    clicked.Add(this, [this] { OnClick(); });
}

void BtnOpenLink::OnClick() { foundation::ApplicationOpenUrlHelper::OpenUrl(Link); }

}  // namespace ui
