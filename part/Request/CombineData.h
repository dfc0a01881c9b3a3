#pragma once

#include <string>
#include <vector>

#include "gz/GZxSelectionSet.h"
#include "qn/feature/QNxFeature.h"
#include "tq/TQxScenePath.h"
#include "ulo/UloRef.h"

class GZxSceneDoc;
class KVxCombineDlg;
class KVxPartNode;
class QNxBody;
class QNxFragment;
class QNxPart;
class YLxLine;

// Inputs of the combine feature: tool bodies that are joined to, cut from or intersected with a blank body.
class CombineData {
 public:
  enum EOperation : int { E_Cut = 2, E_Join = 3, E_Intersect = 4 };

  explicit CombineData(const UloRef<QNxPart>& part) : part_(part) {}
  virtual ~CombineData() = default;
  CombineData(const CombineData&) = default;
  CombineData& operator=(const CombineData&) = default;

  void SetDialog(KVxCombineDlg* dialog) { dialog_ = dialog; }
  KVxCombineDlg* GetDialog() const { return dialog_; }
  void SetFeatureName(const std::wstring& name) { featureName_ = name; }
  const std::wstring& GetFeatureName() const { return featureName_; }
  void SetFeature(const UloRef<QNxFeature>& feature) { feature_ = feature; }
  const UloRef<QNxFeature>& GetFeature() const { return feature_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }
  bool EditingFeature() const { return editing_; }
  void SetToolBodies(const std::vector<UloRef<QNxBody>>& bodies) { tools_ = bodies; }
  const std::vector<UloRef<QNxBody>>& GetToolBodies() const { return tools_; }
  void SetBlankBody(const UloRef<QNxBody>& body) { blank_ = body; }
  const UloRef<QNxBody>& GetBlankBody() const { return blank_; }
  void SetOperation(int operation) { operation_ = operation; }
  int GetOperation() const { return operation_; }
  void SetKeepToolBodies(bool keep) { keepTools_ = keep; }
  bool KeepToolBodies() const { return keepTools_; }
  void SetPartNode(const UloRef<KVxPartNode>& node) { partNode_ = node; }
  const UloRef<KVxPartNode>& GetPartNode() const { return partNode_; }
  void SetContainingPart(const UloRef<QNxPart>& part) { part_ = part; }
  const UloRef<QNxPart>& GetContainingPart() const { return part_; }
  void SetFragment(const UloRef<QNxFragment>& fragment) { fragment_ = fragment; }
  UloRef<QNxFragment> GetFragment() const { return fragment_; }
  void SetComponentPath(const TQxScenePath& path) { componentPath_ = path; }
  const TQxScenePath& GetComponentPath() const { return componentPath_; }
  void SetDocument(GZxSceneDoc* document) { document_ = document; }

  // Made when they are first asked for.
  SmartPtr<GZxSelectionSet> GetBlankSelectionSet();
  SmartPtr<GZxSelectionSet> GetToolSelectionSet();

  void Reset();  // forgets the feature; the inputs stay

  // The inputs on a transcript line, written and read.
  void Keys(YLxLine& line, bool creates);

 private:
  KVxCombineDlg* dialog_ = nullptr;
  std::wstring featureName_;
  UloRef<QNxFeature> feature_;
  bool editing_ = false;
  std::vector<UloRef<QNxBody>> tools_;
  UloRef<QNxBody> blank_;
  int operation_ = E_Join;
  bool keepTools_ = false;
  UloRef<KVxPartNode> partNode_;
  UloRef<QNxPart> part_;
  UloRef<QNxFragment> fragment_;
  TQxScenePath componentPath_;
  SmartPtr<GZxSelectionSet> blankSelection_;
  SmartPtr<GZxSelectionSet> toolSelection_;
  GZxSceneDoc* document_ = nullptr;
};
