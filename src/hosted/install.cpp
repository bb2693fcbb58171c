#include "hosted/install.h"

#include "hosted/relay/install_relay.h"
#include "hosted/screen/install_match_screen.h"

namespace hosted {

void Install() {
    InstallRelay();
    InstallMatchScreen();
}

}  // namespace hosted
