/*
 * Turns the changes that assembly features made to the bodies of parts into a new part in that
 * assembly, and reports which body stands in for which. A conversion first handles the
 * sub-assemblies, then rolls its own assembly back, makes and inserts the part, moves the
 * overridden bodies into it and computes the assembly again. Afterwards it merges the records from
 * below with its own and gives the new bodies the visibility and colour of the old ones. Paths in
 * the records are relative to the assembly being converted and grow at the front on the way up.
 */
#include <algorithm>
#include <filesystem>

#include "Interfaces/KVxIFxPartUtil.h"
#include "Main/Document/KVxInit.h"
#include "Main/Document/KVxPartDoc.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxDocManager.h"
#include "gz/GZxStyle.h"
#include "gz/SVxDocUtil.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxStringResource.h"
#include "hwx/HWxText.h"
#include "hwx/HWxUtil.h"
#include "others/ifx/IFxAssemblyUtil.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "others/ufr/UFRx.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxAssemblyOverrides.h"
#include "qn/part/QNxPart.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "zo/entities/Bodies.h"
#include "zo/handles/UloKernelEntityWrapper.h"

namespace {

// The failures below share one code but differ in the second number, which tells where a result
// arose.
constexpr HWxSource Fail{"Interfaces\\KVxIFxPartUtil"};
constexpr uint32_t kNotMade = 0xE0380208;

using Results = IFxPartUtil::ReplacedBodies;
using Override = UloRef<QNxAssemblyBaseFeatureOverride>;

// May be null, so callers test it unless an earlier step has already depended on it.
IFxAssemblyUtil* Assemblies() {
  return FindInterface<IFxAssemblyUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxAssemblyUtil());
}

// The two must be different containers, since inserting can invalidate the iterators of the
// source.
void Append(auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); }

// The path counts as well, because the same body can be placed several times.
bool IsSame(const KVxReplacedBody& a, const KVxReplacedBody& b) { return a.body == b.body && a.path == b.path; }

// Beside the other documents of the project, under the name of the assembly. Another part may have that, also one that
// was not saved yet, and no file is ever written over.
std::wstring PathFor(std::wstring name, bool isTaken) {
  // The text is added until the name is free: if it were -A and both Frame and Frame-A were in
  // use, the result would be Frame-A-A. It must not be empty, or the search would not end.
  const std::wstring more = HWxUtil::LoadHWxMessage(0x604BA90D);
  const auto path = [&] { return HWx::GetDefaultProjectDir() + name + L".vqe"; };
  // A file of that name which the assembly uses may lie in another folder, where the search below
  // would not see it.
  if (isTaken) name += more;
  while (std::filesystem::exists(HWxPath::OnDisk(path())) || SVxUtil::GetDocManager()->FindDocument(path())) {
    name += more;
  }
  return path();
}

// Joins the bodies that an override has for one body of the part, in the part's own place.
HWxResult Joined(const Override& changes, uint32_t id, ZOxBODY& joined) {
  // Works on copies, so the override still has its bodies if a later step fails. No body with this
  // id is not an error; joined then stays null.
  const ZOxScratchPartition& scratch = ZOxScratchPartition::GetScratchPartition();
  for (const auto& [key, wrapper] : changes->GetEntityWrapperMap()) {
    const ZOxENTITY body = wrapper && wrapper->BodyId() == id ? wrapper->GetEntity() : ZOxENTITY();
    if (!body) continue;
    ZOxBODY copy;
    HWX_TRY(zox::copy_body(body, copy, scratch));
    if (joined) {
      HWX_TRY(zox::unite(copy, joined));
    } else {
      joined = copy;
    }
  }
  // The override's bodies lie where the assembly has the part. If the transform moves by 10 along
  // x, a point at x 12 goes back to 2.
  return joined ? zox::transform_body(changes->GetTransform().inverse(), joined) : HWxResult();
}

