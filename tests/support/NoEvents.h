#pragma once

#include <gtest/gtest.h>

#include "yl/feature/FeatureEventUtil.h"

// In its scope no request tells other layers of the program about entities.
struct NoEvents : FeatureEventUtil::Listener {
  HWxResult OnEntityEvent(const FeatureEventUtil::Event& event) override {
    ADD_FAILURE() << "event " << event.kind << " in phase " << event.phase;
    return {};
  }
};
