#pragma once

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxFeature.h"

// The flange that a sheet-metal part starts with: a folder of the browser for its plate and the bends at it.
class DYxBaseFlangeFeature : public QNxBrowserCollector {
  ULO_PERSISTENT(DYxBaseFlangeFeature, QNxBrowserCollector, 0)
 public:
  explicit DYxBaseFlangeFeature(const UloRef<QNxFragment>& fragment) : QNxBrowserCollector(fragment) {}

  const UloRef<QNxFeature>& GetPlate() const { return plate_; }  // null while it has none
  void SetPlate(const UloRef<QNxFeature>& plate) { plate_ = plate; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollector>(this);
    a(plate_);
  }

 protected:
  DYxBaseFlangeFeature() = default;

 private:
  UloField<UloRef<QNxFeature>> plate_;
};