// Converts one assembly, after those below it.
class Conversion {
 public:
  Conversion(const UloRef<QNxAssembly>& assembly, Results& results, const Conversion* above = nullptr)
      : assembly_(assembly), document_(SVxDocUtil::DocumentOf(assembly)), results_(results), above_(above) {}

  // A failure below is remembered but does not stop this assembly. Merge must come before
  // LookAlike, which goes through the merged replacements.
  HWxResult Run() {
    if (!assembly_) return Fail(kNotMade, 854);
    const auto changes = assembly_->FindAttribute<QNxAssemblyBaseFeatureOverrideData>();
    if (!changes) return {};
    if (!document_) return Fail(kNotMade, 870);
    // The new part takes its name from the assembly's file, so an assembly without a path cannot
    // be converted.
    if (document_->GetPathName().empty()) return Fail(kNotMade, 878);
    HWxResult result = ConvertBelow();
    // The part is made while the assembly's own changes are rolled back. Compute follows even if
    // that failed, so the assembly is not left in the rolled-back state.
    changes->RollBack();
    const bool hasOwn = !changes->GetAssemblyBaseFeatureOverride().empty();
    const HWxResult inserted = hasOwn ? MakePart(*changes, result) : HWxResult();
    changes->Compute();
    if (!inserted.IsOk()) return inserted;
    Merge();
    LookAlike();
    return result;
  }

 private:
  // Goes up the chain of conversions under way. If A contains B and B contains A again, the inner
  // A is found here and the recursion ends.
  bool IsInside(const UloRef<QNxAssembly>& assembly) const {
    return assembly_ == assembly || (above_ && above_->IsInside(assembly));
  }

  // The records of a sub-assembly lead on from its instance.
  HWxResult ConvertBelow() {
    HWxResult result;
    for (const UloRef<QNxComponentInstance>& instance : assembly_->GetInstances()) {
      const UloRef<QNxComponentDef> definition = instance->GetComponentDef();
      const UloRef<UFRxInstance> file = definition ? definition->GetUFRxInstance() : nullptr;
      // Collected for parts and sub-assemblies alike, as MakePart must avoid the names of both.
      if (file) names_.push_back(HWxPath::FileNameNoExt(file->PathLoc().DocPath()));
      const UloRef<QNxAssembly> below(definition ? definition->GetComponent() : nullptr);
      if (!below) continue;
      if (IsInside(below)) {
        result = Fail(kNotMade, 890);  // assemblies of a damaged file may contain each other
        continue;
      }
      // A fresh result for each instance, so that only its own records get the instance in front:
      // a body at path 7 inside instance 3 becomes 3, 7.
      Results inside;
      HWxResult one = Conversion(below, inside, this).Run();
      if (!one.IsOk()) result = std::move(one);
      for (KVxReplacedBody& body : inside.replaced) body.path.PushFront(instance->GetNodeId());
      for (KVxBodyReplacement& body : inside.replacements) {
        body.made.path.PushFront(instance->GetNodeId());
        body.replaced.path.PushFront(instance->GetNodeId());
      }
      // These records name the assembly they belong to and stay relative to it, so they get no
      // prefix.
      Append(results_.inAssembly, inside.inAssembly);
      Append(below_.replaced, inside.replaced);
      Append(below_.replacements, inside.replacements);
    }
    return result;
  }

