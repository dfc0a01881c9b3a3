/*
 * Turns the start face and the aligner of a flat pattern without orientations into states that are
 * chosen by the GUID of the default orientation. InitFromPartDataAndMigrateDataModel brings the
 * document to its primary representation, finds or adds that orientation, rebuilds both pieces and
 * activates it at the end. The key nodes made on the way carry the attribute that
 * KVxFlatPatternOrientationMgr::IsManaged looks for, and through it a later change of the active
 * orientation reaches the choosers.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/Representations/KVxFlatPatternMgrs.h"
#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "qn/body/DYxFlatPattern.h"
#include "qn/body/QNxBrepId.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureUtil.h"
#include "qn/feature/QNxMatched.h"
#include "qn/feature/QNxStateChooser.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxIFxPart.h"

namespace {

// The attribute is created in the segment of its node, and any further values follow the node in
// its constructor.
template <class Attribute, class... Values>
void Mark(const UloRef<QNxObject>& node, const Values&... values) {
  Ulo::New<Attribute>(Ulo::SegmentOf(node), node, values...);
}

// A chooser between the states of the orientations; so far there is the one of the default orientation.
template <class Chooser, class Chosen>
UloRef<Chooser> Choose(const UloRef<QNxFragment>& fragment, const UloRef<Chosen>& chosen, const UloRef<QNxState>& usual,
                       const HWxGUID& orientation, UloRef<QNxGUID>& key) {
  // The key starts with the same GUID that the usual state is tagged with below, so the chooser
  // has a state that matches its key from the start.
  key = QNx::Make<QNxGUID>(fragment, orientation);
  const auto chooser = QNx::Make<Chooser>(fragment, chosen, key);
  chooser->Add(usual);
  Mark<QNxGUIDKeyAttribute>(usual, orientation);
  // Without this mark Activate() would not find the key, and the chooser would stay with the
  // default orientation.
  Mark<QNxFPOrientationMgrNodeAttribute>(key);
  return chooser;
}

// The present value is copied into a node of its own, which becomes the state of the orientation;
// `chosen` itself is the chooser's result from then on.
void ChooseBool(const UloRef<QNxFragment>& fragment, const UloRef<QNxBool>& chosen, const HWxGUID& orientation) {
  UloRef<QNxGUID> key;
  Choose<QNxBoolChooser>(fragment, chosen, QNx::Make<QNxBool>(fragment, chosen->GetValue()), orientation, key);
}

// The face that stays where it is may be that on the other side of the sheet, by orientation.
void MigrateStartFace(const UloRef<DYxVQKFlatPattern>& flatPattern, const HWxGUID& orientation) {
  const UloRef<QNxFragment> fragment = flatPattern->GetFragment();
  const UloRef<QNxMatchedFace> face(fragment->GetImmediateTypePredecessor(flatPattern, QNxMatchedFace::Meta()));
  if (!face) return;
  // Where there is already a node for the opposite face, only its flag has to depend on the
  // orientation.
  if (const auto opposite = fragment->GetImmediateTypePredecessor(face, DYxOppositeFace::Meta())) {
    const UloRef<QNxBool> isOpposite(fragment->GetImmediateTypePredecessor(opposite, QNxBool::Meta()));
    if (isOpposite) ChooseBool(fragment, isOpposite, orientation);
    return;
  }
  // False keeps the face that the part has now. The flat pattern is pointed to the new face only
  // once that has received its value.
  const auto isOpposite = QNx::Make<QNxBool>(fragment, false);
  ChooseBool(fragment, isOpposite, orientation);
  const auto chosen = QNx::Make<QNxMatchedFace>(fragment);
  face->PassValue(chosen, 0);
  QNx::Make<DYxOppositeFace>(fragment, face, chosen, isOpposite);
  flatPattern->SetStartFace(chosen);
}

// The type must match exactly, so a node of a derived class is passed over; the result is null
// when there is none.
template <class T>
UloRef<T> FirstOf(const QNxNodes& nodes) {
  for (const UloRef<QNxNode>& node : nodes) {
    if (node.TypeOf() == T::Meta()) return UloRef<T>(node);
  }
  return {};
}

// Gives the horizontal state, the flip and then either one edge or two vertices, which makes three
// or four nodes in a fixed order.
QNxNodes StatesOf(const DYxVQKFlatPatternAligner& aligner) {
  const UloRef<QNxFragment> fragment = aligner.GetFragment();
  QNxNodes states{aligner.GetHorizontal(), aligner.GetFlip()};
  // An aligner without a flip counts as not flipped, so the list has no gap at this place.
  if (!states.back()) states.back() = QNx::Make<QNxBool>(fragment, false);
  if (const UloRef<QNxEdgeId> edge = aligner.GetEdgeId()) {
    states.push_back(fragment->GetImmediateKindOfSuccessor(edge, QNxEdge::Meta()));
  } else {
    states.push_back(aligner.GetStartVertex());
    states.push_back(aligner.GetEndVertex());
  }
  return states;
}

// Replaces the first aligner of the fragment by a named one that takes its data from a chooser.
// The fragment stays as it is when its nodes cannot be sorted or hold no aligner.
void MigrateAligner(const UloRef<QNxFragment>& fragment, const HWxGUID& orientation) {
  QNxNodes nodes;
  if (!fragment->GetAllNodesSorted(nodes).IsOk()) return;
  const auto aligner = FirstOf<DYxVQKFlatPatternAligner>(nodes);
  if (!aligner) return;

  const auto data = QNx::Make<DYxVQKFlatPatternAlignerData>(fragment);
  const auto collector = QNx::Make<DYxVQKFlatPatternAlignerDataCollector>(fragment, data);
  // Collector and data get the same states in the same order.
  for (const UloRef<QNxNode>& state : StatesOf(*aligner)) {
    collector->Add(state);
    data->Add(state);
  }
  const auto chosen = QNx::Make<QNxChosenState>(fragment);
  UloRef<QNxGUID> key;
  const auto chooser = Choose<QNxStateChooser>(fragment, UloRef<QNxState>(chosen), data, orientation, key);
  const auto named = QNx::Make<DYxVQKFlatPatternNamedAligner>(fragment, FirstOf<QNxFeature>(nodes), chosen, -1);
  named->SetMatrix(aligner->GetMatrix());
  for (const UloRef<QNxNode>& node : QNxNodes{named, chosen, chooser, key, data, collector}) {
    Mark<QNxComputeFirstAttr>(node);
  }
  // The old aligner goes last because its states and its matrix are read above.
  QNxFeatureUtil::DeleteNodes({aligner}, true);
}

}  // namespace

void KVxFlatPatternOrientationMgr::InitFromPartDataAndMigrateDataModel(const UloRef<DYxVQKFlatPattern>& flatPattern) {
  KVxPartDoc* document = GetPartDoc();
  if (!flatPattern || !document) return;
  IFxPart* part = PartInterface();
  const UloRef<KVxPartRepresentationMgr> manager = document->GetRepresentationManager();
  // The start face and the aligner are migrated in the primary representation, so another active
  // one is left first and the part interface is set to the primary part.
  if (manager && manager->GetActiveRepresentationGUID() != manager->GetPrimaryRepresentationGUID()) {
    document->SwitchToPrimaryRepresentation();
    if (part) part->SetPart(document->GetPrimaryPart());
  }
  const UloRef<QNxPart> flat = part ? part->GetFlatPatternPart() : nullptr;
  // Leaving here, before an orientation is added, keeps the list unchanged for a part without a
  // flat pattern.
  if (!flat) return;
  // The search by name comes first so that a list that already has the default orientation does
  // not get it twice.
  HWxGUID usual = GetOrientationByName(GetDefaultStr());
  if (usual.IsNull()) usual = AddOrientation(GetDefaultStr());
  MigrateStartFace(flatPattern, usual);
  MigrateAligner(flat->GetFragment(), usual);
  // In a list that was empty, adding the orientation has already made it active and this changes
  // nothing. If another one was active, the new keys are among the nodes that are edited here.
  SetActiveOrientation(usual);
}
