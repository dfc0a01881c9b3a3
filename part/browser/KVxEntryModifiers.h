#pragma once

#include "lh/LHxEntry.h"
#include "lh/LHxEntryModifier.h"

class EVxConstructionEnvCtx;
class KVxFlatPatternEditCtx;
class QNxBaseSolidCollector;
class QNxFeature;
class QNxImportFileObjectCollector;
class YLxCommandCtx;

// While an edit mode is on, the rows outside of what it works on are shaded.
class KVxEnvironmentModifier : public LHxPassThruModifier {
 public:
  static constexpr COLORREF kShade = 0xD5D5D5;

  // Keeps the colour of an entry that belongs to the mode, and of all below it.
  COLORREF BackgroundColor(COLORREF colour, const Path& path, const LHxEntry* entry) const override;

 protected:
  using LHxPassThruModifier::LHxPassThruModifier;
  virtual bool Belongs(const LHxEntry& entry) const = 0;
};

class SketchModifier final : public KVxEnvironmentModifier {
 public:
  SketchModifier(const LHxContext& context, const YLxCommandCtx* mode) : KVxEnvironmentModifier(context), mode_(mode) {}

 private:
  bool Belongs(const LHxEntry& entry) const override;
  const YLxCommandCtx* mode_;
};

class Sketch3Modifier final : public KVxEnvironmentModifier {
 public:
  Sketch3Modifier(const LHxContext& context, const YLxCommandCtx* mode)
      : KVxEnvironmentModifier(context), mode_(mode) {}

 private:
  bool Belongs(const LHxEntry& entry) const override;
  const YLxCommandCtx* mode_;
};

// Shows the browser as modes see it that edit one node: only its row belongs to them.
template <class Node>
class KVxNodeModifier final : public KVxEnvironmentModifier {
 public:
  KVxNodeModifier(const LHxContext& context, const UloRef<Node>& node) : KVxEnvironmentModifier(context), node_(node) {}

 private:
  bool Belongs(const LHxEntry& entry) const override { return entry.Subject() == node_; }
  UloRef<Node> node_;
};
using BaseSurfModifier = KVxNodeModifier<QNxFeature>;
using SolidEditModifier = KVxNodeModifier<QNxBaseSolidCollector>;
using SurfaceRepairModifier = KVxNodeModifier<QNxImportFileObjectCollector>;

class ConstructionEnvModifier final : public KVxEnvironmentModifier {
 public:
  explicit ConstructionEnvModifier(const LHxContext& context) : KVxEnvironmentModifier(context) {}

 private:
  bool Belongs(const LHxEntry& entry) const override;
};

// Shades what does not stand below the entry of the flat pattern's part.
class FlatPatternModifier final : public LHxPassThruModifier {
 public:
  FlatPatternModifier(const LHxContext& context, const KVxFlatPatternEditCtx* mode)
      : LHxPassThruModifier(context), mode_(mode) {}
  COLORREF BackgroundColor(COLORREF colour, const Path& path, const LHxEntry* entry) const override;

 private:
  const KVxFlatPatternEditCtx* mode_;
};
