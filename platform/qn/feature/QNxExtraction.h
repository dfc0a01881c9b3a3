#pragma once

#include <string>
#include <vector>

#include "qn/feature/QNxNameTable.h"
#include "qn/feature/QNxNodeCopier.h"
#include "qn/feature/QNxTemplate.h"
#include "qn/feature/QNxTemplateInputs.h"
#include "qn/node/QNxAttributes.h"

class QNxBody;
class QNxGeometry3;
class QNxPlanarSketch;
class QNxUnitManager;

// The nodes of which features consist, and those on which they were made
struct QNxFeatureContent {
  QNxNodes features;               // in their order, with work geometry that was selected
  QNxNodeCopier::Objects objects;  // they and all that goes along
  QNxNodes made;                   // bodies that begin with one of the features
  QNxNodes brought;                // bodies that a base feature brings in
  QNxNodes bodies;                 // others, which the features change or look at
  QNxNodes places;                 // work geometry
  QNxNameTable names;              // of the faces, edges and vertices that they use
  QNxPunchSettings punch;

  QNxNodes Parameters() const;  // those with names

  // Copies the features with a copier that has a stand-in for each body and place.
  HWxResult Copy(QNxNodeCopier& copier) const;
};

// Features that are to become a template.
class QNxFeatureExtractionContext {
 public:
  explicit QNxFeatureExtractionContext(bool = false) {}

  static bool ValidExtractionFeature(const UloRef<QNxNode>& node, bool = true);
  // Adds a feature; false for what can't be extracted. A placed catalog feature or a client feature brings its
  // features, all or none.
  bool AddFeature(const UloRef<QNxNode>& node, bool = false);
  const QNxNodes& GetFeatures() const { return features_; }

  // Finds what goes along. Fails for a feature that needs another one, or a face or edge.
  HWxResult IdentifyNodesToExtract();
  const QNxFeatureContent& GetContent() const { return content_; }

  // The author's words about the inputs; there are none before the nodes are identified.
  QNxTemplateInputItemList& GetTemplateInputs() { return inputs_; }
  bool GetIsPunch() const { return punch_.isPunch; }
  void SetIsPunch(bool isPunch) { punch_.isPunch = isPunch; }
  const std::wstring& GetPunchId() const { return punch_.id; }
  void SetPunchId(std::wstring id) { punch_.id = std::move(id); }
  const std::wstring& GetDepthExpression() const { return punch_.depth; }
  void SetDepthExpression(std::wstring depth) { punch_.depth = std::move(depth); }
  UloRef<QNxPlanarSketch> Get2dAltRepSketch() const;  // of one of the features
  void Set2dAltRepSketch(const UloRef<QNxPlanarSketch>& sketch, bool = false, bool = false);

  // Writes the units of the author's document behind bare numbers, so that they count in these wherever the feature is
  // placed.
  void WriteUnits(const UloRef<QNxUnitManager>& units);

  // Take over and change what is said about the inputs of a template that is there.
  void InitializeFromTemplate(const UloRef<QNxTemplate>& made);
  void DescribeTemplate(const UloRef<QNxTemplate>& made) const;

  // Makes a template in the segment; the part is only read.
  HWxResult ExtractFeaturesToTemplate(const std::wstring& name, UloSegment* segment, UloRef<QNxComplexTemplate>& made);

 private:
  bool AddParts(const QNxNodes& parts);
  void ListInputs();

  QNxNodes features_;
  QNxFeatureContent content_;
  QNxTemplateInputItemList inputs_;
  QNxPunchSettings punch_;
};

// Lists what a template holds: features, then bodies that begin with them, bodies that they bring in, other bodies,
// work geometry and named parameters. Each body and place is there to be replaced; its name is its label.
class QNxTemplateContentAttribute
    : public QNxValueAttribute<QNxNodes, QNxNodes, QNxNodes, QNxNodes, QNxNodes, QNxNodes> {
  QNX_VALUES(QNxTemplateContentAttribute)
  QNxFeatureContent GetContent() const;
  const QNxNodes& GetParameters() const { return Get<5>(); }
};

// Lists the nodes that were copied for a placed catalog feature, and go with it.
class QNxPlacedNodesAttribute : public QNxValueAttribute<QNxNodes> {
  QNX_VALUES(QNxPlacedNodesAttribute)
  const QNxNodes& GetNodes() const { return Get(); }
  void Add(const QNxNodes& nodes);

 protected:
  void OnDelete() override;
};

// Tells how a catalog feature was placed, so that it can be moved: the copies in the order of the template, the work
// geometry that was selected by its labels, and the offset along the faces.
class QNxPlacementAttribute
    : public QNxValueAttribute<std::vector<UloRef<UloIDed>>, std::vector<std::wstring>, std::vector<double>> {
  QNX_VALUES(QNxPlacementAttribute)
  const std::vector<UloRef<UloIDed>>& GetCopies() const { return Get<0>(); }
  const std::vector<std::wstring>& GetSelected() const { return Get<1>(); }
  const std::vector<double>& GetOffset() const { return Get<2>(); }
};

namespace QNxTemplateUtil {
// The body that a base feature brings in, with names of its own
UloRef<QNxBody> BringShape(const UloRef<QNxFragment>& fragment, const UloRef<QNxBody>& source);
// Work geometry of the same kind in the same place, which follows nothing
UloRef<QNxNode> MakeLike(const UloRef<QNxFragment>& fragment, const UloRef<QNxNode>& place);
// The template with its attributes, in another segment or under another GUID
HWxResult CopyTo(const UloRef<QNxTemplate>& source, UloSegment* segment, const HWxGUID& guid,
                 UloRef<QNxComplexTemplate>& copy);
// The template of that GUID in the segment, copied there when it has none
HWxResult BringInto(const UloRef<QNxTemplate>& source, UloSegment* segment, UloRef<QNxComplexTemplate>& there);
}  // namespace QNxTemplateUtil
