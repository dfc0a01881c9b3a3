/*
 * Keeps the user's settings in memory, in one group for each area, such as files, sketches and
 * parts. GZxPreferences owns the groups and hands out references, so a caller reads and changes
 * the stored settings themselves, not a copy. The setters only store a value; they tell nobody of
 * the change.
 */
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "tq/HQxValues.h"

struct GZxFilePreferences {
  bool loadAllOnView = false;
  bool updateMassOnSave = false;
  std::wstring designView;

  bool GetUpdateMassOnSave() const { return updateMassOnSave; }
};

class GZxSketchPreferences {
 public:
  // Single bits, so several can be on at once: 0x1 and 0x10 together are 0x11.
  enum EFlag : std::uint32_t {
    E_PlaneNormalZ = 0x1,  // initial sketch plane
    E_PlaneNormalY = 0x2,
    E_PlaneNormalX = 0x4,
    E_NoBaseSketch = 0x10
  };

  // True when at least one of the bits is on: with flags 0x1, asking for 0x3 gives true.
  bool IsFlagOn(std::uint32_t bits) const { return (flags_ & bits) != 0; }
  // Leaves the other bits alone, so a change from one plane to another needs ClearFlag for the old
  // one.
  void SetFlag(std::uint32_t bits) { flags_ |= bits; }
  // Clearing 0x1 in 0x11 leaves 0x10.
  void ClearFlag(std::uint32_t bits) { flags_ &= ~bits; }

  bool projectOrigin = false;
  bool autoProjectEdges = false;

 private:
  std::uint32_t flags_ = 0;
};

class GZxPartPreferences {
 public:
  bool GetEnableConstructionEnvironment() const { return constructionEnvironment_; }
  void SetEnableConstructionEnvironment(bool enable) { constructionEnvironment_ = enable; }

  bool consumeInputsInBrowser = true;
  bool extendedNames = false;

 private:
  bool constructionEnvironment_ = false;
};

struct GZxCatalogPreferences {
  bool instanceKeyInNames = false;
};

struct GZxAssemblyPreferences {
  bool adaptivePastedFeatures = false;
};

class GZxColorSchemePreferences {
 public:
  // Colours by what they mark; all differ.
  using Scheme = std::array<HQxColor, 16>;

  const HQxMaterial& GetPartColor() const { return partColor_; }
  void SetPartColor(const HQxMaterial& color) { partColor_ = color; }
  const Scheme& GetCurrentScheme() const;

 private:
  HQxMaterial partColor_{{0.7f, 0.7f, 0.72f, 1}};
};

// The settings of the user for all documents. Changed only by the program that shows them.
class GZxPreferences {
 public:
  GZxFilePreferences& GetFilePreferences() { return file_; }
  GZxSketchPreferences& GetSketchPreferences() { return sketch_; }
  GZxPartPreferences& GetPartPreferences() { return part_; }
  GZxCatalogPreferences& GetCatalogPreferences() { return catalog_; }
  GZxColorSchemePreferences& GetColorSchemePreferences() { return colors_; }
  GZxAssemblyPreferences& GetAssemblyPreferences() { return assembly_; }

 private:
  GZxFilePreferences file_;
  GZxSketchPreferences sketch_;
  GZxPartPreferences part_;
  GZxCatalogPreferences catalog_;
  GZxColorSchemePreferences colors_;
  GZxAssemblyPreferences assembly_;
};
