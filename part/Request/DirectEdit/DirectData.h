/*
 * Keeps the inputs of one direct edit step and makes from them what drives its feature. The four
 * models hold what is particular to each kind of request, while the triad, the three moves, the
 * turn and the scales stand here as picks and as text with units. While a step runs, its request
 * calls Compose or ComposeOffset to have the drivers made. For a step that already exists the path
 * runs the other way: one of the four models is read first, then the mode and the feature are set,
 * and ReadComposer comes last.
 */
#pragma once

#include <array>
#include <memory>

#include "Request/DeleteFace/DelFaceData.h"
#include "Request/DirectEdit/DirectReference.h"
#include "Request/MoveBodies/TransformData.h"
#include "Request/PushFace/MoveFaceData.h"
#include "Request/Thicken/ThickenData.h"
#include "gz/GZxChangeRequest.h"
#include "qn/feature/QNxDirectFeature.h"
#include "qn/sketch/QNxDirectComposer.h"

// Inputs of one step of a direct edit. Each kind of step has its own model, which the request of that kind takes; here
// stand the values that move, turn or scale by a triad.
class DirectData {
 public:
  enum EDirectMode : int { E_MoveFace, E_Size, E_RotateFace, E_DeleteFace, E_MoveBody, E_RotateBody, E_ScaleBody };
  enum EMoveReferenceMode : int { E_NoReference, E_MeasureFrom, E_SnapTo };
  enum EMoveOrderMode : int {};  // kept for the dialog
  enum ERotateMode : int { E_AboutX, E_AboutY, E_AboutZ, E_Parallel };

  // Places the axes. The selections may be missing: the part then has the origin and the axes.
  class TriadData {
   public:
    enum ETransformMode : int { E_Part, E_Local };

    const SmartPtr<GZxSelection>& GetOriginSel() const { return origin_.GetSelection(); }
    void SetOriginSel(const SmartPtr<GZxSelection>& pick) { origin_.SetSelection(pick); }
    const SmartPtr<GZxSelection>& GetAlignmentSel() const { return alignment_.GetSelection(); }
    void SetAlignmentSel(const SmartPtr<GZxSelection>& pick);

    // The macro ends in the declaration of the field, so a default can follow it, and it gives the
    // Get and Set methods of that name.
    YLX_INPUT(ETransformMode, TransformMode, mode_) = E_Local;

   public:
    bool IsAlignedToX() const { return alignedToX_; }
    void SetIsAlignedToX(bool aligned) { alignedToX_ = aligned; }
    bool IsUseAlignment() const { return usesAlignment_; }
    void SetUseAlignment(bool use) { usesAlignment_ = use; }

   private:
    // DirectData needs the references themselves to make geometry and to pass their keys, while
    // the public methods hand out just the picks.
    friend class DirectData;

    DirectReference origin_, alignment_;
    bool alignedToX_ = true;
    bool usesAlignment_ = false;
  };

  explicit DirectData(const UloRef<QNxComponent>& component);

  void Keys(YLxLine& line);
  // Makes what drives the transform of a step, in place of what drove it before.
  HWxResult Compose(FeatureStates& states, const UloRef<QNxTransform>& transform,
                    std::vector<UloRef<QNxReal>>& parameters) const;
  // Serves as the composer of the thicken model, but just while the step runs.
  HWxResult ComposeOffset(FeatureStates& states, const ZOxFACE& face, const UloRef<QNxReal>& offset);
  // Call this after the mode and the direct feature have been set, as the read request does.
  void ReadComposer(GZxSceneDoc* document, const UloRef<QNxFeature>& step);
  bool GetKRVCustomData(GZxChangeRequest::UsageData& data) const;

  // The models belong to this one.
  MoveFaceData* GetMoveFaceData() const { return moveFaces_.get(); }
  ThickenData* GetThickenData() const { return thicken_.get(); }
  TransformData* GetMoveBodyData() const { return moveBodies_.get(); }
  DelFaceData* GetDelFaceData() const { return deleteFaces_.get(); }
  void SetMoveFaceData(MoveFaceData* data) { Take(moveFaces_, data); }
  void SetThickenData(ThickenData* data) { Take(thicken_, data); }
  void SetMoveBodyData(TransformData* data) { Take(moveBodies_, data); }
  void SetDelFaceData(DelFaceData* data) { Take(deleteFaces_, data); }

