#pragma once

#include "ulo/UloObjectObserver.h"

// Gives features of earlier releases the dimensions and outlines that they show today.
class KVxFeatureMigrateObserver final : public UloObjectObserver {
 public:
  KVxFeatureMigrateObserver();
  bool OnEvent(const UloEvent* event) override;
};
