#pragma once

#include <vector>

#include "tq/TQxScenePath.h"
#include "ulo/UloIDed.h"

class GZxRenderingStyle;

struct TQxAttributePriority {
  explicit TQxAttributePriority(int32_t priority = 0) : value(priority) {}
  int32_t value;
};

// Says how the nodes below the one that carries it are shown, all of them or the one at a path.
class TQxOccSpecAttribute : public UloIDed {
  ULO_PERSISTENT(TQxOccSpecAttribute, UloIDed, 0)

 public:
  void SetPriority(TQxAttributePriority priority) { priority_ = priority.value; }
  bool IsDocSpecific() const { return docSpecific_; }
  void SetDocSpecific(bool specific) { docSpecific_ = specific; }
  bool IsTransient() const override { return transient_ || UloIDed::IsTransient(); }
  void SetTransient(bool transient) { transient_ = transient; }  // before it is pushed
  const TQxScenePath& GetOccurrencePath() const { return path_; }
  void SetPendingPath(const TQxScenePath& path) { path_ = path; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(priority_);
    a(docSpecific_);
    a(transient_);
    a(path_);
  }

 protected:
  TQxOccSpecAttribute() = default;

 private:
  UloField<int32_t> priority_;
  UloField<bool> docSpecific_;
  UloField<bool> transient_;
  UloField<TQxScenePath> path_;
};

// The attributes of a scene node, in order; those that are not saved come last.
class TQxAttributeStack : public UloIDed {
  ULO_PERSISTENT(TQxAttributeStack, UloIDed, 0)

 public:
  TQxAttributeStack() = default;

  std::vector<UloRef<TQxOccSpecAttribute>> GetAttributes() const;
  // The first of the class.
  template <class Attribute>
  UloRef<Attribute> Find() const {
    return UloRef<Attribute>::Trusted(Find(Attribute::Meta()));
  }
  UloRef<TQxOccSpecAttribute> Find(const UloMetaType* type) const;
  // Adds an attribute; one that is there already is not doubled.
  void Push(const UloRef<TQxOccSpecAttribute>& attribute);
  void Remove(const UloRef<TQxOccSpecAttribute>& attribute);
  void Mark() { mark_ = {attributes_.size(), passing_.size()}; }
  // Drops what was pushed since.
  void PopToMark();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(attributes_);
  }

 private:
  UloField<std::vector<UloRef<TQxOccSpecAttribute>>> attributes_;
  UloField<std::vector<UloRef<TQxOccSpecAttribute>>> passing_;  // not saved
  UloField<std::pair<size_t, size_t>> mark_;
};

// An attribute with one value.
template <class Value>
class TQxValueAttribute : public TQxOccSpecAttribute {
 public:
  const Value& GetValue() const { return value_; }
  void SetValue(Value value) { value_ = std::move(value); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<TQxOccSpecAttribute>(this);
    a(value_);
  }

 protected:
  explicit TQxValueAttribute(Value value = {}) : value_(std::move(value)) {}

 private:
  UloField<Value> value_;
};

class TQxVisibilityAttribute : public TQxValueAttribute<bool> {
 public:
  bool IsVisible() const { return GetValue(); }
  void SetVisibility(bool visible) { SetValue(visible); }

 protected:
  explicit TQxVisibilityAttribute(bool visible) : TQxValueAttribute(visible) {}
  TQxVisibilityAttribute(TQxAttributePriority priority, bool visible) : TQxValueAttribute(visible) {
    SetPriority(priority);
  }
};

// Visibility of nodes, of bodies, and of each kind of node that the document shows or hides as a whole: those sit on
// the scene root, and an absent one means visible.
#define TQX_VISIBILITY_ATTRIBUTES(Row)                                                                           \
  Row(TQxSceneVisibilityAttr) Row(EVxVisibilityAttr) Row(YLxBodyVisibilityAttr) Row(YLxCnstrSurfaceVisAttribute) \
      Row(YLxSketchNodeVisAttribute) Row(YLxSketch3dNodeVisAttribute) Row(YLx3dAnnoNodeVisAttribute)             \
          Row(YLxUCSAttribute) Row(YLxWorkplaneNodeVisAttribute) Row(YLxWorkaxisNodeVisAttribute)                \
              Row(YLxWorkpointNodeVisAttribute)

#define TQX_DECLARE(Class)                                                                            \
  class Class final : public TQxVisibilityAttribute {                                                 \
    ULO_PERSISTENT(Class, TQxOccSpecAttribute, 0)                                                     \
                                                                                                      \
   public:                                                                                            \
    explicit Class(bool visible = true) : TQxVisibilityAttribute(visible) {}                          \
    Class(TQxAttributePriority priority, bool visible) : TQxVisibilityAttribute(priority, visible) {} \
  };
TQX_VISIBILITY_ATTRIBUTES(TQX_DECLARE)
#undef TQX_DECLARE

// The appearance of a part and the occurrences that it does not hold for.
class KVxPartDrawAttr final : public TQxValueAttribute<UloRef<GZxRenderingStyle>> {
  ULO_PERSISTENT(KVxPartDrawAttr, TQxOccSpecAttribute, 0)

 public:
  KVxPartDrawAttr() = default;

  const UloRef<GZxRenderingStyle>& GetStyle() const { return GetValue(); }
  void SetStyle(const UloRef<GZxRenderingStyle>& style) { SetValue(style); }
  const std::vector<TQxScenePath>& GetExceptionPaths() const { return exceptions_; }
  void AddExceptionPath(const TQxScenePath& path) { exceptions_.Append(path); }

  template <class Archive>
  void Fields(Archive& a) {
    TQxValueAttribute::Fields(a);
    a(exceptions_);
  }

 private:
  UloField<std::vector<TQxScenePath>> exceptions_;
};

class KVxPartRoleAttr final : public TQxValueAttribute<uint32_t> {
  ULO_PERSISTENT(KVxPartRoleAttr, TQxOccSpecAttribute, 0)
 public:
  KVxPartRoleAttr() = default;
};

class YLxBodyTransparencyAttr final : public TQxValueAttribute<double> {
  ULO_PERSISTENT(YLxBodyTransparencyAttr, TQxOccSpecAttribute, 0)
 public:
  explicit YLxBodyTransparencyAttr(TQxAttributePriority priority = TQxAttributePriority(0), double transparency = 0.25)
      : TQxValueAttribute(transparency) {
    SetPriority(priority);
  }
};

class YLxCOGAttribute final : public TQxOccSpecAttribute {
  ULO_PERSISTENT(YLxCOGAttribute, TQxOccSpecAttribute, 0)
 public:
  YLxCOGAttribute() = default;
};

// The value is a flag word.
class YLxMeshFeatureAttr final : public TQxValueAttribute<uint32_t> {
  ULO_PERSISTENT(YLxMeshFeatureAttr, TQxOccSpecAttribute, 0)

 public:
  explicit YLxMeshFeatureAttr(uint32_t flags = 0, uint32_t facets = 0) : TQxValueAttribute(flags), facets_(facets) {}

  uint32_t GetFacetCount() const { return facets_; }
  // The mesh shows the colours of its facets, not its own.
  void SetAsMeshFeature(bool as) { asMeshFeature_ = as; }

  template <class Archive>
  void Fields(Archive& a) {
    TQxValueAttribute::Fields(a);
    a(facets_);
    a(asMeshFeature_);
  }

 private:
  UloField<uint32_t> facets_;
  UloField<bool> asMeshFeature_;
};
