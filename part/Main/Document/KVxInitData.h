#pragma once

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/node/QNxNodeSet.h"

// The origin of a new part, between its making and the final initialisation that labels it and shows it in the browser.
class KVxInitData {
 public:
  KVxInitData(UloRef<QNxBrowserFolder> folder, QNxNodes nodes) : folder(std::move(folder)), nodes(std::move(nodes)) {}

  UloRef<QNxBrowserFolder> folder;
  QNxNodes nodes;
};
