#pragma once
// All controls.
#include "engine/view/button.h"
#include "engine/view/drop_down.h"
#include "engine/view/row_pool.h"
#include "engine/view/scroll_view.h"
#include "engine/view/slider.h"
#include "engine/view/text_input.h"
#include "engine/view/toggle.h"
