/*
 * Lets templates set both height limits, beside the fields that LayoutElement already has.
 */
#include "ui/widgets/content_height.h"

using namespace engine;

namespace ui {

const TypeOf<ContentHeight> ContentHeight::type{
    "Features.Core.UI.ContentHeight",
    {Base<LayoutElement>(), Field("least", &ContentHeight::least), Field("greatest", &ContentHeight::greatest)}};

}  // namespace ui
