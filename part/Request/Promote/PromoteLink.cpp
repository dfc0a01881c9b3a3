/*
 * Ties a feature to the bodies in other parts that it was made from. LinkToSources first matches
 * each source to a leaf and to a member of the feature, and only then changes anything. Each
 * assembly around the target gets a link of its own with the sources whose paths start there,
 * while a note on the feature itself sums up the files of all links. Member ids hold it together:
 * they tell which old source a new one replaces and which has lost its body.
 */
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
using Places = std::vector<PromoteData::Occurrence>;

// The target in each assembly that it lies in, the outermost first. A source may be named from any of them.
Places PlacesOf(const PromoteData::Occurrence& target) {
  Places places{target};
  const std::vector<std::uint32_t>& path = target.path.Instances();
  for (auto own = path.begin() + 1; own != path.end(); ++own) {
    const UloRef<QNxComponentInstance> instance = target.owner->FindInstance(QNxPassiveOccPath({path.begin(), own}));
    places.push_back({UloRef<QNxAssembly>(instance->GetComponent()), QNxPassiveOccPath({own, path.end()})});
  }
  return places;
}

// The leaf that a source is from. A part may be there several times: then its place tells which one is meant.
const PromoteData::Leaf* LeafOf(const PromoteData& data, const Places& targets, const PromoteSource& source) {
  const PromoteData::Leaf* found = nullptr;
  for (const PromoteData::Leaf& leaf : data.GetLeaves()) {
    const UloRef<QNxAssembly>& owner = leaf.occurrence.owner;
    // A leaf counts only if its assembly is one of those around the target; from any other there
    // is no common start for the two places.
    const auto target = std::ranges::find(targets, owner, &PromoteData::Occurrence::owner);
    if (!leaf.body || leaf.body != source.owner || target == targets.end()) continue;
    // The place of the leaf as seen from the target: with the target shifted by 10 and the leaf by
    // 25 along one axis, it is a shift of 15, which must equal the place of the source. If no leaf
    // fits so, the first one with the right body is taken.
    if (owner->GetPlace(target->path).inverse() * owner->GetPlace(leaf.occurrence.path) == source.place) return &leaf;
    if (!found) found = &leaf;
  }
  return found;
}

// The row of the feature tells which parts it follows, also while they are closed.
void NoteSources(const UloRef<QNxAssembly>& assembly, const Followed& followed, QNxCrossReference::Cache& from) {
  enum EKind : std::uint32_t { E_Faces = 9, E_Bodies = 10 };
  for (const QNxEntityCopyFeature::Source& source : followed) {
    const UloRef<QNxComponentInstance> instance = assembly->FindInstance(source.path);
    const UloRef<UFRxInstance> file = instance ? instance->GetComponentDef()->GetUFRxInstance() : nullptr;
    // The file is known from the instance even if its part isn't open. Only the label of the body
    // needs the part, and stays empty without it.
    if (!file) continue;
    const std::wstring name = UFRx::FileNameAndExt(file->PathLoc().DocPath());
    const UloRef<QNxPart> part = assembly->FindPart(source.path);
    const UloRef<QNxNode> body = part ? part->GetFragment()->GetNode(source.body) : nullptr;
    // Each file stands once in the text, but each source has its own item: two sources from A and
    // one from B give "A, B" and three items. The test must come before the new item is added, or
    // it would find that item.
    if (std::ranges::none_of(from.items, [&](const auto& item) { return item.names.front() == name; })) {
      from.text += (from.text.empty() ? L"" : L", ") + name;
    }
    from.items.push_back({source.faces.empty() || source.isPiece ? E_Bodies : E_Faces,
                          source.path.Instances(),
                          {name, body ? body->GetBrowserLabel() : std::wstring()}});
  }
}

// A path means something only together with the assembly that it starts from, so the two are kept
// side by side.
struct Taken {
  UloRef<QNxAssembly> assembly;
  QNxEntityCopyFeature::Source source;
};

// Goes by the member alone, whatever part or assembly the source is from. The result refers to the
// list, which must outlive it.
auto IsTakenAnew(const std::vector<Taken>& taken) {
  return [&taken](const QNxEntityCopyFeature::Source& source) {
    return std::ranges::any_of(taken, [&](const Taken& one) { return one.source.member == source.member; });
  };
}

// A part may stand several times in an assembly. What was linked from another of its places follows from this one now.
void LeaveOtherPlaces(const UloRef<QNxAssembly>& assembly, const QNxPassiveOccPath& place,
                      const UloRef<QNxFeature>& feature, const std::vector<Taken>& taken) {
  for (const UloRef<QNxEntityCopyFeature>& link : QNxEntityCopyFeature::AllOf(assembly)) {
    // The link at this very place is left to FollowedFrom; links of other features aren't touched.
    if (link->GetTargetPath() == place || link->GetTarget() != feature) continue;
    Followed left = link->GetSources();
    if (std::erase_if(left, IsTakenAnew(taken))) link->SetSources(std::move(left));
  }
}

