#pragma once

#include <gtest/gtest.h>

#include "yl/feature/FeatureEventUtil.h"

// Keeps requests in its scope from telling other layers of the program about entities.
struct NoEvents : FeatureEventUtil::Listener {
  HWxResult OnEntityEvent(const FeatureEventUtil::Event& event) override {
    ADD_FAILURE() << "event " << event.kind << " in phase " << event.phase;
    return {};
  }
};
