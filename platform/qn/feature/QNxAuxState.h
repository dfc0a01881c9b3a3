#pragma once

#include <string>

#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxAttributes.h"

// An input of a feature beside the states of its template: found by a name, not by a position.
class QNxAuxState : public QNxValueAttribute<std::string, UloRef<QNxState>> {
  QNX_VALUES(QNxAuxState)
  const std::string& GetStateName() const { return Get<0>(); }
  const UloRef<QNxState>& GetState() const { return Get<1>(); }

  static UloRef<QNxState> Of(const UloRef<QNxFeature>& feature, const std::string& name);  // null for none
  // Makes the feature depend on the state, and no more on the one that had the name before.
  static void Set(const UloRef<QNxFeature>& feature, const std::string& name, const UloRef<QNxState>& state);
};
