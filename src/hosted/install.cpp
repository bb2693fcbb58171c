#include "hosted/install.h"

#include "hosted/relay/install_relay.h"

namespace hosted {

void Install() { InstallRelay(); }

}  // namespace hosted
