#pragma once

namespace hosted {

void InstallRelay();

}  // namespace hosted