  // Fails when the assembly does not take the part in; then nothing has changed. The result hears of bodies that could
  // not go into the part.
  HWxResult MakePart(QNxAssemblyBaseFeatureOverrideData& changes, HWxResult& result) {
    KVxPartDoc* made =
        KVxPartDoc::CreateNewDocument({}, false, 1.0, WrgPoint3d(), QNxBase::g_guid, false, std::wstring());
    if (!made) return Fail(kNotMade, 930);
    const std::wstring name = HWxPath::FileNameNoExt(document_->GetPathName());
    const auto isSame = [&name](const std::wstring& other) { return HWxText::EqualNoCase(name, other); };
    made->SetPathName(PathFor(name, std::ranges::any_of(names_, isSame)));
    uint32_t instance = IFxAssemblyUtil::kNone;
    // Stays kNone both without the interface and when the insertion fails, and either way the new
    // document is closed again.
    if (Assemblies()) instance = Assemblies()->InsertPart(made, document_, made->GetPart(), assembly_);
    if (instance == IFxAssemblyUtil::kNone) {
      made->SetQuiet(true);
      SVxUtil::GetDocManager()->CloseDocument(made);
      return Fail(kNotMade, 985);
    }
    made->SetModifiedFlag();
    document_->SetModifiedFlag();
    // A copy, because overrides are removed from the original list inside the loop.
    const std::vector<Override> all = changes.GetAssemblyBaseFeatureOverride();
    for (const Override& one : all) {
      if (!one) continue;
      // An override is removed only after its bodies have been taken over, so a failure costs no
      // geometry. The path has a single step, as the new part lies directly in this assembly.
      if (TakeOver(one, made, QNxPassiveOccPath({instance})).IsOk()) {
        one->ClearEntityWrapper();
        changes.RemoveAssemblyBaseFeatureOverride(one);
      } else {
        result = Fail(kNotMade, 1010);  // it keeps its bodies
      }
    }
    // The part is already inserted at this point, so a failed update is reported through the
    // result and not as a failure to make it.
    HWxResult updated = made->GetPart()->UpdateComponent(false, nullptr);
    if (!updated.IsOk()) result = std::move(updated);
    return {};
  }

  // All bodies of an override are made before the first one goes into the part.
  HWxResult TakeOver(const Override& changes, KVxPartDoc* made, const QNxPassiveOccPath& place) {
    const UloRef<QNxBodyOverrider> overrider = changes->GetParticipant();
    if (!overrider) return Fail(kNotMade, 1020);
    std::vector<std::pair<uint32_t, ZOxBODY>> bodies;
    for (const uint32_t id : overrider->GetBodyIds()) {
      ZOxBODY body;
      HWX_TRY(Joined(changes, id, body));
      if (body) bodies.emplace_back(id, body);
    }
    // A body that the participant does not list would not be copied and would be lost with the
    // override, so the override is refused as a whole.
    for (const auto& [key, wrapper] : changes->GetEntityWrapperMap()) {
      if (wrapper && !std::ranges::count(overrider->GetBodyIds(), wrapper->BodyId())) return Fail(kNotMade, 1030);
    }
    for (const auto& [id, body] : bodies) {
      const UloRef<QNxFeature> base = KVxInit::InitializeBaseBody(made, body, QNxBase::g_guid, true, nullptr, false,
                                                                  KVxInit::FirstRMMFeature(made), false, 0);
      // The interface exists here, since the part was inserted through it.
      const UloRef<QNxBody> replaced = Assemblies()->FindReplacedBody(assembly_, id, overrider->GetPassivePath());
      if (!base) return Fail(kNotMade, 1040);
      // Without an original the body still goes into the part, but there is nothing to hide or to
      // imitate.
      if (!replaced) continue;
      const KVxReplacedBody old{replaced, overrider->GetPassivePath()};
      own_.replaced.push_back(old);
      own_.replacements.push_back({{base->State<QNxBody>(QNxBase::kResult), place}, old});
    }
    return {};
  }

  // Joins both levels without listing a body twice: if the sub-assembly and this one both replaced
  // the body at 3, 7, it appears once in the list of replaced bodies.
  void Merge() {
    const auto isIn = [](const std::vector<KVxReplacedBody>& all, const KVxReplacedBody& one) {
      return std::ranges::any_of(all, [&one](const KVxReplacedBody& other) { return IsSame(one, other); });
    };
    Append(results_.replaced, below_.replaced);
    for (const KVxReplacedBody& one : own_.replaced) {
      if (!isIn(results_.replaced, one)) results_.replaced.push_back(one);
    }
    // Bodies replaced further down are recorded for this assembly too, with their path as seen
    // from here.
    for (const KVxReplacedBody& one : results_.replaced) results_.inAssembly.push_back({one, assembly_});
    // Of a body that both replaced, this assembly's form counts.
    for (const KVxBodyReplacement& one : below_.replacements) {
      // The record from below is kept although its new body is hidden.
      if (isIn(own_.replaced, one.replaced)) Hide(one.made);
      results_.replacements.push_back(one);
    }
    Append(results_.replacements, own_.replacements);
  }

