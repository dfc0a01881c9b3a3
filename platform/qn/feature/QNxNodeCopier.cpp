/*
 * Clones objects of one fragment into another and mends the node graph around the clones. Nodes
 * that exist at the target already are set with StandIn before Copy, so that references lead to
 * them; what is neither copied nor mapped becomes null. Copy clones everything first, then gives
 * each node its id, links and attributes, and names the parameters last. Redirect is a separate
 * step that moves finished copies from some nodes to others.
 */
#include "qn/feature/QNxNodeCopier.h"

#include <algorithm>

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxCrossReference.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxEntityCopy.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "ulo/UloStream.h"

namespace {
struct RefCollector final : UloRefWriter {
  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    // What is written to the stream is thrown away. The object is streamed only so that this gets
    // called for its references. Back references are left out unless asked for.
    stream.Put(uint32_t{0});
    if (ref.HasTarget() && (withBack || !back)) refs.push_back(UloRef<UloIDed>::Trusted(ref));
  }
  QNxNodeCopier::Objects refs;
  bool withBack = false;
};

QNxNodeCopier::Objects Collect(const UloRef<UloIDed>& object, bool withBack) {
  RefCollector collector;
  collector.withBack = withBack;
  UloBaseStream stream(collector);
  stream.Object(object.Get());
  return collector.refs;
}

void DropNull(UloField<QNxNodes>& nodes) {
  // Without a null reference the field isn't assigned at all.
  if (std::ranges::all_of(nodes.Get(), [](const UloRef<QNxNode>& node) { return !node.IsNull(); })) return;
  QNxNodes left = nodes.Get();
  std::erase_if(left, [](const UloRef<QNxNode>& node) { return node.IsNull(); });
  nodes = std::move(left);
}

// Gives a copy a new name, without taking the old one from a parameter that had it first.
void Rename(const UloRef<QNxScalar>& copy, const std::wstring& name) {
  // The owner of the old name must be looked up before SetName, as the name may not lead to it
  // afterwards. If it is another parameter than the copy, it gets its entry back.
  const std::wstring old = copy->GetName();
  const UloRef<QNxFragment> fragment = copy->GetFragment();
  const UloRef<QNxScalar> owner = fragment->FindVariable(old);
  copy->SetName(name);
  if (owner && owner != copy) fragment->AddVariable(old, owner);
}
}  // namespace

QNxNodeCopier::QNxNodeCopier(const UloRef<QNxFragment>& from, const UloRef<QNxFragment>& to) : to_(to) {
  commander_.MapSegment(Ulo::SegmentOf(from), Ulo::SegmentOf(to));
  commander_.MapObject(from, to);
}

void QNxNodeCopier::StandIn(const UloRef<QNxNode>& source, const UloRef<QNxNode>& there) {
  commander_.MapObject(source, there);
  standIns_[there] = true;
}

QNxNodeCopier::Objects QNxNodeCopier::ReferencesOf(const UloRef<UloIDed>& object) { return Collect(object, false); }

HWxResult QNxNodeCopier::Copy(const Objects& objects) {
  std::unordered_map<UloRef<UloIDed>, bool> copied;
  for (const UloRef<UloIDed>& object : objects) copied[object] = true;
  for (const UloRef<UloIDed>& object : objects) {
    if (UloRef<QNxDerivedOccFeature>(object)) commander_.Add(object, QNxFeature::Meta());  // no longer of the assembly
    else commander_.Add(object);
    for (const UloRef<UloIDed>& ref : Collect(object, true)) {
      // CloneOf gives back the reference itself when nothing is mapped for it. Such a reference is
      // mapped to null, or the copy would go on pointing at the source. Back references are
      // included here, since users that aren't copied must go too.
      if (!copied.contains(ref) && commander_.CloneOf(ref) == ref) commander_.MapObject(ref, UloRefBase());
    }
  }
  HWX_TRY(commander_.CloneObjects());
  // Starts only when all clones exist, because attributes can refer to objects that come later in
  // the list.
  for (const UloRef<UloIDed>& object : objects) {
    const UloRef<QNxNode> source(object);
    if (!source) continue;
    Register(CopyOf(source));
    CopyAttributes(source);
  }
  NameParameters(objects);
  return {};
}

