#pragma once

#include <string>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxWireDriver.h"
#include "yl/feature/FeatureVerbs.h"

class GZxSceneDoc;
class PickList;
class QNxReal;
struct QNxUnit;

// The states of a feature on their way from an input model, when it is made or edited, or back into one, when it is
// read. Each function stands for one sort of state and does what the way asks for: makes the state, changes or replaces
// the one that is there, or reads it. After the first failure nothing more happens.
class FeatureStates {
 public:
  enum EWay { E_Create, E_Edit, E_Read };
  FeatureStates(EWay way, GZxSceneDoc* document, const UloRef<QNxPart>& part, const UloRef<QNxFeature>& feature);

  bool IsCreating() const { return way_ == E_Create; }
  bool IsEditing() const { return way_ == E_Edit; }
  bool IsReading() const { return way_ == E_Read; }
  GZxSceneDoc* Document() const { return document_; }
  const UloRef<QNxPart>& Part() const { return part_; }
  const UloRef<QNxFragment>& Fragment() const { return fragment_; }
  const UloRef<QNxFeature>& Feature() const { return feature_; }

  // One value: a QNxBool, QNxInt or a kind of QNxEnum. A value that the feature doesn't have stays as it is, and one
  // that the state has no room for is refused.
  template <class State, class T>
  void Value(size_t position, T& value) {
    if (!result_.IsOk()) return;
    const UloRef<State> state = feature_->State<State>(position);
    using Stored = std::remove_cvref_t<decltype(state->GetValue())>;
    const auto stored = static_cast<Stored>(value);
    if (IsReading()) {
      if (state) value = static_cast<T>(state->GetValue());
    } else if (!std::is_same_v<Stored, bool> && static_cast<T>(stored) != value) {
      RefuseValue();
    } else if (!state) {
      Set(position, QNx::Make<State>(fragment_, stored));
    } else if (state->GetValue() != stored) {
      state->EditValue(stored);
    }
  }
  // A parameter with the expression that was typed; an empty text: there is none.
  void Parameter(size_t position, std::wstring& text, const QNxUnit& kind);
  // An object of the data model that the feature takes as it is, such as a work plane.
  template <class State>
  void Reference(size_t position, UloRef<State>& state) {
    if (!result_.IsOk()) return;
    if (IsReading()) {
      state = feature_->State<State>(position);
    } else {
      Set(position, state);
    }
  }

  void Body(size_t position, UloRef<QNxBody>& body);                   // QNxMatchedBody
  void Bodies(size_t position, std::vector<UloRef<QNxBody>>& bodies);  // QNxBodyStateSet
  void Face(size_t position, PickList& face);                          // QNxMatchedFace
  void Faces(size_t position, PickList& faces);                        // QNxFaceSet
  void Edges(size_t position, PickList& edges);                        // QNxEdgeSet
  // The wires of a path or profile, as a request made it. Its sketches are consumed.
  template <class Driver>
  void Wires(size_t position, UloRef<Driver>& driver) {
    if (!result_.IsOk()) return;
    if (IsReading()) {
      driver = UloRef<Driver>(QNxWireDriver::Of(feature_->GetStates()[position]));
    } else {
      FeatureVerbs::SetWires(feature_, position, driver);
    }
  }

  // A body that the feature makes, with its scene node. It is kept as long as the feature needs one.
  void NewBody(size_t position, OWx::BodyType type = OWx::eSolid);
  // The dimensions that the feature shows of parameters whose states were set before.
  void Dimensions(size_t position, const std::vector<size_t>& parameters);

  // For states of another sort. What was there is cut off from the feature unless it stays somewhere.
  void Set(size_t position, const UloRef<QNxState>& state);
  void Clear(size_t position) { Set(position, nullptr); }
  // Later lines can name the object, as they can name the feature.
  void Register(const UloRef<UloIDed>& object) { registered_.push_back(object); }
  const std::vector<UloRef<UloIDed>>& Registered() const { return registered_; }

  void Try(HWxResult step) {
    if (result_.IsOk()) result_ = std::move(step);
  }
  const HWxResult& Result() const { return result_; }

 private:
  void RefuseValue();
  template <class EntitySet>
  void Entities(size_t position, PickList& picks);

  EWay way_;
  GZxSceneDoc* document_;
  UloRef<QNxFeature> feature_;
  UloRef<QNxFragment> fragment_;
  UloRef<QNxPart> part_;
  std::vector<UloRef<UloIDed>> registered_;
  HWxResult result_;
};
