#pragma once

#include <compare>

#include "zo/body/Entity.h"

// Says which face, edge or vertex of a body is meant, by its name there, which lives on when the body is computed
// again.
struct XTxName {
  zox::EntityKind kind = zox::EntityKind::None;
  zox::EntityName name = 0;

  bool IsNull() const { return kind == zox::EntityKind::None; }
  auto operator<=>(const XTxName&) const = default;
  template <class V>
  void Members(V visit) {
    visit(kind);
    visit(name);
  }
};
