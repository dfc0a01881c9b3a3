/*
 * Lets other modules ask whether a part document is out of date and update it, through an object
 * that keeps just a pointer to that document.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxUpdate.h"
#include "ulo/UloInterfaceOf.h"

class KVxPartDoc;

class KVxIFxUpdate final : public UloInterfaceOf<IFxUpdate> {
 public:
  explicit KVxIFxUpdate(KVxPartDoc* document) : UloInterfaceOf(HWxGuidForIFxUpdate()), document_(document) {}

  bool NeedsUpdate() override;
  HWxResult Update() override;

 private:
  KVxPartDoc* document_;
};
