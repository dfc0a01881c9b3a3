#pragma once

#include <cstdint>
#include <vector>

#include "ulo/UloIDed.h"

class GZxSelection;
class LHxEntry;
class QNxBrowserCollector;
class QNxComponent;
class QNxFeature;
class QNxNodeSet;

namespace KVx {
// Makes objects known to the transcript under one new request id, in their order, so that recorded lines can name
// them.
void RegisterRefs(const std::vector<UloRef<UloIDed>>& objects, int first = 1);
}  // namespace KVx

struct KVxUtil {
  // Adds what is deleted with a collector.
  static void ExtendDeleteNodeForBrowserCollector(const UloRef<QNxBrowserCollector>& collector, QNxNodeSet& nodes);
  // The feature that a selection stands for; null for none.
  static UloRef<QNxFeature> GetFeatureFromTQxSelection(const GZxSelection* selection);
  // A simpler part stands for the assembly that an entry belongs to.
  static bool IsEntryUnderSubstitute(const LHxEntry& entry);
  // An edit mode shows the part as it was before.
  static bool PartRolledBackForEdit(const UloRef<QNxComponent>& component);
};

struct KVxClipboardUtil {
  static uint32_t GetReorderClipboardFormatId();  // of what is moved within the browser
};
