#pragma once

#include <optional>

#include "qn/feature/XTxThreadInfo.h"
#include "yl/feature/InputModel.h"

// Sizes of the chosen thread for the dialog, in centimetres
struct ThreadDisplayInfo {
  double axialPitch = 0;
  double radialDepth = 0;
};

// Inputs of the thread feature: cylinders and cones, how much of them the thread covers, and its entry of the thread
// table. A thread that is shorter than its faces starts at a reference edge, past an offset.
class ThreadData : public InputModel {
 public:
  explicit ThreadData(const UloRef<QNxPart>& part) : InputModel(part) {}

  void Keys(YLxLine& line, bool creates) override;
  void States(FeatureStates& states) override;
  std::vector<std::size_t> GetFamilyParameters() const override;

  const SmartPtr<GZxSelectionSet>& GetFaceSelSet() const { return faces_.GetSelectionSet(); }
  const SmartPtr<GZxSelectionSet>& GetEdgeSelSet() const { return edges_.GetSelectionSet(); }
  void AddFace(const ZOxFACE& face);
  void AddEdge(const ZOxEDGE& edge);  // a shorter thread has one, the last
  bool AlreadySelected(const SmartPtr<GZxSelection>& selection) const { return GetFaceSelSet()->Contains(selection); }
  void GetAllFaces(std::vector<ZOxFACE>& faces) const;  // those under the cursor while none is picked
  void GetAllEdges(std::vector<ZOxEDGE>& edges) const;
  void RemoveSelectionSets();
  bool HasFaces() const { return !faces_.IsEmpty(); }
  bool HasStart() const { return fullLength_ || !edges_.IsEmpty(); }
  const WrgVector3d& GetDirectionToThread() const { return direction_; }  // from the reference edge
  void SetDirectionToThread(const WrgVector3d& direction) { direction_ = direction; }

  void Reset();  // for the next thread; lengths and direction stay

  void SetThreadDepthValue(double length);
  void SetThreadOffsetValue(double offset);
  bool GetIsFullLength() const { return fullLength_; }
  void SetFullLength(bool full) { fullLength_ = full; }
  bool GetIsDisplayInModel() const { return display_; }
  void SetDisplayInModel(bool display) { display_ = display; }

  // The thread: a copy of its entry in the table, null when none is chosen.
  const XTxThreadInfo* GetThreadInfo() const { return thread_ ? &*thread_ : nullptr; }
  void SetThreadInfo(const XTxThreadInfo* thread);
  ThreadDisplayInfo GetThreadDisplayInfo() const;
  // An edited thread may have an entry that the table lacks.
  const XTxThreadInfo* GetThreadInfoNotInSpreadSheet() const { return unknown_ ? &*unknown_ : nullptr; }
  void SetThreadInfoNotInSpreadSheet(const XTxThreadInfo& thread) { unknown_ = thread; }
  // The entries that fit the faces, and the one among them that is the same thread; null for none.
  std::vector<const XTxThreadInfo*> GetSpreadSheetData() const;
  const XTxThreadInfo* findEquivalentThreadInfo(const XTxThreadInfo& thread) const;
  // Threads of old files count their radial depth in another way. To be set before the thread.
  bool UsePostVintorRadialDepth() const { return postVintorDepth_; }
  void SetToUsePostVintorRadialDepth(bool use) { postVintorDepth_ = use; }
  bool PreVintorThread() const { return preVintor_; }

  // What the dialog asks the user first, to offer him the right entries.
  void SetThreadInfoOnThreadData(const XTxThreadInfo& thread);
  bool GetIsInternal() const { return internal_; }
  void SetInternal(bool internal) { internal_ = internal; }
  bool GetIsRightHanded() const { return rightHanded_; }
  void SetThreadHandedness(bool right);  // of the thread, too, and of those that are chosen later

  // Notes of the command
  bool IsOk() const { return confirmed_; }
  void SetConfirmed(bool confirmed) { confirmed_ = confirmed; }
  bool EditingFeature() const { return editing_; }
  void SetEditingFeature(bool editing) { editing_ = editing; }
  bool GetIsFaceSelChanged() const { return facesChanged_; }
  void SetFaceSelectionChanged(bool changed) { facesChanged_ = changed; }
  bool isFailedDueToSheetLoading() const { return tableFailed_; }
  void SetFailedDueToSheetLoading(bool failed) { tableFailed_ = failed; }

  // Expressions, such as "10 mm"
  YLX_INPUT(std::wstring, ThreadDepthValue, length_) = L"1.00";
  YLX_INPUT(std::wstring, ThreadOffsetValue, offset_) = L"0.00";
  YLX_INPUT(bool, Reverse, reverse_) = false;
  YLX_INPUT(std::wstring, ThreadFamilyType, family_);

 private:
  static constexpr std::size_t kEdgeColor = 1;

  void Length(FeatureStates& states, std::size_t position, std::wstring& text);
  void ReadThread(const UloRef<QNxFeature>& feature);

  PickList faces_{zox::EntityKind::Face};
  PickList edges_{zox::EntityKind::Edge, kEdgeColor};
  UloRef<QNxBody> body_;  // of the faces
  WrgVector3d direction_ = WrgVector3d::kZAxis;
  bool fullLength_ = true, display_ = true;
  std::optional<XTxThreadInfo> thread_, unknown_;
  bool internal_ = false, rightHanded_ = true;
  bool preVintor_ = false, postVintorDepth_ = true;
  bool confirmed_ = false, editing_ = false, facesChanged_ = false, tableFailed_ = false;
};
