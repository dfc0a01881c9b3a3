#include "Request/Promote/PromoteLink.h"

#include <algorithm>

#include "Request/Promote/BaseBodies.h"
#include "browser/features/KVxFeatureEntry.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxCrossReference.h"
#include "qn/part/QNxEntityCopy.h"

namespace {
constexpr HWxSource Fail{"Request/PromoteRequest"};
constexpr std::uint32_t kFailed = 0xE04B633C;

using Followed = std::vector<QNxEntityCopyFeature::Source>;

// Where the source is from. A part may be there several times: then its place tells which one is meant.
const PromoteData::Leaf* LeafOf(const PromoteData& data, const PromoteSource& source) {
  const PromoteData::Occurrence& target = data.GetTargetOccurrence();
  const WrgMatrix3d fromTarget = target.owner->GetPlace(target.path).inverse();
  const PromoteData::Leaf* found = nullptr;
  for (const PromoteData::Leaf& leaf : data.GetLeaves()) {
    if (leaf.body != source.owner || leaf.occurrence.owner != target.owner) continue;
    if (fromTarget * target.owner->GetPlace(leaf.occurrence.path) == source.place) return &leaf;
    if (!found) found = &leaf;
  }
  return found;
}

// The row of the feature tells which parts it follows, also while they are closed.
void NoteSources(const UloRef<QNxFeature>& feature, const UloRef<QNxAssembly>& assembly, const Followed& followed) {
  enum EKind : std::uint32_t { E_Faces = 9, E_Bodies = 10 };
  QNxCrossReference::Cache from;
  for (const QNxEntityCopyFeature::Source& source : followed) {
    const UloRef<QNxComponentInstance> instance = assembly->FindInstance(source.path);
    const UloRef<UFRxInstance> file = instance ? instance->GetComponentDef()->GetUFRxInstance() : nullptr;
    if (!file) continue;
    const std::wstring name = UFRx::FileNameAndExt(file->PathLoc().DocPath());
    const UloRef<QNxPart> part = assembly->FindPart(source.path);
    const UloRef<QNxNode> body = part ? part->GetFragment()->GetNode(source.body) : nullptr;
    if (std::ranges::none_of(from.items, [&](const auto& item) { return item.names.front() == name; })) {
      from.text += (from.text.empty() ? L"" : L", ") + name;
    }
    from.items.push_back({source.faces.empty() ? E_Bodies : E_Faces, source.path.Instances(),
                          {name, body ? body->GetBrowserLabel() : std::wstring()}});
  }
  UloRef<QNxCrossReferenceAttr> note = QNxCrossReferenceAttr::GetAttribute(feature);
  if (!note) note = UloRef<QNxCrossReferenceAttr>(Ulo::New<QNxCrossReferenceAttr>(Ulo::SegmentOf(feature), feature));
  note->SetCache(std::move(from));
}
}  // namespace

HWxResult LinkToSources(GZxSceneDoc* document, const PromoteData& data, const UloRef<QNxFeature>& feature,
                        const std::vector<PromoteSource>& sources) {
  const PromoteData::Occurrence& target = data.GetTargetOccurrence();
  if (!target.owner || target.owner->FindPart(target.path) != data.GetContainingPart()) return Fail(kFailed, 151);
  auto link = QNxEntityCopyFeature::Find(target.owner, target.path, feature);
  if (!link) link = QNx::Make<QNxEntityCopyFeature>(target.owner->GetFragment(), target.path, feature->GetNodeId());
  if (!feature->FindAttribute<QNxAssociativeFeatureAttr>()) {
    link->SetSources({});  // of a feature that had this id, and was closed without saving
    Ulo::New<QNxAssociativeFeatureAttr>(Ulo::SegmentOf(feature), feature);
    KVxFeatureEntry::CreateReferenceFeatureEntry(KVxFeatureEntry::GetFeatureEntry(document, feature));
  }
  const std::vector<BaseBodies::Member> members = BaseBodies::Get(feature);
  const bool isSeveral = BaseBodies::HoldsSeveral(feature);
  Followed taken;
  for (std::size_t i = 0; i < sources.size(); ++i) {
    const PromoteData::Leaf* leaf = LeafOf(data, sources[i]);
    if (!leaf) return Fail(kFailed, 169);
    const std::uint32_t member = isSeveral ? members[members.size() - sources.size() + i].id : 0;
    taken.push_back({member, leaf->occurrence.path, sources[i].owner->GetNodeId(), sources[i].faces});
  }
  Followed followed = link->GetSources();
  std::erase_if(followed, [&](const auto& one) {
    return std::ranges::find(members, one.member, &BaseBodies::Member::id) == members.end() ||
           std::ranges::find(taken, one.member, &QNxEntityCopyFeature::Source::member) != taken.end();
  });
  followed.insert(followed.end(), taken.begin(), taken.end());
  NoteSources(feature, target.owner, followed);
  link->SetSources(std::move(followed));
  feature->EnableAdaptive(true);
  return link->Follow();
}
