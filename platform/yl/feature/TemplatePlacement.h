#pragma once

#include <map>
#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/feature/QNxExtraction.h"
#include "qn/feature/QNxFeature.h"

class GZxSceneDoc;
class QNxPart;

// What takes the place of an input of a template: a text for a parameter, else a node.
struct TemplateInput {
  std::wstring text;
  UloRef<QNxNode> node;
};

// Places a catalog feature in a part. Runs inside a transaction, which undoes what a failure leaves.
class TemplatePlacement {
 public:
  TemplatePlacement(GZxSceneDoc* document, const UloRef<QNxPart>& part, const UloRef<QNxTemplate>& made)
      : document_(document), part_(part), template_(made) {}

  // By label. Without one a parameter keeps its value, a body is that which the part has or changed last, and work
  // geometry is that of the same name at the origin, or stays where it was.
  void SetInputs(std::map<std::wstring, TemplateInput> byLabel) { inputs_ = std::move(byLabel); }
  std::vector<std::wstring> GetLabels() const;
  HWxResult Place(UloRef<QNxFeature>& placed);

 private:
  UloRef<QNxNode> InputOf(const UloRef<QNxNode>& formal) const;
  HWxResult StandIn(const QNxFeatureContent& content, QNxNodeCopier& copier, const UloRef<QNxFeature>& placed,
                    QNxNodes& states);
  void AddRows(const QNxFeatureContent& content, const QNxNodeCopier& copier, const UloRef<QNxFeature>& placed);
  HWxResult SetParameters(const QNxNodes& formal, const QNxNodeCopier& copier);

  GZxSceneDoc* document_;
  UloRef<QNxPart> part_;
  UloRef<QNxTemplate> template_;
  std::map<std::wstring, TemplateInput> inputs_;
};
