#pragma once

#include <string>

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxNodeSet.h"
#include "qn/node/QNxPlainClass.h"
#include "qn/sketch/QNxConstraint.h"

class QNxClientFeature;

// Tells how an element of a client feature is to be treated; noted on the element.
class QNxBrowserClientFeatureChildAttribute : public QNxBrowserCollectorChildAttribute {
  ULO_PERSISTENT(QNxBrowserClientFeatureChildAttribute, QNxBrowserCollectorChildAttribute, 0)
 public:
  enum EFlag : uint32_t { kSuppressed = 1, kVisible = 2, kEditable = 4, kHighlight = 8 };

  QNxBrowserClientFeatureChildAttribute(const UloRef<QNxNode>& child, const UloRef<QNxBrowserCollector>& feature)
      : QNxBrowserCollectorChildAttribute(child, feature) {}

  uint32_t GetFlags() const { return flags_; }
  bool IsVisible() const { return flags_ & kVisible; }
  bool IsEditable() const { return flags_ & kEditable; }
  bool IsHighlightedWithFeature() const { return flags_ & kHighlight; }
  bool IsSuppressedByClientFeature() const { return flags_ & kSuppressed; }
  void SetVisible(bool on) { Set(kVisible, on); }
  void SetEditable(bool on) { Set(kEditable, on); }
  void SetHighlightWithFeature(bool on) { Set(kHighlight, on); }
  void SetSuppressedByClientFeature(bool on) { Set(kSuppressed, on); }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollectorChildAttribute>(this);
    a(flags_);
  }

 private:
  QNxBrowserClientFeatureChildAttribute() = default;
  void Set(EFlag flag, bool on) { flags_ = on ? flags_ | flag : flags_ & ~flag; }

  UloField<uint32_t> flags_ = kVisible | kEditable | kHighlight;
};

// An element as it shall be, or is: the node and its flags but for the suppression.
class ClientFeatureElementDef {
 public:
  ClientFeatureElementDef() = default;
  ClientFeatureElementDef(UloRef<QNxNode> node, uint32_t flags) : node_(std::move(node)), flags_(flags) {}
  ClientFeatureElementDef(UloRef<QNxNode> node, const UloRef<QNxBrowserClientFeatureChildAttribute>& attribute)
      : ClientFeatureElementDef(std::move(node), attribute ? attribute->GetFlags() & ~1u : 0) {}
  ClientFeatureElementDef(UloRef<QNxNode> node, bool visible, bool editable, bool highlight)
      : ClientFeatureElementDef(std::move(node), 2u * visible + 4u * editable + 8u * highlight) {}

  bool operator==(const ClientFeatureElementDef&) const = default;

  const UloRef<QNxNode>& GetNode() const { return node_; }
  uint32_t GetFlags() const { return flags_; }
  bool IsVisible() const { return flags_ & QNxBrowserClientFeatureChildAttribute::kVisible; }
  bool IsEditable() const { return flags_ & QNxBrowserClientFeatureChildAttribute::kEditable; }
  bool IsHighlightedWithFeature() const { return flags_ & QNxBrowserClientFeatureChildAttribute::kHighlight; }

  template <class Visit>
  void Members(Visit visit) {
    visit(node_);
    visit(flags_);
  }

 private:
  UloRef<QNxNode> node_;
  uint32_t flags_ = 0;
};

// Stands for its client feature in the order of computation: what the add-in's solution drives depends on it, and it
// on what that solution needs.
class QNxClientFeatureCopier : public QNxDirectedConstraint {
  ULO_PERSISTENT(QNxClientFeatureCopier, QNxDirectedConstraint, 0)
 public:
  explicit QNxClientFeatureCopier(const UloRef<QNxClientFeature>& feature);
  UloRef<QNxClientFeature> GetClientFeature() const { return feature_; }
  bool EndsWithUsers() const override { return false; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxDirectedConstraint>(this);
    a(feature_);
  }

 private:
  QNxClientFeatureCopier() = default;

  UloField<UloRef<QNxClientFeature>> feature_;
};

