#pragma once

#include <string>
#include <vector>

#include "qn/feature/QNxNodeCopier.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/node/QNxAttributes.h"

class QNxBody;
class QNxGeometry3;

// What features consist of, and what they were made on.
struct QNxFeatureContent {
  QNxNodes features;               // in their order
  QNxNodeCopier::Objects objects;  // they and all that goes along
  QNxNodes made;                   // bodies that begin with one of the features
  QNxNodes brought;                // bodies that a base feature brings in
  QNxNodes bodies;                 // others, which they change or look at
  QNxNodes places;                 // work geometry

  QNxNodes Parameters() const;  // those with names

  // Copies the features with a copier that has a stand-in for each body and place.
  HWxResult Copy(QNxNodeCopier& copier) const;
};

// Features that are to become a template.
class QNxFeatureExtractionContext {
 public:
  explicit QNxFeatureExtractionContext(bool = false) {}

  static bool ValidExtractionFeature(const UloRef<QNxNode>& node, bool = true);
  bool AddFeature(const UloRef<QNxNode>& node, bool = false);  // false for what can't be extracted
  const QNxNodes& GetFeatures() const { return features_; }

  // Finds what goes along. Fails for a feature that needs another one, or a face or edge.
  HWxResult IdentifyNodesToExtract();
  const QNxFeatureContent& GetContent() const { return content_; }
  // Makes a template in the segment; the part is only read.
  HWxResult ExtractFeaturesToTemplate(const std::wstring& name, UloSegment* segment, UloRef<QNxComplexTemplate>& made);

 private:
  QNxNodes features_;
  QNxFeatureContent content_;
};

// Lists what a template holds: features, then bodies that begin with them, bodies that they bring in, other bodies,
// work geometry and named parameters. Each body and place is there to be replaced; its name is its label.
class QNxTemplateContentAttribute
    : public QNxValueAttribute<QNxNodes, QNxNodes, QNxNodes, QNxNodes, QNxNodes, QNxNodes> {
  QNX_VALUES(QNxTemplateContentAttribute)
  QNxFeatureContent GetContent() const;
  const QNxNodes& GetParameters() const { return Get<5>(); }
};

// On a placed catalog feature: what was copied for it, and goes with it.
class QNxPlacedNodesAttribute : public QNxValueAttribute<QNxNodes> {
  QNX_VALUES(QNxPlacedNodesAttribute)
  const QNxNodes& GetNodes() const { return Get(); }

 protected:
  void OnDelete() override;
};

namespace QNxTemplateUtil {
// Work geometry of the same kind in the same place, which follows nothing
UloRef<QNxNode> MakeLike(const UloRef<QNxFragment>& fragment, const UloRef<QNxNode>& place);
// The template with its attributes, in another segment or under another GUID
HWxResult CopyTo(const UloRef<QNxTemplate>& source, UloSegment* segment, const HWxGUID& guid,
                 UloRef<QNxComplexTemplate>& copy);
// The template of that GUID in the segment, copied there when it has none
HWxResult BringInto(const UloRef<QNxTemplate>& source, UloSegment* segment, UloRef<QNxComplexTemplate>& there);
}  // namespace QNxTemplateUtil