HWxResult ListTaken(const PromoteData& data, const Places& targets, const UloRef<QNxFeature>& feature,
                    const std::vector<PromoteSource>& sources, std::vector<Taken>& taken) {
  const std::vector<BaseBodies::Member> members = BaseBodies::Get(feature);
  const bool isSeveral = BaseBodies::HoldsSeveral(feature);
  for (std::size_t i = 0; i < sources.size(); ++i) {
    const PromoteData::Leaf* leaf = LeafOf(data, targets, sources[i]);
    if (!leaf) return Fail(kFailed, 169);
    // The newest members are the last ones, in the order of the sources: with five members and two
    // sources, the sources belong to members[3] and members[4]. Whoever fills the feature must
    // keep that order. A feature that holds just one body uses 0.
    const std::uint32_t member = isSeveral ? members[members.size() - sources.size() + i].id : 0;
    taken.push_back(
        {leaf->occurrence.owner,
         {{member, leaf->occurrence.path, sources[i].owner->GetNodeId(), sources[i].faces}, sources[i].isPiece}});
  }
  return {};
}

// The sources that the link follows from now on: the new ones in its assembly, and the old ones whose bodies are still
// there.
Followed FollowedFrom(const UloRef<QNxAssembly>& assembly, const UloRef<QNxFeature>& feature, Followed old,
                      const std::vector<Taken>& taken) {
  const std::vector<BaseBodies::Member> members = BaseBodies::Get(feature);
  // If the old sources are for members 1, 2 and 3, the feature now has 2, 3 and 4, and 4 is taken
  // anew, then 2 and 3 stay. Member 4 joins them only in the assembly that its path starts from,
  // so no member is followed from two assemblies.
  std::erase_if(old, [&](const QNxEntityCopyFeature::Source& source) {
    return std::ranges::find(members, source.member, &BaseBodies::Member::id) == members.end() ||
           IsTakenAnew(taken)(source);
  });
  for (const Taken& one : taken) {
    if (one.assembly == assembly) old.push_back(one.source);
  }
  return old;
}
}  // namespace

HWxResult LinkToSources(GZxSceneDoc* document, const PromoteData& data, const UloRef<QNxFeature>& feature,
                        const std::vector<PromoteSource>& sources, const zox::NewNames& exchanged) {
  const PromoteData::Occurrence& target = data.GetTargetOccurrence();
  if (!target.owner || target.owner->FindPart(target.path) != data.GetContainingPart()) return Fail(kFailed, 151);
  const Places targets = PlacesOf(target);
  std::vector<Taken> taken;
  // Comes before the first change, so a source without a leaf fails while the feature and its
  // links are still as they were.
  HWX_TRY(ListTaken(data, targets, feature, sources, taken));

  auto states = feature->FindAttribute<QNxAssociativeFeatureAttr>();
  const bool isNew = !states;
  // The entry and the adaptive state are set up once, with the attribute; later promotions into
  // the same feature find it and skip this.
  if (isNew) {
    states = UloRef<QNxAssociativeFeatureAttr>(Ulo::New<QNxAssociativeFeatureAttr>(Ulo::SegmentOf(feature), feature));
    KVxFeatureEntry::CreateReferenceFeatureEntry(KVxFeatureEntry::GetFeatureEntry(document, feature));
    feature->EnableAdaptive(true);
  }
  for (const Taken& one : taken) states->SetState(one.source.member, 0);
  states->SetExchanged(exchanged);

  QNxCrossReference::Cache from;
  std::vector<UloRef<QNxEntityCopyFeature>> links;
  for (const auto& [assembly, path] : targets) {
    LeaveOtherPlaces(assembly, path, feature, taken);
    auto link = QNxEntityCopyFeature::Find(assembly, path, feature);
    Followed old = link && !isNew ? link->GetSources() : Followed();  // else of one that was closed without saving
    Followed followed = FollowedFrom(assembly, feature, std::move(old), taken);
    // No link is made just to stay empty, but one that exists gets its list even if nothing is
    // left in it.
    if (!link && followed.empty()) continue;
    if (!link) link = QNx::Make<QNxEntityCopyFeature>(assembly->GetFragment(), path, feature->GetNodeId());
    // Must come before the list is moved into the link. The cache is shared by all rounds and so
    // collects the sources of each assembly.
    NoteSources(assembly, followed, from);
    link->SetSources(std::move(followed));
    links.push_back(link);
  }
  UloRef<QNxCrossReferenceAttr> note = QNxCrossReferenceAttr::GetAttribute(feature);
  if (!note) note = UloRef<QNxCrossReferenceAttr>(Ulo::New<QNxCrossReferenceAttr>(Ulo::SegmentOf(feature), feature));
  note->SetCache(std::move(from));
  // Waits until all links have their sources and the feature has its note.
  for (const UloRef<QNxEntityCopyFeature>& link : links) link->TakeOver();
  return {};
}
