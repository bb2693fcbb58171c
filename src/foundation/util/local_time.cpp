// Apart from date_time.cpp, which the practice server links without a device.
#include "engine/device/device.h"
#include "foundation/util/date_time.h"

namespace foundation {

DateTime ToLocal(DateTime time) { return time + std::chrono::minutes(engine::Device::Get().UtcOffsetMinutes()); }

}  // namespace foundation
