#pragma once

#include <vector>

#include "yl/feature/InputModel.h"

class KVxCombineDlg;

// Inputs of the combine feature: tool bodies that are joined to, cut from or intersected with a blank body.
class CombineData : public InputModel {
 public:
  enum EOperation : int { E_Cut = 2, E_Join = 3, E_Intersect = 4 };

  explicit CombineData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;

  void SetDialog(KVxCombineDlg* dialog) { dialog_ = dialog; }
  KVxCombineDlg* GetDialog() const { return dialog_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }
  bool EditingFeature() const { return editing_; }
  void SetKeepToolBodies(bool keep) { keepTools_ = keep; }
  bool KeepToolBodies() const { return keepTools_; }
  void SetDocument(GZxSceneDoc* document) { document_ = document; }

  SmartPtr<GZxSelectionSet> GetBlankSelectionSet() { return blankPicks_.GetSelectionSet(); }
  SmartPtr<GZxSelectionSet> GetToolSelectionSet() { return toolPicks_.GetSelectionSet(); }

  void Reset();  // forgets the feature; the inputs stay

  YLX_INPUT(std::vector<UloRef<QNxBody>>, ToolBodies, tools_);
  YLX_INPUT(UloRef<QNxBody>, BlankBody, blank_);
  YLX_INPUT(int, Operation, operation_) = E_Join;

 private:
  KVxCombineDlg* dialog_ = nullptr;
  bool editing_ = false;
  bool keepTools_ = false;
  PickList blankPicks_{zox::EntityKind::Body};
  PickList toolPicks_{zox::EntityKind::Body};
  GZxSceneDoc* document_ = nullptr;
};