// Uses a commander of its own, so the mapping from Copy plays no part. Null copies and those that
// refer to none of the replaced nodes are left alone and not marked as edited.
void QNxNodeCopier::Redirect(const Objects& copies,
                             const std::vector<std::pair<UloRef<QNxNode>, UloRef<QNxNode>>>& changes) {
  UloCloneCommander commander;
  for (const auto& [before, now] : changes) commander.MapObject(before, now);
  for (const UloRef<UloIDed>& copy : copies) {
    const Objects refs = copy ? ReferencesOf(copy) : Objects();
    const auto isUsed = [&](const auto& change) { return std::ranges::find(refs, change.first) != refs.end(); };
    if (std::ranges::none_of(changes, isUsed)) continue;
    commander.Redirect(copy);
    const UloRef<QNxNode> node(copy);
    if (!node) continue;
    for (const auto& [before, now] : changes) {
      // The user lists are kept by hand here: the node moves from the old list to the new one, and
      // isn't entered twice if it is there already.
      if (!before->users_.Contains(node)) continue;
      before->users_.Remove(node);
      if (!now->users_.Contains(node)) now->users_.Append(node);
    }
    node->MarkEdited(true);
  }
}

void QNxNodeCopier::Register(const UloRef<QNxNode>& copy) {
  // The clone still carries the ids and the label of its source. They are cleared before the
  // target fragment gives it a new id, from which names are calculated later.
  copy->nodeId_ = 0;
  copy->chronoId_ = 0;
  copy->label_ = std::wstring();
  DropNull(copy->inputs_);
  DropNull(copy->users_);
  for (const UloRef<QNxNode>& input : copy->inputs_) {
    if (standIns_.contains(input) && !input->users_.Contains(copy)) input->users_.Append(copy);
  }
  for (const UloRef<QNxNode>& user : QNxNodes(copy->users_)) {
    if (!standIns_.contains(user)) continue;
    copy->users_.Remove(user);
    user->DependOn(copy);
  }
  if (const UloRef<QNxSketch> sketch(copy); sketch) DropNull(sketch->consumers_);
  to_->ResetNodeId(copy, to_->TakeNodeId());
  copy->MarkEdited(true);
}

void QNxNodeCopier::CopyAttributes(const UloRef<QNxNode>& source) {
  const UloRef<QNxNode> copy = CopyOf(source);
  for (UloRef<QNxAttribute> at = source->GetAttributeChain(); at; at = at->next()) {
    // An attribute of a type that the copy already has isn't added again, and one is copied only
    // if everything it refers to has a counterpart.
    const bool isKnown = copy->FindAttribute(at->GetMeta()).HasTarget();
    const Objects named = ReferencesOf(at);
    const bool isComplete = std::ranges::all_of(named, [&](const auto& one) { return !CopyOf(one).IsNull(); });
    if (isKnown || UloRef<QNxBrowserInfoAttribute>(at) || !isComplete) continue;
    if (UloRef<QNxCrossReferenceAttr>(at) || UloRef<QNxDerivedFromAttribute>(at)) continue;
    if (UloRef<QNxAssociativeFeatureAttr>(at)) {  // it follows other parts: the copy doesn't
      UloRef<QNxFeature>(copy)->EnableAdaptive(false);
      continue;
    }
    UloCloneCommander commander;
    commander.MapSegment(Ulo::SegmentOf(source), Ulo::SegmentOf(copy));
    commander.MapObject(source, copy);
    // The next attribute is mapped to the head of the copy's chain, so the clone doesn't lead back
    // into the source's chain.
    commander.MapObject(at->next(), copy->GetAttributeChain());
    for (const UloRef<UloIDed>& one : named) commander.MapObject(one, CopyOf(one));
    commander.Add(at);
    // An attribute that can't be cloned is left out, and the rest are still copied.
    if (!commander.CloneObjects().IsOk()) continue;
    const UloRef<QNxAttribute> made(commander.Clones().front());
    // Each one is put in front, so the order turns round: A, B on the source become B, A on the
    // copy.
    made->next_ = copy->GetAttributeChain();
    copy->attributes_ = made;
  }
}

// Names the copies of parameters. All get names of their own first: else d0 would become d5 while an expression still
// means another d5.
void QNxNodeCopier::NameParameters(const Objects& objects) {
  std::vector<std::pair<UloRef<QNxScalar>, std::wstring>> named;
  for (const UloRef<UloIDed>& object : objects) {
    const UloRef<QNxScalar> parameter(object);
    if (parameter && !parameter->GetName().empty()) named.emplace_back(CopyOf(parameter), parameter->GetName());
  }
  std::size_t number = 0;
  for (const auto& [copy, name] : named) {
    std::wstring own;
    // The number keeps rising over all parameters and skips names in use: if copied_1 is taken,
    // the first copy becomes copied_2.
    do own = L"copied_" + std::to_wstring(++number);
    while (to_->FindVariable(own));
    Rename(copy, own);
  }
  // A copy gets the name of its source if that is free in the target. Otherwise it gets a new
  // dimension name. A name given to one copy counts as taken for the next.
  for (const auto& [copy, name] : named) Rename(copy, to_->FindVariable(name) ? to_->GetDimensionName() : name);
}
