#pragma once

#include <string>

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/node/QNxNodeSet.h"

class QNxBody;
class QNxFeature;
class QNxPart;

// Holds one base feature, and shows it under a name.
class QNxBaseSolidCollector : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxBaseSolidCollector, QNxBrowserCollector, 0)
 public:
  QNxBaseSolidCollector(const UloRef<QNxFragment>& fragment, const std::wstring& name) : QNxBrowserCollector(fragment) {
    SetName(name);
  }
  UloRef<QNxFeature> GetFeature() const;
  // The collector that holds a base feature; null when it has none.
  static UloRef<QNxBaseSolidCollector> Of(const UloRef<QNxFeature>& feature);
  // Makes a collector that takes the place of the feature.
  static UloRef<QNxBaseSolidCollector> MakeFor(const UloRef<QNxFeature>& feature);

 private:
  QNxBaseSolidCollector() = default;
};

// Groups what came from one file: base features, surfaces before the rest, and what an analysis found about them.
class QNxImportFileObjectCollector : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxImportFileObjectCollector, QNxBrowserCollector, 0)
 public:
  QNxImportFileObjectCollector(const UloRef<QNxFragment>& fragment, const std::wstring& name)
      : QNxBrowserCollector(fragment) {
    SetName(name);
  }

  // Puts each list behind the children of its kind that are there, and so their rows. The children leave the file that
  // had them.
  void InsertChildren(const UloRef<QNxPart>& part, const QNxNodes& multiBodySurfaces, const QNxNodes& otherSurfaces,
                      const QNxNodes& others);
  std::vector<UloRef<QNxFeature>> GetBaseFeatures() const;
  std::vector<UloRef<QNxBody>> GetInputBodies() const;  // those that are repaired

  UloRef<UloIDed> GetDataAnalyst() const { return analyst_; }
  void SetDataAnalyst(const UloRef<UloIDed>& analyst) { analyst_ = analyst; }

  // The one child that is shown while it is repaired; null: all
  UloRef<QNxNode> GetIsolated() const { return isolated_; }
  void SetIsolated(const UloRef<QNxNode>& child) { isolated_ = child; }
  void ClearIsolateStatus() { isolated_ = nullptr; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollector>(this);
    a(analyst_);
    a(isolated_);
  }

 private:
  QNxImportFileObjectCollector() = default;

  UloField<UloRef<UloIDed>> analyst_;
  UloField<UloRef<QNxNode>> isolated_;
};
