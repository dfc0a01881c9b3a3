#pragma once

#include "qn/node/QNxAttributes.h"

// Tells what the user may not do by hand with an object that a feature keeps in order.
class QNxUserActionRestrictionsAttr : public QNxValueAttribute<uint32_t> {
  QNX_VALUES(QNxUserActionRestrictionsAttr)
  enum ERestriction : uint32_t { E_NoDelete = 1, E_NoEdit = 2 };
  void SetRestrictions(uint32_t restrictions) { Set(restrictions); }
};
