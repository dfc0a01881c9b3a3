#pragma once

#include <string>

#include "PartFixture.h"
#include "hwx/HWxText.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxContext.h"
#include "lh/LHxEntry.h"

// The rows that the browser shows below an entry, itself first: a line each, indented by level. Grey ones in brackets.
inline std::string ShownBelow(const LHxContext& context, const UloRef<LHxEntry>& entry, size_t level = 0) {
  const LHxRow row = context.Row(entry);
  if (!row.ShouldDisplay) return {};
  const bool grey = row.ForegroundColor == GetSysColor(COLOR_GRAYTEXT);
  std::string rows(1, '\n');
  rows.append(2 * level, ' ').append(grey, '[').append(HWxText::ToUtf8(row.Text)).append(grey, ']');
  if (!row.CanExpand) return rows;
  const LHxContext below(context.Path().Extended(entry));
  const LHxEntry::Entries children = below.Entries();
  for (const UloRef<LHxEntry>& child : children) rows += ShownBelow(below, child, level + 1);
  return rows;
}

// All that a part's browser shows.
inline std::string ShownTree(KVxPartDoc* document) {
  const UloRef<LHxArrangement> arrangement = document->GetDefaultArrangement();
  return ShownBelow(LHxContext(LHxAbsPath(arrangement)), arrangement->RootEntry());
}
