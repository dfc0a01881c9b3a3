#pragma once

#include <string>

#include "qn/sketch/QNxGeometry3.h"
#include "yl/YLxLine.h"

class QNxPart;

// Work features on a transcript line. Those of the origin stand there by their label, so that the line fits every part:
//   … | Origin Plane = String "XY Plane" | …
struct YLxWorkFeature {
  static UloRef<QNxGeometry3> FindInOrigin(const UloRef<QNxPart>& part, const std::wstring& label);

  // Tells which ones there are.
  static void Refuse(YLxLine& line, const std::wstring& key, const std::wstring& label, const UloRef<QNxPart>& part,
                     const UloMetaType* kind);

  template <class Geometry>
  static void Pass(YLxLine& line, const std::wstring& key, const UloRef<QNxPart>& part, UloRef<Geometry>& feature) {
    const std::wstring originKey = L"Origin " + key;
    std::wstring label;
    if (line.IsReading()) {
      line.HasOneOf({originKey, key});
      line.Later(originKey.c_str(), label);
      if (!label.empty()) feature = UloRef<Geometry>(FindInOrigin(part, label));
      if (!label.empty() && !feature) Refuse(line, originKey, label, part, Geometry::Meta());
    } else if (line.IsWriting() && feature && feature->IsGeomFlagOn(QNxGeometry::kBase)) {
      label = feature->GetBrowserLabel();
      line(originKey.c_str(), label);
    }
    if (label.empty()) line.Later(key.c_str(), feature);
  }
};
