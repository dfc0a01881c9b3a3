#pragma once

#include "gz/OWxObjectDefaults.h"
#include "tq/HQxValues.h"

class GZxSceneDoc;

// Drafting standards of a document. A part has no drawings: the one in use says how new objects look.
class YRxStandardManager : public UloIDed {
  ULO_PERSISTENT(YRxStandardManager, UloIDed, 1)

 public:
  const UloRef<OWxStylesStandard>& GetCurrentStandardStyle() const { return current_; }  // null: none is in use
  void SetCurrentStandardStyle(const UloRef<OWxStylesStandard>& standard) { current_ = standard; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a.Since(1, current_, UloRef<OWxStylesStandard>());
  }

 private:
  UloField<UloRef<OWxStylesStandard>> current_;
};

class YRxLineStyleManager : public UloIDed {
  ULO_PERSISTENT(YRxLineStyleManager, UloIDed, 0)
};

// Styles of annotations
class YRxTextStyle final : public GZxStyle {
  ULO_PERSISTENT(YRxTextStyle, GZxStyle, 0)

 public:
  explicit YRxTextStyle(const std::wstring& name) : GZxStyle(name) {}

 private:
  YRxTextStyle() = default;
};
class YRxDimensionStyle final : public GZxStyle {
  ULO_PERSISTENT(YRxDimensionStyle, GZxStyle, 0)

 public:
  explicit YRxDimensionStyle(const std::wstring& name) : GZxStyle(name) {}

 private:
  YRxDimensionStyle() = default;
};

struct YRxLineTypeUtil {
  static HQxLineStyle CreateHQxLineStyle(float scale, uint32_t type, float width) { return {type, {scale, width}}; }
};

namespace YRxStandardMigrateUtil {
// Whether the text styles of an older standard must be replaced. No standard here is older.
inline bool CheckQuibStyleMigrationFlag(const YRxStandardManager*, int, bool) { return false; }
}  // namespace YRxStandardMigrateUtil

namespace YRxStyleUtil {
// Replaces the text style of sketches after such a migration.
inline void SetSketchTextDefaultStyle(GZxSceneDoc*, bool inch) {}
}  // namespace YRxStyleUtil