  // What stands in for a body is shown and coloured as that was.
  void LookAlike() {
    const UloRef<GZxDesignViewManager> views = document_->GetDesignViewMgr();
    const UloRef<GZxDesignView> view = views ? views->GetActiveDesignView(false) : nullptr;
    // Visibility is judged at the old body's placement in the active design view of this assembly.
    for (const KVxBodyReplacement& one : results_.replacements) {
      if (!YLxDesignViewUtil::IsEntityVisible(document_, one.replaced.path, one.replaced.body, view)) Hide(one.made);
    }
    for (const KVxBodyReplacement& one : results_.replacements) {
      const std::wstring style = StyleOf(one.replaced);
      if (Assemblies() && !style.empty()) {
        Assemblies()->SetAppearance(document_, one.made.path, style, one.made.body);
      }
    }
  }

  // An appearance that the assembly gives the placement comes first, then the colour name of the
  // body in the active design view of its own document. An empty name means that neither was
  // found, and the new body is left as it is.
  std::wstring StyleOf(const KVxReplacedBody& one) const {
    const UloRef<GZxStyle> style = Assemblies() ? Assemblies()->GetAppearance(document_, one.path) : nullptr;
    if (style) return style->GetStyleName();
    auto* colors = FindInterface<IFxPartDesignViewUtil>(Ulo::StaticInterfaceSet(), HWxGuidForIFxPartDesignViewUtil());
    GZxSceneDoc* document = SVxDocUtil::DocumentOf(one.body);
    const UloRef<GZxDesignViewManager> views = document ? document->GetDesignViewMgrOf(one.body) : nullptr;
    const UloRef<GZxDesignView> view = views ? views->GetActiveDesignView(false) : nullptr;
    std::wstring name;
    if (colors) colors->GetBodyColorName(one.body, view ? view->GetName() : std::wstring(), name);
    return name;
  }

  void Hide(const KVxReplacedBody& one) const {
    if (Assemblies()) Assemblies()->HideBody(assembly_, one.path, one.body);
  }

  UloRef<QNxAssembly> assembly_;
  GZxSceneDoc* document_;
  // Filled for the caller; for a sub-assembly that is the conversion above, which then extends the
  // paths.
  Results& results_;
  // Null for the assembly that the conversion started with.
  const Conversion* above_;
  // Kept apart until Merge, which has to know at which level a body was replaced.
  Results below_, own_;
  std::vector<std::wstring> names_;  // of the files that the assembly uses
};

}  // namespace

// Merging and styling go through the whole result, so they run on a fresh one that is appended at
// the end. It is appended after a failure too, as some overrides may have been converted by then.
HWxResult KVxIFxPartUtil::CreatePartFromAssemblyOverrides(const UloRef<QNxAssembly>& assembly,
                                                          ReplacedBodies& results) {
  ReplacedBodies own;  // what is there already may be of another assembly
  HWxResult result = Conversion(assembly, own).Run();
  Append(results.replaced, own.replaced);
  Append(results.replacements, own.replacements);
  Append(results.inAssembly, own.inAssembly);
  return result;
}

// Expects paths relative to the assembly named in the same record, as the conversion writes them.
void KVxIFxPartUtil::HideReplacedBodies(const std::vector<KVxReplacedBodyInAssembly>& bodies) {
  for (const KVxReplacedBodyInAssembly& one : bodies) {
    if (Assemblies()) Assemblies()->HideBody(one.assembly, one.body.path, one.body.body);
  }
}