  TriadData& GetTriadData() { return triad_; }
  std::vector<ZOxFACE>& GetFaces() { return faces_; }  // kept for the commands

// Gives one axis its ten accessors, all on the same place in moves_ and scales_. DIRECT_AXIS(Y, 1)
// makes GetMoveY, which returns moves_[1].distance, and GetScaleY, which returns scales_[1]. The
// place must be below 3, the size of both arrays.
#define DIRECT_AXIS(Axis, place)                                                                                       \
  const std::wstring& GetMove##Axis() const { return moves_[place].distance; }                                         \
  void SetMove##Axis(const std::wstring& text) { moves_[place].distance = text; }                                      \
  EMoveReferenceMode GetMove##Axis##ReferenceMode() const { return moves_[place].referenceMode; }                      \
  void SetMove##Axis##ReferenceMode(EMoveReferenceMode mode) { moves_[place].referenceMode = mode; }                   \
  EMoveOrderMode GetMove##Axis##OrderMode() const { return moves_[place].orderMode; }                                  \
  void SetMove##Axis##OrderMode(EMoveOrderMode mode) { moves_[place].orderMode = mode; }                               \
  const SmartPtr<GZxSelection>& GetMove##Axis##ReferenceSel() const { return moves_[place].reference.GetSelection(); } \
  void SetMove##Axis##ReferenceSel(const SmartPtr<GZxSelection>& pick) { moves_[place].reference.SetSelection(pick); } \
  const std::wstring& GetScale##Axis() const { return scales_[place]; }                                                \
  void SetScale##Axis(const std::wstring& text) { scales_[place] = text; }
  DIRECT_AXIS(X, 0)
  DIRECT_AXIS(Y, 1)
  DIRECT_AXIS(Z, 2)
#undef DIRECT_AXIS

  ERotateMode GetRotateMode() const { return rotateMode_; }
  void SetRotateMode(ERotateMode mode);
  const SmartPtr<GZxSelection>& GetRotateReferenceSel() const { return rotateReference_.GetSelection(); }
  void SetRotateReferenceSel(const SmartPtr<GZxSelection>& pick) { rotateReference_.SetSelection(pick); }

  YLX_INPUT(UloRef<QNxComponent>, ContainingComp, component_);
  YLX_INPUT(EDirectMode, DirectMode, mode_) = E_MoveFace;
  YLX_INPUT(UloRef<QNxDirectFeature>, DirectFeature, feature_);  // null: the step begins one
  YLX_INPUT(std::wstring, Rotate, rotate_) = L"0.0 deg";
  YLX_INPUT(bool, ScaleUniform, uniform_) = true;
  YLX_INPUT(WrgMatrix3d, InitTransform, initTransform_);  // kept for the commands, as the next two are
  YLX_INPUT(WrgMatrix3d, TransformAbsolute, absoluteTransform_);
  YLX_INPUT(uint32_t, KRVUIData, usage_) = 0;

 private:
  struct Move {
    // Text with its unit, as the angle and the factors are, so what was typed is kept as it was.
    std::wstring distance = L"0.0 in";
    EMoveReferenceMode referenceMode = E_NoReference;
    EMoveOrderMode orderMode{};
    DirectReference reference;
  };
  // Takes over the ownership of data and deletes the model held before. Null leaves the held model
  // in place, so a model can be replaced but not cleared this way.
  template <class Data>
  static void Take(std::unique_ptr<Data>& held, Data* data) {
    // Resetting to the pointer already held would delete the very object that is then kept, so
    // setting a model to what its getter returned must do nothing.
    if (data && data != held.get()) held.reset(data);
  }
  // Faces and bodies share the three distances, so both modes count as moves. E_Size is neither a
  // move nor a turn and has a reference of its own.
  bool Moves() const { return mode_ == E_MoveFace || mode_ == E_MoveBody; }
  bool Turns() const { return mode_ == E_RotateFace || mode_ == E_RotateBody; }
  DirectReference& SizeReference();
  void ReferenceKeys(YLxLine& line, const wchar_t* key, int slot, DirectReference& reference);
  HWxResult MakeTriad(const FeatureStates& states, QNxTriad& triad) const;
  HWxResult MakeParameters(FeatureStates& states, const UloRef<QNxDirectComposer>& before,
                           QNxDirectComposer::Values& values) const;

  std::unique_ptr<MoveFaceData> moveFaces_;
  std::unique_ptr<ThickenData> thicken_;
  std::unique_ptr<TransformData> moveBodies_;
  std::unique_ptr<DelFaceData> deleteFaces_;
  TriadData triad_;
  std::vector<ZOxFACE> faces_;
  // X, Y and Z stand at 0, 1 and 2, here as in scales_.
  std::array<Move, 3> moves_;
  ERotateMode rotateMode_ = E_AboutX;
  DirectReference rotateReference_, sizeReference_;
  // A factor of 1.0 leaves the size as it is, so an axis that nobody sets does not change the
  // body.
  std::array<std::wstring, 3> scales_{L"1.0 ul", L"1.0 ul", L"1.0 ul"};
};