// A feature that an add-in defines: it groups nodes of the part as its elements.
class QNxClientFeature : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxClientFeature, QNxBrowserCollector, 0)
 public:
  static constexpr HWxGUID g_guid = HWxGUID::FromName("QNxClientFeature");
  enum EClientFlag : uint32_t { kRequiresUpdate = 2, kCreating = 4, kHighlightGraphics = 8 };

  QNxClientFeature(const UloRef<QNxFragment>& fragment, std::wstring clientId, std::wstring featureType,
                   bool customSolved);

  const std::wstring& GetClientId() const { return clientId_; }
  const std::wstring& GetFeatureType() const { return featureType_; }
  bool IsSTLMeshFeature() const { return featureType_.Get() == kStlMesh; }
  bool IsCustomSolved() const { return customSolved_; }  // by the add-in itself
  void SetCustomSolved(bool solved) { customSolved_ = solved; }
  bool IsClientFlagOn(uint32_t bits) const { return clientFlags_ & bits; }
  void SetClientFlag(uint32_t bits, bool on) { clientFlags_ = on ? clientFlags_ | bits : clientFlags_ & ~bits; }
  UloRef<QNxClientFeatureCopier> GetClientFeatureCopier() const { return copier_; }
  uint32_t GetObjectType() const override { return 0x5019100; }

  // The client feature that has the node as an element; null for none.
  static UloRef<QNxClientFeature> OwnerOf(const UloRef<QNxNode>& node);

  // Elements
  static bool CanHold(const UloRef<QNxNode>& node);  // by its kind
  bool AddElement(const UloRef<QNxNode>& node, bool atFront, bool visible, bool editable, bool highlight);
  bool InsertElement(const UloRef<QNxNode>& node, const UloRef<QNxNode>& before, bool visible, bool editable,
                     bool highlight);
  bool RemoveElement(const UloRef<QNxNode>& node);

  // Adds what is switched off with a client feature, and returns with it or one of its elements. The elements remember
  // who switched them off; the caller suppresses the nodes, and others than these add nothing.
  static void SuppressElements(const UloRef<QNxNode>& node, QNxNodeSet& more);
  static void UnsuppressElements(const UloRef<QNxNode>& node, QNxNodeSet& more);

  // Sketches that it consumes
  const QNxNodes& GetConsumedNodes() const { return consumed_; }
  static void RemoveAssociation(const UloRef<QNxClientFeature>& feature, const UloRef<QNxNode>& node);

  // The nodes on which the add-in's solution depends
  void SetDependencyObjects(const QNxNodeSet& objects);
  void AddDependencyObject(const UloRef<QNxNode>& object);
  void RemoveDependencyObject(const UloRef<QNxNode>& object);
  bool IsInDependencySet(const UloRef<QNxNode>& object) const { return dependencies_.Contains(object); }
  void SetDependencyDeleted(bool deleted) { dependencyDeleted_ = deleted; }
  bool IsDependencyDeleted() const { return dependencyDeleted_; }

  const QNxNodes& GetHiddenParameters() const { return hiddenParameters_; }
  void SetHiddenParameters(const QNxNodes& parameters) { hiddenParameters_ = parameters; }
  const QNxNodes& GetParameters() const { return parameters_; }  // that count it as a user
  void SetParameters(const QNxNodes& parameters) { parameters_ = parameters; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxBrowserCollector>(this);
    a(clientId_);
    a(featureType_);
    a(customSolved_);
    a(clientFlags_);
    a(copier_);
    a(consumed_);
    a(dependencies_);
    a(dependencyDeleted_);
    a(hiddenParameters_);
    a(parameters_);
  }

 protected:
  QNxClientFeature() = default;
  void Attach(const UloRef<QNxNode>& child) override;
  void OnDelete() override;

 private:
  friend class QNxSketch;
  static constexpr std::wstring_view kStlMesh = L"STLMesh";

  UloField<std::wstring> clientId_;
  UloField<std::wstring> featureType_;
  UloField<bool> customSolved_;
  UloField<uint32_t> clientFlags_ = kCreating;
  UloField<UloRef<QNxClientFeatureCopier>> copier_;
  UloField<QNxNodes> consumed_;
  UloField<QNxNodes> dependencies_;
  UloField<bool> dependencyDeleted_;
  UloField<QNxNodes> hiddenParameters_;
  UloField<QNxNodes> parameters_;
};
QNX_PLAIN_CLASS(QNxClientObject, QNxClientFeature, 0)

// Counts the client features that use a parameter which an add-in made; noted on that.
class APICreatedParamAttr : public QNxValueAttribute<uint32_t, uint8_t> {
  ULO_PERSISTENT(APICreatedParamAttr, QNxAttribute, 0)
  APICreatedParamAttr() = default;

 public:
  explicit APICreatedParamAttr(const UloRef<QNxObject>& parameter) : QNxValueAttribute(parameter, 0, 0) {}
  uint32_t GetUseCount() const { return Get<0>(); }
  void SetUseCount(uint32_t count) { Set<0>(count); }
  bool IsInUse() const { return Get<1>(); }
  void SetInUse(bool used) { Set<1>(static_cast<uint8_t>(used)); }
};

struct ClientFeatureUtil {
  static void ToggleParameterVisible(const UloRef<QNxNode>& parameter, bool visible);
};
