/*
 * Reads a key list from JSON and checks that a lookup gives the first of two equal keys, and
 * nullopt for an absent one.
 */
#include "foundation/services/key_contaioner.h"

#include <gtest/gtest.h>

using namespace foundation;

TEST(KeyContaioner, GivesTheFirstValueOfAKey) {
    const auto container = engine::FromJson<KeyContaioner>(
        engine::Json::Parse(R"({"keys": [{"key": 1, "value": "a"}, {"key": 1, "value": "b"}]})"));
    EXPECT_EQ(container.GetKeyDetail(KeyEnums::Default), "a");
    EXPECT_EQ(container.GetKeyDetail(KeyEnums::SecKey), std::nullopt);
}
