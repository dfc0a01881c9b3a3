#include "qn/feature/QNxNodeCopier.h"

#include <algorithm>

#include "qn/browser/QNxBrowserNodes.h"
#include "qn/feature/QNxFeature.h"
#include "qn/sketch/QNxSketch.h"
#include "qn/units/QNxReal.h"
#include "ulo/UloStream.h"

namespace {
// The fields that a class lists itself, without those of its base classes. Copies are put into their fragment by them,
// as a constructor would do it.
class OwnFields {
 public:
  template <class T>
  static OwnFields Of(const UloRef<T>& object) {
    OwnFields own;
    UloAccess::Fields<T>(object.Get(), own);
    return own;
  }
  template <class T>
  UloField<T>& Get(std::size_t place) const {
    return *static_cast<UloField<T>*>(fields_.at(place));
  }

  template <class B>
  void Base(B*) {}
  template <class T>
  void operator()(UloField<T>& field) {
    fields_.push_back(&field);
  }

 private:
  std::vector<void*> fields_;
};

// Places in the Fields lists
namespace OfNode {
enum { kFragment, kId, kChronoId, kSuppression, kHidden, kInputs, kUsers };
}
namespace OfObject {
enum { kName, kLabel, kAttributes };
}
namespace OfAttribute {
enum { kOwner, kNext };
}
constexpr std::size_t kConsumers = 0;  // of a sketch

// Leads to what uses the object or stands above it.
bool IsBack(const UloMetaType* part, std::size_t place) {
  if (part == QNxNode::Meta()) return place == OfNode::kFragment || place == OfNode::kUsers;
  if (part == QNxObject::Meta()) return place == OfObject::kAttributes;
  return part == QNxAttribute::Meta() || part == QNxSketch::Meta() || part == QNxFeature::Meta();
}

struct RefCollector final : UloRefWriter {
  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    stream.Put(uint32_t{0});
    const UloMetaType* part = fields.back().part;
    const auto place = std::ranges::count(fields, part, &UloFieldMark::part) - 1;
    if (ref.HasTarget() && (withBack || !IsBack(part, static_cast<std::size_t>(place)))) {
      refs.push_back(UloRef<UloIDed>::Trusted(ref));
    }
  }
  std::vector<UloFieldMark> fields;
  QNxNodeCopier::Objects refs;
  bool withBack = false;
};

QNxNodeCopier::Objects Collect(const UloRef<UloIDed>& object, bool withBack) {
  RefCollector collector;
  collector.withBack = withBack;
  UloBaseStream stream(collector);
  stream.NoteFields(&collector.fields);
  stream.Object(object.Get());
  return collector.refs;
}

void DropNull(UloField<QNxNodes>& nodes) {
  if (std::ranges::all_of(nodes.Get(), [](const UloRef<QNxNode>& node) { return !node.IsNull(); })) return;
  QNxNodes left = nodes.Get();
  std::erase_if(left, [](const UloRef<QNxNode>& node) { return node.IsNull(); });
  nodes = std::move(left);
}

// A new name, without taking the old one from a parameter that had it first.
void Rename(const UloRef<QNxScalar>& copy, const std::wstring& name) {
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
    commander_.Add(object);
    for (const UloRef<UloIDed>& ref : Collect(object, true)) {
      if (!copied.contains(ref) && commander_.CloneOf(ref) == ref) commander_.MapObject(ref, UloRefBase());
    }
  }
  HWX_TRY(commander_.CloneObjects());
  for (const UloRef<UloIDed>& object : objects) {
    const UloRef<QNxNode> source(object);
    if (!source) continue;
    Register(CopyOf(source));
    CopyAttributes(source);
  }
  NameParameters(objects);
  return {};
}

void QNxNodeCopier::Register(const UloRef<QNxNode>& copy) {
  const OwnFields node = OwnFields::Of(copy);
  UloField<QNxNodes>&inputs = node.Get<QNxNodes>(OfNode::kInputs), &users = node.Get<QNxNodes>(OfNode::kUsers);
  node.Get<uint32_t>(OfNode::kId) = 0;
  node.Get<uint32_t>(OfNode::kChronoId) = 0;
  OwnFields::Of(UloRef<QNxObject>(copy)).Get<std::wstring>(OfObject::kLabel) = std::wstring();
  DropNull(inputs);
  DropNull(users);
  for (const UloRef<QNxNode>& input : inputs) {
    if (!standIns_.contains(input)) continue;
    UloField<QNxNodes>& others = OwnFields::Of(input).Get<QNxNodes>(OfNode::kUsers);
    if (!others.Contains(copy)) others.Append(copy);
  }
  for (const UloRef<QNxNode>& user : QNxNodes(users)) {
    if (!standIns_.contains(user)) continue;
    users.Remove(user);
    user->DependOn(copy);
  }
  if (const UloRef<QNxSketch> sketch(copy); sketch) DropNull(OwnFields::Of(sketch).Get<QNxNodes>(kConsumers));
  to_->ResetNodeId(copy, to_->TakeNodeId());
  copy->MarkEdited(true);
}

void QNxNodeCopier::CopyAttributes(const UloRef<QNxNode>& source) {
  const UloRef<QNxNode> copy = CopyOf(source);
  for (UloRef<QNxAttribute> at = source->GetAttributeChain(); at; at = at->next()) {
    const bool isKnown = copy->FindAttribute(at->GetMeta()).HasTarget();
    if (isKnown || UloRef<QNxBrowserInfoAttribute>(at) || !ReferencesOf(at).empty()) continue;
    UloCloneCommander commander;
    commander.MapSegment(Ulo::SegmentOf(source), Ulo::SegmentOf(copy));
    commander.MapObject(source, copy);
    commander.MapObject(at->next(), copy->GetAttributeChain());
    commander.Add(at);
    if (!commander.CloneObjects().IsOk()) continue;
    const UloRef<QNxAttribute> made(commander.Clones().front());
    OwnFields::Of(made).Get<UloRef<QNxAttribute>>(OfAttribute::kNext) = copy->GetAttributeChain();
    OwnFields::Of(UloRef<QNxObject>(copy)).Get<UloRef<QNxAttribute>>(OfObject::kAttributes) = made;
  }
}

// All get names of their own first: else d0 would become d5 while an expression still means another d5.
void QNxNodeCopier::NameParameters(const Objects& objects) {
  std::vector<std::pair<UloRef<QNxScalar>, std::wstring>> named;
  for (const UloRef<UloIDed>& object : objects) {
    const UloRef<QNxScalar> parameter(object);
    if (parameter && !parameter->GetName().empty()) named.emplace_back(CopyOf(parameter), parameter->GetName());
  }
  std::size_t number = 0;
  for (const auto& [copy, name] : named) {
    std::wstring own;
    do own = L"copied_" + std::to_wstring(++number);
    while (to_->FindVariable(own));
    Rename(copy, own);
  }
  for (const auto& [copy, name] : named) Rename(copy, to_->FindVariable(name) ? to_->GetDimensionName() : name);
}
