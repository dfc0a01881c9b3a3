#pragma once

#include "lh/LHxAbsPath.h"
#include "yl/select/TQxSelection.h"

class KVxPartNode;
class QNxBody;
class QNxBrowserCollector;
class QNxFeature;
class QNxNode;
class QNxPart;
class QNxPartitionFeature;
class YLxComponentNode;

// Selection of the part itself, or of something that belongs to it
class KVxPartSelectionBase : public TQxSelection {
  AFX_RUNTIME_CLASS(KVxPartSelectionBase, TQxSelection)

 public:
  UloRef<YLxComponentNode> GetComponent() const;
  virtual UloRef<QNxPart> Part() const;
  UloRef<QNxPart> GetPart() const { return Part(); }

  const HWxHierPath* GetHierPath(const std::type_info& type) const override;

 protected:
  KVxPartSelectionBase() = default;
  explicit KVxPartSelectionBase(const TQxScenePath& path, const WrgPoint3d& point = {}) : TQxSelection(path, point) {}
  explicit KVxPartSelectionBase(const LHxAbsPath& path, const WrgPoint3d& point = {})
      : TQxSelection({}, point), browserPath_(path) {}

  // The part's place in the browser; empty when it has none.
  LHxAbsPath BrowserPathFromScenePath() const;
  const LHxAbsPath& BrowserPath() const { return browserPath_; }

 private:
  mutable LHxAbsPath browserPath_;  // derived when it is first asked for
};

class KVxPartSelection : public KVxPartSelectionBase {
  AFX_RUNTIME_CLASS(KVxPartSelection, KVxPartSelectionBase)

 public:
  KVxPartSelection(const UloRef<KVxPartNode>& node, const TQxScenePath& path);
  KVxPartSelection(const UloRef<QNxPart>& part, const LHxAbsPath& path);

  UloRef<QNxPart> Part() const override { return part_; }
  Pick GetPick() const override { return {part_, {}, 0}; }

 private:
  UloRef<QNxPart> part_;
};

// A node of the part, picked as a whole.
class KVxNodeSelection : public KVxPartSelectionBase {
  AFX_RUNTIME_CLASS(KVxNodeSelection, KVxPartSelectionBase)

 public:
  template <class Path>
  KVxNodeSelection(const UloRefBase& node, const Path& path, const WrgPoint3d& point, std::uint32_t index = 0)
      : KVxPartSelectionBase(path, point), node_(node), index_(index) {}

  Pick GetPick() const override { return {node_, {}, index_}; }
  // Kept for the commands.
  bool IsFlagOn() const { return flag_; }
  void SetFlag(bool on) { flag_ = on; }

 protected:
  const UloRefBase& Node() const { return node_; }
  std::uint32_t Index() const { return index_; }

 private:
  KVxNodeSelection() = delete;

  UloRefBase node_;
  std::uint32_t index_;
  bool flag_ = false;
};

#define KVX_NODE_SELECTIONS(Row)                                                                                     \
  Row(KVxFeatureSelection, QNxFeature, Feature) Row(KVxBrowserCollectorSelection, QNxBrowserCollector, GetCollector) \
      Row(KVxBodySelection, QNxBody, GetBody) Row(KVxPartitionFeatureSelection, QNxPartitionFeature, Feature)

#define KVX_DECLARE(Class, Object, Getter)                                         \
  class Class : public KVxNodeSelection {                                          \
    AFX_RUNTIME_CLASS(Class, KVxNodeSelection)                                     \
                                                                                   \
   public:                                                                         \
    template <class Path>                                                          \
    Class(const UloRef<Object>& object, const Path& path, const WrgPoint3d& point) \
        : KVxNodeSelection(object, path, point) {}                                 \
    UloRef<Object> Getter() const { return UloRef<Object>::Trusted(Node()); }      \
  };
KVX_NODE_SELECTIONS(KVX_DECLARE)
#undef KVX_DECLARE

// Selection of one element of a pattern
class KVxPatternOccuranceSelection : public KVxNodeSelection {
  AFX_RUNTIME_CLASS(KVxPatternOccuranceSelection, KVxNodeSelection)

 public:
  KVxPatternOccuranceSelection(const UloRef<QNxNode>& pattern, std::uint32_t index, const TQxScenePath& path)
      : KVxNodeSelection(pattern, path, {}, index) {}
  UloRef<QNxNode> Pattern() const { return UloRef<QNxNode>::Trusted(Node()); }
  std::uint32_t GetIndex() const { return Index(); }
};
