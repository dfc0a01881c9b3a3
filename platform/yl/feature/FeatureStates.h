#pragma once

#include <algorithm>
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "hwx/HWxResult.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxStateRow.h"
#include "qn/feature/QNxStateSets.h"
#include "qn/node/QNxFragment.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxWireDriver.h"
#include "qn/units/QNxUnit.h"
#include "yl/YLxLine.h"
#include "yl/feature/FeatureVerbs.h"

class GZxSceneDoc;
class PickList;
class QNxPlanarSketch;
class QNxPoint2;
class QNxReal;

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
  template <class T>
  UloRef<T> At(size_t position) const {
    return UloRef<T>(StateAt(position));
  }

  // Passes one value: a QNxBool, QNxInt or a kind of QNxEnum. A value that the feature doesn't have stays as it is, and
  // one that is no choice of its kind is refused, unless the feature has it already.
  template <class State, class T>
  void Value(size_t position, T& value) {
    if (!result_.IsOk()) return;
    const UloRef<State> state = At<State>(position);
    using Stored = std::remove_cvref_t<decltype(state->GetValue())>;
    const auto stored = static_cast<Stored>(value);
    if (IsReading()) {
      if (state) value = static_cast<T>(state->GetValue());
      return;
    }
    const bool hasRoom = std::is_same_v<Stored, bool> || static_cast<T>(stored) == value;
    if (hasRoom && state && state->GetValue() == stored) return;
    if (!hasRoom || !IsChoice<State>(static_cast<int>(stored))) return RefuseValue();
    if (state) {
      state->EditValue(stored);
    } else {
      Set(position, QNx::Make<State>(fragment_, stored));
    }
  }
  // A parameter with the expression that was typed; an empty text: there is none. Reading also tells its name.
  void Parameter(size_t position, std::wstring& text, const QNxUnit& kind, std::wstring* name = nullptr);
  // The parameter of a state that isn't one itself, as FeatureVerbs::SetParameter does. What an edit leaves as it was
  // may name those by their old names that the edit has renamed before.
  HWxResult SetParameter(std::wstring text, const QNxUnit& kind, UloRef<QNxReal>& parameter);
  // An object of the data model that the feature takes as it is, such as a work plane.
  template <class State>
  void Reference(size_t position, UloRef<State>& state) {
    if (!result_.IsOk()) return;
    if (IsReading()) {
      state = At<State>(position);
    } else {
      Set(position, state);
    }
  }

  void Body(size_t position, UloRef<QNxBody>& body);                   // QNxMatchedBody
  void Bodies(size_t position, std::vector<UloRef<QNxBody>>& bodies);  // QNxBodyStateSet
  // The same for a feature that changes the bodies of what was picked for it. Reading has the picks.
  void BodiesOf(size_t position, const std::vector<const PickList*>& picks);
  void Face(size_t position, PickList& face);                            // QNxMatchedFace
  void Faces(size_t position, PickList& faces);                          // QNxFaceSet
  void Edges(size_t position, PickList& edges);                          // QNxEdgeSet
  void Points(size_t position, std::vector<UloRef<QNxPoint2>>& points);  // QNxPoint2dSet; it consumes their sketches
  // The wires of a path or profile, as a request made it. Its sketches are consumed.
  template <class Driver>
  void Wires(size_t position, UloRef<Driver>& driver) {
    if (!result_.IsOk()) return;
    if (IsReading()) {
      driver = UloRef<Driver>(QNxWireDriver::Of(StateAt(position)));
    } else {
      PutWires(position, driver);
    }
  }
  template <class Driver, class Request>
  void Wires(size_t position, Source<Driver, Request>& source);
  template <class State, class Request>
  void Reference(size_t position, Source<State, Request>& source);

  // Several things with states of their own: a row for each. All of the above work inside a row.
  //   states.Rows(kSections, sections_, isOf, [](LoftSet& section, FeatureStates& own) {
  //     own.Wires(0, section.profile);
  //     own.Parameter(1, section.weight, QNxUnitConstant());
  //   });
  // isOf(section, row) tells whether a QNxStateRow is that of a section, which then keeps it, and with it the names of
  // its parameters. Kinds of earlier releases have rows of another class.
  template <class RowSet = QNxStateRowSet, class Items, class IsOf, class Pass>
  void Rows(size_t position, Items& items, IsOf isOf, Pass pass) {
    using Row = typename RowSet::MemberClass;
    if (!result_.IsOk()) return;
    const auto stored = At<RowSet>(position);
    std::vector<UloRef<Row>> before = stored ? stored->template MembersOf<Row>() : std::vector<UloRef<Row>>();
    QNxNodes rows;
    if (IsReading()) {
      items.clear();
      for (const UloRef<Row>& row : before) {
        YLxItems::Add(items);
        rows.push_back(row);
      }
    } else {
      for (auto& item : items) {
        const auto own =
            std::ranges::find_if(before, [&](const auto& row) { return row && isOf(YLxItems::Of(item), *row); });
        rows.push_back(own == before.end() ? QNx::Make<Row>(fragment_) : *own);
        if (own != before.end()) *own = nullptr;
      }
      PutRows(position, stored ? stored : QNx::Make<RowSet>(fragment_), rows);
    }
    auto row = rows.begin();
    for (auto& item : items) InRow(*row++, [&] { pass(YLxItems::Of(item), *this); });
    for (const UloRef<Row>& left : before) {
      if (left && !IsReading()) LeaveRow(left);
    }
  }

  // The solids that the feature works on: those that were chosen, else the one that the part offers, on whose face the
  // sketch may lie. With the operation "base" it begins one, which stays when it is edited. False when there are none.
  // Reading also answers the operation as the user knows it: a solid that is joined to nothing is a new one.
  bool Targets(size_t position, int& operation, std::vector<UloRef<QNxBody>>& bodies,
               const UloRef<QNxPlanarSketch>& sketch = {});
  // The first body at a position if no feature before this one works on it, else null.
  UloRef<QNxBody> Begun(size_t position) const;
  // A body that the feature makes, with its scene node. It is kept as long as the feature needs one.
  void NewBody(size_t position, OWx::BodyType type = OWx::eSolid);
  // The dimensions that the feature shows of parameters whose states were set before, also of those in rows.
  void Dimensions(size_t position, const std::vector<size_t>& parameters);

  // Sets a state of another sort. The one that was there is cut off from the feature unless it stays somewhere.
  void Set(size_t position, const UloRef<QNxState>& state);
  void Clear(size_t position) { Set(position, nullptr); }
  // Later lines can name the object, as they can name the feature.
  void Register(const UloRef<UloIDed>& object);
  void Register(std::initializer_list<size_t> positions) {
    for (const size_t position : positions) Register(At<UloIDed>(position));
  }
  const std::vector<UloRef<UloIDed>>& Registered() const { return registered_; }

  void Try(HWxResult step) {
    if (result_.IsOk()) result_ = std::move(step);
  }
  const HWxResult& Result() const { return result_; }

  // Ends the change of inputs: sketches that the feature needs no more come back, and the paths and profiles end that
  // only it has used.
  void LeaveReplaced();
  // Stays below the feature though nothing needs it.
  void Keep(const UloRef<QNxSketch>& sketch);

 private:
  UloRef<QNxState> StateAt(size_t position) const;
  void PutWires(size_t position, const UloRef<QNxWireDriver>& driver);
  void PutRows(size_t position, const UloRef<QNxSet>& set, const QNxNodes& rows);
  template <class Pass>
  void InRow(const UloRef<QNxNode>& row, Pass pass) {
    const UloRef<QNxNode> before = std::exchange(holder_, row);
    pass();
    holder_ = before;
  }
  void LeaveRow(const UloRef<QNxNode>& row);
  template <class State>
  static bool IsChoice(int value) {
    if constexpr (requires { State::IsChoice(value); }) return State::IsChoice(value);
    return true;
  }
  void RefuseValue();
  template <class EntitySet>
  void Entities(size_t position, PickList& picks);

  EWay way_;
  GZxSceneDoc* document_;
  UloRef<QNxFeature> feature_;
  UloRef<QNxNode> holder_;  // has the states: the feature, or the row that is passed now
  UloRef<QNxFragment> fragment_;
  UloRef<QNxPart> part_;
  std::vector<UloRef<UloIDed>> registered_;
  std::vector<UloRef<QNxSketch>> sketches_;  // that the feature had before
  std::vector<UloRef<QNxWireDriver>> replaced_;
  std::vector<std::pair<std::wstring, std::wstring>> renamed_;  // parameters, from and to
  HWxResult result_;
};
