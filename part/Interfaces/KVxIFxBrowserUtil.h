/*
 * Extends the general browser utility with queries on the sketches, features, bodies and design
 * views of a part. The state queries return false for a node whose entry has another class, so
 * check the result before reading the state.
 */
#pragma once

#include "yl/browser/JUxIFxBrowserUtil.h"

// Knows the entries of a part document.
class KVxIFxBrowserUtil final : public JUxIFxBrowserUtil {
 public:
  using JUxIFxBrowserUtil::JUxIFxBrowserUtil;

  bool GetDerivableObjects(Derivables& objects, bool all, const std::wstring& designView) override;
  bool GetSketchEntryState(const UloRef<QNxNode>& node, EntryState& state) override;
  bool GetSketch3dEntryState(const UloRef<QNxNode>& node, EntryState& state) override;
  bool GetFeatureEntryState(const UloRef<QNxNode>& node, EntryState& state) override;
  EntryType GetBrowserEntryType(const UloRef<LHxEntry>& entry) override;
  void ResetFeatureEntryIcon(const UloRef<QNxNode>& node) override;
  bool HasValidCrossRefCache(const UloRef<LHxEntry>& entry) override;
  UloRef<LHxEntry> GetDesignViewFolderEntry(const UloRef<QNxPart>& part) override;
};
