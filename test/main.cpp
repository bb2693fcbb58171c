#include <gtest/gtest.h>

#include "engine/kernel/resources.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    engine::Resources::AddRoot(ART_FOLDER);
    engine::Resources::AddRoot(RESOURCE_FOLDER);
    return RUN_ALL_TESTS();
}
