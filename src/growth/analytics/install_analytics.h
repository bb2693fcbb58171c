#pragma once

namespace growth {

/// Events that are raised before this are not counted.
void InstallAnalytics();

}  // namespace growth
