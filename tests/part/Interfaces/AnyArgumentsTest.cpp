/*
 * Calls the functions of the document interfaces with arguments that are missing, gone or from
 * another document, and checks that none throws and that the answers make sense. AllFunctions
 * lists the member functions, and Functions wraps each in a call that builds its arguments by type
 * from an Arguments set. The first test runs the list over several states of a part and compares
 * the answers with the expected ones. The second mixes objects of two documents and then looks for
 * references that cross between them. A new function needs a line in AllFunctions, and a new
 * argument type a Maker if it is to be more than a default value.
 */
#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "Main/Representations/KVxPartRepresentationMgr.h"
#include "Request/FeatureData.h"
#include "gz/GZxCompositChangeRequest.h"
#include "gz/GZxDesignView.h"
#include "gz/GZxIFxDocument.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxSelectionSet.h"
#include "gz/GZxStylesCollection.h"
#include "hwx/HWxGuidForIFx.h"
#include "lh/LHxAbsPath.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/dy/DYxSheetMetalStyles.h"
#include "others/ifx/IFx3daUtils.h"
#include "others/ifx/IFxBody.h"
#include "others/ifx/IFxBodyEntry.h"
#include "others/ifx/IFxBrepCacheFactories.h"
#include "others/ifx/IFxChamferDetectorUtil.h"
#include "others/ifx/IFxClientFeature.h"
#include "others/ifx/IFxDirectFeature.h"
#include "others/ifx/IFxDocumentQueries.h"
#include "others/ifx/IFxExplicitEnvr.h"
#include "others/ifx/IFxFeatureCmds.h"
#include "others/ifx/IFxFeatureType.h"
#include "others/ifx/IFxFeatureUtils.h"
#include "others/ifx/IFxObjectNameKey.h"
#include "others/ifx/IFxPartDesignViewUtil.h"
#include "others/ifx/IFxPartDocUtil.h"
#include "others/ifx/IFxPartUtil.h"
#include "others/ifx/IFxSheetMetalPartEntry.h"
#include "others/ifx/IFxShrinkWrapUtil.h"
#include "others/ifx/IFxSketch.h"
#include "others/ifx/IFxStyleSupport.h"
#include "others/ifx/IFxSurfaceRepairEnvr.h"
#include "others/ifx/IFxUpdate.h"
#include "qn/feature/QNxClientFeature.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxNodeCopier.h"
#include "qn/node/OWxObjectNameKey.h"
#include "qn/part/QNxPart.h"
#include "qn/sketch/QNxGeometry3.h"
#include "qn/sketch/QNxSketch.h"
#include "sheetmetal/FlatPattern.h"
#include "support/Bodies.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "support/RequestChecks.h"
#include "tq/KVxBodyNode.h"
#include "tq/OWxPath.h"
#include "tq/TQxToleranceList.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/JUxIFxMassProp.h"
#include "yl/YLxInterfaces.h"
#include "yl/browser/JUxIFxBrowserUtil.h"
#include "yl/feature/ExtrudeRequest.h"
#include "yl/select/KVxBodyNodeSelection.h"
#include "zo/handles/XTxFeatureTag.h"

namespace {

// What callers may hand in: nothing, things that are gone, things of another document.
struct Arguments {
  // Leaves everything but the name empty, which makes the set for "nothing".
  explicit Arguments(const char* itsName) : name(itsName) {}
  // Collects from a living document, which must have a feature whose body has a face at {2, 2, 2}.
  // The block of MakeBlock, 4 by 4 and 2 high, is made to fit; another shape would need another
  // point.
  Arguments(const char* itsName, KVxPartDoc* of) : name(itsName), document(of) {
    for (UloSegment* segment : of->GetUloDb()->Segments()) {
      EXPECT_OK(segment->Load());
      // emplace does not overwrite, so the first object met of a class is the one that is kept.
      for (const UloRef<UloIDed>& object : segment->Objects()) objects.emplace(object.TypeOf(), object);
    }
    const UloRef<QNxFeature> feature = of->GetPart()->GetAllFeatures().front();
    // As looks in objects, so this has to come after the loop that fills it.
    const auto body = As<UloRef<KVxBodyNode>>();
    shape = feature->GetOutputBody()->GetModelerBody();
    tag = XTxFeatureTag(feature->GetNodeId());
    face = new KVxFaceSelection(body, FaceAt(shape, {2, 2, 2}), 0, TQxScenePath::To(body), {2, 2, 2}, {}, {}, {});
    model = std::make_shared<FeatureDataOf<ExtrudeData>>(of->GetPart());
    model->SetFeature(feature);
  }

  // The fallback for types that have no Maker of their own, such as numbers, flags and enums: a
  // default value that does not count as an object. AddOne reads makesSomething to choose the
  // expected answer and to deal out the two sets.
  template <class T>
  struct Maker {
    static constexpr bool makesSomething = false;
    static T Make(const Arguments&) { return {}; }
  };
  template <class T>
  T As() const {
    return Maker<T>::Make(*this);
  }

  const char* name;
  // Null also tells GetAnAnswer that nothing living is handed in, and then the answer is compared.
  // With a document set, calls are mostly checked for not throwing.
  GZxSceneDoc* document = nullptr;
  std::map<const UloMetaType*, UloRefBase> objects;  // one of each class
  const UloMetaType* preferred = nullptr;            // that is given wherever it fits
  // The sets of deleted and closed things keep these four as they were taken; what is changed for
  // them is objects and document.
  ZOxBODY shape;
  XTxFeatureTag tag;
  SmartPtr<KVxFaceSelection> face;
  std::shared_ptr<FeatureDataOf<ExtrudeData>> model;
};

// Gives the preferred object if its class fits T, else the first that fits, else an empty
// reference. The fit is judged by the class kept as the key, not by asking the object, since its
// target may be gone.
template <class T>
struct Arguments::Maker<UloRef<T>> {
  static constexpr bool makesSomething = true;
  static UloRef<T> Make(const Arguments& given) {
    // With no preferred class the key is null, which is not found, and the search below decides.
    const auto best = given.objects.find(given.preferred);
    if (best != given.objects.end() && UloMetaType::OfDeclared<T>()->IsMetaBaseOf(best->first)) {
      return UloRef<T>::Trusted(best->second);
    }
    // The map is ordered by the addresses of the classes, so which of several fitting ones comes
    // first is not fixed by the code.
    for (const auto& [type, object] : given.objects) {
      if (UloMetaType::OfDeclared<T>()->IsMetaBaseOf(type)) return UloRef<T>::Trusted(object);
    }
    return {};
  }
};
// With nothing to give this is a vector of one empty reference, not an empty vector, so functions
// also meet null inside a list.
template <class T>
struct Arguments::Maker<std::vector<UloRef<T>>> {
  static constexpr bool makesSomething = true;
  static std::vector<UloRef<T>> Make(const Arguments& given) { return {given.As<UloRef<T>>()}; }
};
// Writes the Maker of one exact type. The value is variadic because a braced list holds commas:
// {a, b} arrives as two macro arguments and __VA_ARGS__ joins them again. The specialisations have
// to stand before AllFunctions, which is where they are first needed.
#define MAKES(Type, ...)                                             \
  template <>                                                        \
  struct Arguments::Maker<Type> {                                    \
    static constexpr bool makesSomething = true;                     \
    static Type Make(const Arguments& given) { return __VA_ARGS__; } \
  };
// Lookup goes by the exact type and does not follow base classes, which is why the selection
// pointers below have a line for each class although they give the same face. The raw pointers
// stay owned by the Arguments, so that set has to outlive the call.
MAKES(UloRefBase, given.As<UloRef<QNxFeature>>())
MAKES(QNxNodeSet, {given.As<UloRef<QNxNode>>(), given.As<UloRef<QNxFeature>>()})
MAKES(GZxSceneDoc*, given.document)
MAKES(UloDatabase*, given.document ? given.document->GetUloDb() : nullptr)
MAKES(const LHxEntry*, given.As<UloRef<LHxEntry>>().Get())
MAKES(XTxFeatureTag, given.tag)
MAKES(ZOxBODY, given.shape)
MAKES(ZOxENTITY, given.shape)
MAKES(std::vector<ZOxBODY>, {given.shape})
MAKES(std::vector<ZOxENTITY>, {given.shape})
MAKES(ZOxFACE, given.face ? given.face->Face() : ZOxFACE())
MAKES(TQxScenePath, TQxScenePath({given.As<UloRef<TQxSceneNode>>(), given.As<UloRef<KVxBodyNode>>()}))
MAKES(LHxAbsPath, LHxAbsPath(given.As<UloRef<LHxArrangement>>(), {given.As<UloRef<LHxEntry>>()}))
MAKES(SmartPtr<GZxSelection>, given.face)
MAKES(const GZxSelection*, given.face.Get())
MAKES(const KVxPartSelectionBase*, given.face.Get())
MAKES(const KVxBodyNodeSelection*, given.face.Get())
MAKES(const KVxFaceSelection*, given.face.Get())
MAKES(FeatureData*, given.model.get())
MAKES(const FeatureData*, given.model.get())
#undef MAKES

bool IsYes(KVxPartDoc* part, const SmartPtr<GZxChangeRequest>& request) {
  return request && part->ProcessChangeRequest(request).IsOk();
}
bool IsYes(KVxPartDoc*, const HWxResult& result) { return result.IsOk(); }
bool IsYes(KVxPartDoc*, const std::wstring& text) { return !text.empty(); }
template <class Answer>
bool IsYes(KVxPartDoc*, const Answer& answer) {
  return static_cast<bool>(answer);
}

// Asked about something that is not there, a function says no; others are marked.
enum class Expected { No, Yes, Either, YesToNothing };
template <class Member>
struct Marked {
  Member function;
  Expected answer;
};
template <class Member>
Marked<Member> Yes(Member function) {
  return {function, Expected::Yes};
}
// A change that has nothing to do is fine, but one of what is gone is refused.
template <class Member>
Marked<Member> YesToNothing(Member function) {
  return {function, Expected::YesToNothing};
}
template <class Member>
Marked<Member> Either(Member function) {
  return {function, Expected::Either};
}

// The table of calls. It erases the types: whatever the interface and signature, an entry is
// called with a part and two sets of arguments and answers with a bool.
struct Functions {
  struct Function {
    std::string name;
    Expected answer;
    // True if two or more arguments can carry an object, which is what it takes to bring things of
    // two documents together in one call.
    bool isAskedAboutMany;
    // Each argument is of the one or the other kind.
    std::function<bool(KVxPartDoc* part, const Arguments& given, const Arguments& every2nd)> call;
  };
  std::vector<Function> all;

  // Names the functions by their place in the list, counting from 1: "IFxBOM, function 3" is
  // SetDefaultBOMStructure. The count starts again with each call of Add, so an interface that is
  // added twice has two entries with the same name.
  template <class Interface, class... Rest>
  void Add(const char* name, HWxGUID (*guid)(), Rest... functions) {
    int number = 0;
    (AddOne<Interface>(name + std::string(", function ") + std::to_string(++number), guid, functions), ...);
  }

 private:
  // Adds the function as if it were unmarked and then replaces the expected answer, which relies
  // on the new entry being the last.
  template <class Interface, class Member>
  void AddOne(const std::string& name, HWxGUID (*guid)(), Marked<Member> marked) {
    AddOne<Interface>(name, guid, marked.function);
    all.back().answer = marked.answer;
  }
  // Base is deduced apart from Interface, because the address of an inherited member has the type
  // of the class that declares it.
  template <class Interface, class Base, class Answer, class... Wanted>
  void AddOne(const std::string& name, HWxGUID (*guid)(), Answer (Base::*function)(Wanted...)) {
    // Counts the arguments that can carry an object. FindFolderEntry(GZxSceneDoc*, EFolderType)
    // has one, the document, as the enum gets a default value: it is expected to say no and is not
    // asked about many. With a count of 0 the answer does not depend on the arguments, so it is
    // not compared.
    constexpr int objects = (0 + ... + Arguments::Maker<std::decay_t<Wanted>>::makesSomething);
    all.push_back({name, objects ? Expected::No : Expected::Either, objects > 1,
                   [=](KVxPartDoc* part, const Arguments& given, const Arguments& every2nd) {
                     // Static interfaces come from the common set, the others from the part under
                     // test, whatever document the arguments belong to.
                     const IFxInterfaceSet* set = std::is_base_of_v<IFxStaticInterface, Interface>
                                                      ? Ulo::StaticInterfaceSet()
                                                      : GZx::InterfaceSet(part);
                     // Numbers the arguments that carry objects, and those alone, as && skips the
                     // increment for the rest. For a reference, a flag and two more references the
                     // numbers are 0, none, 1 and 2, so the second reference comes from every2nd
                     // and the others from given.
                     int number = 0;
                     [[maybe_unused]] const auto next = [&]<class T>() {
                       const bool isOther = Arguments::Maker<T>::makesSomething && number++ % 2;
                       return (isOther ? every2nd : given).template As<T>();
                     };
                     // The braces matter: they fix the evaluation from left to right, on which the
                     // numbering depends. The tuple holds plain values, so parameters taken by
                     // reference have something to bind to and to write into.
                     std::tuple<std::decay_t<Wanted>...> arguments{next.template operator()<std::decay_t<Wanted>>()...};
                     const auto call = [&](auto&... each) {
                       // The cast gives back the declared parameter type, so a reference parameter
                       // gets the element of the tuple itself and a value parameter a copy.
                       return (set->Find<Interface>(guid())->*function)(static_cast<Wanted>(each)...);
                     };
                     // A function without a result counts as a no, which agrees with the default
                     // expectation.
                     if constexpr (std::is_void_v<Answer>) {
                       std::apply(call, arguments);
                       return false;
                     } else {
                       return IsYes(part, std::apply(call, arguments));
                     }
                   }});
  }
};

// Expands to two arguments, the name as text and the address of the function that gives the GUID:
// GUID_OF(IFxBody) becomes "IFxBody", &HWxGuidForIFxBody.
#define GUID_OF(Interface) #Interface, &HWxGuidFor##Interface

// A function listed without a mark is expected to say no when what it is asked about is missing.
// Where a name is overloaded, a static_cast picks the signature, since the address alone would be
// ambiguous.
Functions AllFunctions() {
  Functions f;  // of all interfaces that have some
  f.Add<IFxDocument>(GUID_OF(IFxDocument), &IFxDocument::Document, &IFxDocument::DocumentKind,
                     &IFxDocument::UpdateClientFeatureMissingAddInMessage);
  f.Add<IFxStyles>(GUID_OF(IFxStyles), &IFxStyles::GetLocalStylesManager, &IFxStyles::GetLocalStylesCollection);
  f.Add<IFxFlatPattern>(GUID_OF(IFxFlatPattern), &IFxFlatPattern::IsFlatPatternPart,
                        &IFxFlatPattern::IsFlatPatternSketch, &IFxFlatPattern::GetFlatPatternNode,
                        &IFxFlatPattern::GetPartNode, &IFxFlatPattern::IsOutOfDate);
  f.Add<IFxStandardUtil>(GUID_OF(IFxStandardUtil), &IFxStandardUtil::IsStyleExisting);
  f.Add<IFxSceneAccessUtil>(GUID_OF(IFxSceneAccessUtil), &IFxSceneAccessUtil::GetDisplayCorners,
                            &IFxSceneAccessUtil::UpdateNodeVisibility);
  f.Add<IFxDocumentData>(GUID_OF(IFxDocumentData), &IFxDocumentData::GetAdvFeatValidationOption);

  // IsBodyEmpty is the exception here: a body that is not there counts as empty.
  f.Add<IFxBody>(GUID_OF(IFxBody), &IFxBody::IsLoaded, &IFxBody::GetEntityWrapper, &IFxBody::GetCurrentBody,
                 &IFxBody::GetCurrentSolidBody, &IFxBody::GetCurrentBodies, &IFxBody::GetSolidBodies,
                 &IFxBody::GetRolledPartBodies, &IFxBody::GetBodySegment, &IFxBody::GetFlatPatternBrepSegment,
                 &IFxBody::GetFlatPatternGraphicsSegment, &IFxBody::GetFlatPatternContainer,
                 &IFxBody::GetFlatPatternBody, &IFxBody::GetFlatPatternSolidBody, &IFxBody::GetFlatPatternBodies,
                 &IFxBody::GetSolidBodyIds, &IFxBody::GetBodyNodeIds, &IFxBody::GetFlatPatternBodyNodeIds,
                 &IFxBody::GetFlatPatternFirstBodyNodeId, &IFxBody::FindBodyNodeId, &IFxBody::SyncBodyNode,
                 &IFxBody::GetBodyForRepresentation, Yes(&IFxBody::IsBodyEmpty), &IFxBody::GetPartBodyWrappers,
                 &IFxBody::GetTSplineInputBodyWrappers, &IFxBody::GetCurrentBodyIfLoaded,
                 &IFxBody::GetCurrentSolidBodyIfLoaded, &IFxBody::GetFlatPatternBodyIfLoaded,
                 &IFxBody::GetFlatPatternSolidBodyIfLoaded, &IFxBody::GetCurrentBodiesIfLoaded,
                 &IFxBody::GetSolidBodiesIfLoaded, &IFxBody::GetFlatPatternBodiesIfLoaded);
  f.Add<IFxDocSegment>(GUID_OF(IFxDocSegment), &IFxDocSegment::GetSegment, Yes(&IFxDocSegment::GetSegmentKind));
  f.Add<IFxProxyDocument>(GUID_OF(IFxProxyDocument), &IFxProxyDocument::IsProxyDoc);
  f.Add<IFxLevelsOfDetail>(GUID_OF(IFxLevelsOfDetail), &IFxLevelsOfDetail::GetTolerancesToSave,
                           &IFxLevelsOfDetail::SetSavedLODs);
  f.Add<IFxBOM>(GUID_OF(IFxBOM), &IFxBOM::GetBOM, &IFxBOM::GetDefaultBOMStructure, &IFxBOM::SetDefaultBOMStructure,
                &IFxBOM::GetBOMSettings);
  f.Add<IFxUFRxRoots>(GUID_OF(IFxUFRxRoots), &IFxUFRxRoots::GetRoot);
  f.Add<IFxSelectionRoot>(GUID_OF(IFxSelectionRoot), &IFxSelectionRoot::GetSelectionRoot);
  f.Add<IFxAnalysisKVUtil>(GUID_OF(IFxAnalysisKVUtil), &IFxAnalysisKVUtil::SetAnalysisStylesSwitch,
                           &IFxAnalysisKVUtil::GetAnalysisStylesSwitch);
  // FindFolderEntry is listed once for a document and once for a component, so both overloads are
  // called.
  f.Add<IFx3daUtils>(
      GUID_OF(IFx3daUtils), &IFx3daUtils::Get3daViewAsQNxNode, &IFx3daUtils::IsAnnotationEntry,
      Yes(&IFx3daUtils::IsShown), &IFx3daUtils::IsSuppressed, &IFx3daUtils::IsRolledOut, &IFx3daUtils::HasWarning,
      &IFx3daUtils::HasError, &IFx3daUtils::IsToleranceFeature, &IFx3daUtils::IsAnnotationFolder,
      &IFx3daUtils::GetFolderEntry,
      static_cast<UloRef<LHxEntry> (IFx3daUtils::*)(GZxSceneDoc*, IFx3daUtils::EFolderType)>(
          &IFx3daUtils::FindFolderEntry),
      static_cast<UloRef<LHxEntry> (IFx3daUtils::*)(const UloRef<QNxComponent>&, IFx3daUtils::EFolderType)>(
          &IFx3daUtils::FindFolderEntry),
      &IFx3daUtils::GetRepresentationIndex, &IFx3daUtils::GetRepresentationPart);
  f.Add<IFxUpdate>(GUID_OF(IFxUpdate), &IFxUpdate::NeedsUpdate, &IFxUpdate::Update);
  f.Add<IFxSurfaceRepairEnvr>(GUID_OF(IFxSurfaceRepairEnvr), &IFxSurfaceRepairEnvr::GetSurfaceRepairCtx,
                              &IFxSurfaceRepairEnvr::IsActive, &IFxSurfaceRepairEnvr::InvalidAnalystData,
                              &IFxSurfaceRepairEnvr::UpdateAnalystData, &IFxSurfaceRepairEnvr::IsBodyReusable);
  f.Add<IFxDirectFeature>(GUID_OF(IFxDirectFeature), &IFxDirectFeature::IsDirectFeature,
                          &IFxDirectFeature::GetDirectFeatures, Yes(&IFxDirectFeature::AreChildrenIn));
  f.Add<IFxPartitionFeature>(GUID_OF(IFxPartitionFeature), &IFxPartitionFeature::IsPartitionFeature,
                             &IFxPartitionFeature::GetPartitionFeatures, Yes(&IFxPartitionFeature::ChildrenInNodeSets));
  f.Add<IFxFeatureType>(GUID_OF(IFxFeatureType), &IFxFeatureType::GetFeatureTypes, &IFxFeatureType::GetFeatureFromTag,
                        &IFxFeatureType::GetBrepFeature, &IFxFeatureType::ResolveFeatureTag,
                        Yes(&IFxFeatureType::IsSameFeatureTag));
  f.Add<IFxPatternBrepCacheFactory>(
      GUID_OF(IFxPatternBrepCacheFactory), &IFxPatternBrepCacheFactory::GetPatternCount,
      &IFxPatternBrepCacheFactory::GetPatternKind, &IFxPatternBrepCacheFactory::CreatePatternTearOff,
      &IFxPatternBrepCacheFactory::GetPatternTag, &IFxPatternBrepCacheFactory::IsSamePatternTag);
  // These four share one interface class and differ in the GUID alone, so the name taken from
  // GUID_OF is what tells them apart in a failure.
  f.Add<IFxBrepCacheFactory>(GUID_OF(IFxRectPatternBrepCacheFactory), &IFxBrepCacheFactory::CreateTearOff);
  f.Add<IFxBrepCacheFactory>(GUID_OF(IFxPolarPatternBrepCacheFactory), &IFxBrepCacheFactory::CreateTearOff);
  f.Add<IFxBrepCacheFactory>(GUID_OF(IFxMirrorPatternBrepCacheFactory), &IFxBrepCacheFactory::CreateTearOff);
  f.Add<IFxBrepCacheFactory>(GUID_OF(IFxDerivedComponentBrepCacheFactory), &IFxBrepCacheFactory::CreateTearOff);
  f.Add<IFxFeatureUtils>(GUID_OF(IFxFeatureUtils), &IFxFeatureUtils::GetFeature, &IFxFeatureUtils::GetFeatureByTag,
                         &IFxFeatureUtils::IsTruncated, &IFxFeatureUtils::IsSuppressed,
                         &IFxFeatureUtils::GetVisibleSketches, &IFxFeatureUtils::GetVisibleSketches3d,
                         &IFxFeatureUtils::ReinitCache, &IFxFeatureUtils::GetFeatureCount);
  f.Add<IFxObjectNameKey>(GUID_OF(IFxObjectNameKey), &IFxObjectNameKey::BuildObjectNameKey,
                          &IFxObjectNameKey::GetObjectByObjectNameKey, Yes(&IFxObjectNameKey::SupportsObjectNameKey));
  f.Add<IFxBrowserUtil>(GUID_OF(IFxBrowserUtil), &IFxBrowserUtil::GetDerivableObjects, &IFxBrowserUtil::GetBrowserName,
                        &IFxBrowserUtil::GetBrowserEntry, &IFxBrowserUtil::GetSketchEntryState,
                        &IFxBrowserUtil::GetSketch3dEntryState, &IFxBrowserUtil::GetFeatureEntryState,
                        &IFxBrowserUtil::GetBrowserEntryType, &IFxBrowserUtil::ResetFeatureEntryIcon,
                        &IFxBrowserUtil::HasValidCrossRefCache, Yes(&IFxBrowserUtil::GetDesignViewFolderEntry));
  f.Add<IFxSketch>(GUID_OF(IFxSketch), &IFxSketch::GetCommandCtx, Yes(&IFxSketch::CreateCommandCtx),
                   &IFxSketch::GetCommandCtx3d, &IFxSketch::GetSolidEditCtx, &IFxSketch::GetEditSketch,
                   &IFxSketch::GetEditSketch3d, &IFxSketch::DetachEditSketch, &IFxSketch::GetSketchCtxFlag1,
                   &IFxSketch::GetSketchCtxFlag2, &IFxSketch::GetSketchCtxFlag3, &IFxSketch::GetSketchCtxFlag4,
                   &IFxSketch::IsSketchFlagSet, &IFxSketch::IsFlatPatternSourceSketch, &IFxSketch::IsCopiedSketch,
                   &IFxSketch::IsConstraintOn3dSketch, &IFxSketch::IsDerived3dCurve);
  f.Add<IFxObjectStyleSupport>(GUID_OF(IFxObjectStyleSupport), &IFxObjectStyleSupport::GetObjectStyle,
                               &IFxObjectStyleSupport::GetObjectLayer, &IFxObjectStyleSupport::OnStyleEdited,
                               &IFxObjectStyleSupport::UpdatePartForStyles);
  f.Add<IFxStylesDocSupport>(
      GUID_OF(IFxStylesDocSupport), &IFxStylesDocSupport::SetRenderingStyle,
      &IFxStylesDocSupport::ShouldRenderAsMaterial, &IFxStylesDocSupport::CanSaveStyleToLibrary,
      &IFxStylesDocSupport::SetSheetMetalRuleStyle, &IFxStylesDocSupport::GetSheetMetalRuleStyle,
      &IFxStylesDocSupport::SetSheetMetalUnfoldStyle, &IFxStylesDocSupport::GetSheetMetalUnfoldStyle,
      &IFxStylesDocSupport::UseRuleStyleUnfoldStyle, &IFxStylesDocSupport::SetUseRuleStyleUnfoldStyle,
      &IFxStylesDocSupport::UseRuleStyleMaterialStyle, &IFxStylesDocSupport::SetUseRuleStyleMaterialStyle,
      &IFxStylesDocSupport::GetThickness, Yes(&IFxStylesDocSupport::ApplyDocumentMaterialToRuleStyle),
      &IFxStylesDocSupport::ApplyDocumentThicknessToRuleStyle, &IFxStylesDocSupport::UpdateFromStylesDocument);
  f.Add<IFxMassProp>(
      GUID_OF(IFxMassProp), &IFxMassProp::SetPartMassPropState, &IFxMassProp::GetMassProp,
      &IFxMassProp::GetPartMassProp, &IFxMassProp::AddMassProp, &IFxMassProp::RemoveMassProp,
      &IFxMassProp::SynchronizeMassPropMap, &IFxMassProp::SetBodyReference, &IFxMassProp::GetBodyReferenceCount,
      &IFxMassProp::InvalidateInstanceMassProps, &IFxMassProp::GetPartMassProperties, &IFxMassProp::GetMassProperties,
      &IFxMassProp::IsPartMassPropertiesAvailable, &IFxMassProp::IsMassPropertiesAvailable, &IFxMassProp::SetPartMass,
      &IFxMassProp::SetMass, &IFxMassProp::SetPartVolume, &IFxMassProp::SetVolume, &IFxMassProp::GetDefaultDensity,
      &IFxMassProp::UpdateOWxMassProperties, Yes(&IFxMassProp::AreOWxMassPropertiesValid),
      &IFxMassProp::MassPropsRevision, &IFxMassProp::MatchesMassProps, &IFxMassProp::RevMassProps,
      &IFxMassProp::TransformMassProp, &IFxMassProp::GetWholeMassProperties);
  f.Add<IFxClientFeature>(
      GUID_OF(IFxClientFeature), &IFxClientFeature::IsClientFeature, &IFxClientFeature::IsPartClientFeature,
      &IFxClientFeature::IsAssemblyClientFeature, &IFxClientFeature::IsClientFeatureEntry,
      &IFxClientFeature::IsClientFeatureCopier, &IFxClientFeature::GetClientFeatureCopier,
      &IFxClientFeature::GetReferencedObject, &IFxClientFeature::GetParentClientFeature,
      &IFxClientFeature::GetTopClientFeature, &IFxClientFeature::GetTopClientFeatureWithFlag,
      &IFxClientFeature::GetBrowserClientFeature, &IFxClientFeature::GetElements,
      &IFxClientFeature::GetNestedClientFeatures, &IFxClientFeature::GetAllClientFeatures,
      &IFxClientFeature::CollectDependents, &IFxClientFeature::GetClientGraphics, &IFxClientFeature::IsElementVisible,
      &IFxClientFeature::IsElementEditable, &IFxClientFeature::IsElementHighlightedWithFeature,
      &IFxClientFeature::IsSuppressedByClientFeature, &IFxClientFeature::GetElementVisibility,
      &IFxClientFeature::GetElementEditability, &IFxClientFeature::GetElementHighlighting,
      &IFxClientFeature::IsSketchEntryInClientFeatureEntry, &IFxClientFeature::IsContiguous,
      &IFxClientFeature::InsertElement, &IFxClientFeature::RemoveElement, &IFxClientFeature::ReleaseElement,
      Yes(&IFxClientFeature::CanRelease), Yes(&IFxClientFeature::IsDependencyAllowed), &IFxClientFeature::IsConsumed,
      &IFxClientFeature::Consume, &IFxClientFeature::Release, &IFxClientFeature::IsClientFeatureGroup,
      Yes(&IFxClientFeature::ExtendDeleteSet), Yes(&IFxClientFeature::PropagateSuppression),
      &IFxClientFeature::PropagateUnsuppression, &IFxClientFeature::ToggleParameterVisible,
      &IFxClientFeature::StopObservingEntry);

  // For commands that have the same four functions. Cmd cannot be deduced from the arguments, so
  // the calls below name it through operator(), and GUID_OF fills both parameters.
  const auto addVolume = [&]<class Cmd>(const char* name, HWxGUID (*guid)()) {
    f.Add<Cmd>(name, guid, &Cmd::GetRequestObject, &Cmd::SupportsOperation, &Cmd::DefaultOperation,
               &Cmd::SupportsOption);
  };
  addVolume.operator()<IFxSweepCmd>(GUID_OF(IFxSweepCmd));
  addVolume.operator()<IFxHoleCmd>(GUID_OF(IFxHoleCmd));
  addVolume.operator()<IFxRevolveCmd>(GUID_OF(IFxRevolveCmd));
  addVolume.operator()<IFxExtrudeCmd>(GUID_OF(IFxExtrudeCmd));
  // Added a second time for what it does not share with the other volume commands. It also differs
  // from addProfile in that IsTerminationSelectionValid has to say yes here.
  f.Add<IFxHoleCmd>(GUID_OF(IFxHoleCmd), &IFxHoleCmd::InitData, Yes(&IFxHoleCmd::GetSelectionScenePath),
                    Yes(&IFxHoleCmd::IsTerminationSelectionValid));
  // The cast picks the overload that takes a face. Its answer is left open, while the overloads of
  // IFxExtrudeCmd listed further down have to say no.
  const auto addProfile = [&]<class Cmd>(const char* name, HWxGUID (*guid)()) {
    f.Add<Cmd>(name, guid, Yes(&Cmd::GetSelectionScenePath), &Cmd::IsTerminationSelectionValid, &Cmd::IsInsideComponent,
               Either(static_cast<bool (Cmd::*)(const UloRef<QNxComponent>&, const KVxFaceSelection*, UloRef<QNxBody>&,
                                                QNxOccurrencePtr&)>(&Cmd::GetDataForBrepId)));
  };
  addProfile.operator()<IFxRevolveCmd>(GUID_OF(IFxRevolveCmd));
  addProfile.operator()<IFxExtrudeCmd>(GUID_OF(IFxExtrudeCmd));
  f.Add<IFxExtrudeCmd>(
      GUID_OF(IFxExtrudeCmd),
      static_cast<bool (IFxExtrudeCmd::*)(const UloRef<QNxComponent>&, const KVxBodyNodeSelection*, UloRef<QNxBody>&,
                                          QNxOccurrencePtr&)>(&IFxExtrudeCmd::GetDataForBrepId),
      static_cast<bool (IFxExtrudeCmd::*)(const UloRef<QNxComponent>&, const KVxPartSelectionBase*, QNxOccurrencePtr&)>(
          &IFxExtrudeCmd::GetDataForBrepId));
  // The counterpart of addVolume for commands that offer an edit request and the two selection
  // questions.
  const auto addLocal = [&]<class Cmd>(const char* name, HWxGUID (*guid)()) {
    f.Add<Cmd>(name, guid, &Cmd::GetRequestObject, &Cmd::GetEditRequestObject, &Cmd::AllowSelectionOnMultipleBodies,
               &Cmd::AllowSurfaceSelection);
  };
  addLocal.operator()<IFxChamferCmd>(GUID_OF(IFxChamferCmd));
  addLocal.operator()<IFxFilletCmd>(GUID_OF(IFxFilletCmd));
  addLocal.operator()<IFxPushFaceCmd>(GUID_OF(IFxPushFaceCmd));
  addLocal.operator()<IFxBendCmd>(GUID_OF(IFxBendCmd));
  f.Add<IFxPatternCmd>(GUID_OF(IFxPatternCmd), &IFxPatternCmd::GetRequestObject, &IFxPatternCmd::GetReadRequestObject,
                       &IFxPatternCmd::GetEditRequestObject, &IFxPatternCmd::GetSelectedOccurrenceIndex,
                       &IFxPatternCmd::GetSelectedPattern);
  f.Add<IFxFeature>(GUID_OF(IFxFeature), &IFxFeature::GetSelectedFeatureNode, &IFxFeature::GetPrimitiveFeature,
                    &IFxFeature::SetState, &IFxFeature::SetNullState, &IFxFeature::SetAuxState,
                    &IFxFeature::GetBrowserLabel, &IFxFeature::SetRolledComponentNode,
                    &IFxFeature::GetEditingFeaturePlanarSketches, &IFxFeature::GetEditingFeature3dSketches);
  f.Add<IFxExplicitEnvr>(GUID_OF(IFxExplicitEnvr), &IFxExplicitEnvr::IsExplicitEnvrInited,
                         &IFxExplicitEnvr::CreateConstructionFolderEntry, &IFxExplicitEnvr::GetExplicitEnvrDataSeg,
                         &IFxExplicitEnvr::GetExplicitEnvrSceneSeg, &IFxExplicitEnvr::GetExplicitEnvrDataSegRoot,
                         &IFxExplicitEnvr::GetOYDataSegDataAnalystRoot, &IFxExplicitEnvr::GetExplicitEnvrSceneSegRoot,
                         &IFxExplicitEnvr::GetExplicitEnvrInstanceNode, &IFxExplicitEnvr::GetConstructionEnvCtx,
                         &IFxExplicitEnvr::TerminateMultiBodyNode, &IFxExplicitEnvr::InitializeMultiBodyNode,
                         &IFxExplicitEnvr::InitializeConstructionFolder);

  f.Add<IFxBodyEntry>(GUID_OF(IFxBodyEntry), &IFxBodyEntry::IsBodyEntry, &IFxBodyEntry::GetBodyId,
                      &IFxBodyEntry::IsSurfaceBodyEntry, &IFxBodyEntry::HasNoCheckMark,
                      &IFxBodyEntry::IsBodyFolderEntry, &IFxBodyEntry::IsSurfaceBodyFolder,
                      &IFxBodyEntry::IsMeshFeatureEntry, &IFxBodyEntry::IsMeshFolderEntry,
                      Yes(&IFxBodyEntry::GetMeshFeatureId), &IFxBodyEntry::HasMeshFeatureEntries);
  f.Add<IFxSheetMetalPartEntry>(GUID_OF(IFxSheetMetalPartEntry), &IFxSheetMetalPartEntry::HasRepresentationEntries,
                                &IFxSheetMetalPartEntry::IsFoldedPartEntry,
                                &IFxSheetMetalPartEntry::IsFoldedRepresentationEntry);
  f.Add<IFxChamferDetectorUtil>(GUID_OF(IFxChamferDetectorUtil), &IFxChamferDetectorUtil::DetectChamfer);
  f.Add<IFxShrinkWrapUtil>(GUID_OF(IFxShrinkWrapUtil), &IFxShrinkWrapUtil::IsRecognizedFeatureFace,
                           &IFxShrinkWrapUtil::CollectFeatureFaces, Either(&IFxShrinkWrapUtil::RecognizeFromSeedFace));
  f.Add<IFxObjectStyleMigrationSupportStatic>(GUID_OF(IFxObjectStyleMigrationSupportStatic),
                                              &IFxObjectStyleMigrationSupportStatic::CreateDefaultUnfoldStyle,
                                              &IFxObjectStyleMigrationSupportStatic::CreateDefaultRuleStyles);
  // Whatever cannot be found counts as visible, hence the yes for the three visibility questions.
  // ShowHide has to succeed when there is nothing to show or hide.
  f.Add<IFxPartDesignViewUtil>(
      GUID_OF(IFxPartDesignViewUtil), &IFxPartDesignViewUtil::GetDesignViewOf,
      Yes(&IFxPartDesignViewUtil::IsEntityVisible), &IFxPartDesignViewUtil::IsDefaultDVName,
      &IFxPartDesignViewUtil::GetComponentNode, Yes(&IFxPartDesignViewUtil::IsEntryVisible),
      Yes(&IFxPartDesignViewUtil::IsEntityVisibleInView), &IFxPartDesignViewUtil::GetVisibilityModifier,
      &IFxPartDesignViewUtil::GetBodyColor, &IFxPartDesignViewUtil::GetFaceColor,
      &IFxPartDesignViewUtil::GetBodyColorInView,
      static_cast<bool (IFxPartDesignViewUtil::*)(const UloRef<QNxBody>&, const std::wstring&, std::wstring&)>(
          &IFxPartDesignViewUtil::GetBodyColorName),
      &IFxPartDesignViewUtil::GetPartColorName, &IFxPartDesignViewUtil::GetBodyColorNameById,
      YesToNothing(&IFxPartDesignViewUtil::ShowHide), &IFxPartDesignViewUtil::NotifyAnnotationScaleChange);
  // GetMaterialDensity must give a density other than zero even without a document to take it
  // from.
  f.Add<IFxPartDocUtil>(
      GUID_OF(IFxPartDocUtil), &IFxPartDocUtil::SwitchActiveRepresentationToPart,
      &IFxPartDocUtil::SwitchActiveRepresentation, &IFxPartDocUtil::GetNonActiveRepGUID,
      &IFxPartDocUtil::GetRepresentationCount, &IFxPartDocUtil::GetRepresentationParts, &IFxPartDocUtil::IsPartEntry,
      &IFxPartDocUtil::IsDeselTableEntry, &IFxPartDocUtil::GetPrimaryPartEntry,
      Yes(&IFxPartDocUtil::GetMaterialDensity), &IFxPartDocUtil::GetPrimaryPart, &IFxPartDocUtil::GetPart,
      &IFxPartDocUtil::GetPartIndexForObjectNameKey, &IFxPartDocUtil::GetPartFromObjectNameKeyIndex,
      &IFxPartDocUtil::IsFlatPatternObject, &IFxPartDocUtil::IsFlatPatternDocument, &IFxPartDocUtil::GetBodyNodeId,
      &IFxPartDocUtil::GetRenderingStyle, &IFxPartDocUtil::IsPartDocSubType, &IFxPartDocUtil::GetRootPartNode);
  // Deleting a set of nodes is left open, while the overload that takes DeleteData has to say no.
  // Texture and colour changes have to go through when they are given no objects.
  f.Add<IFxPartUtil>(
      GUID_OF(IFxPartUtil), &IFxPartUtil::GetFeatureEntries, &IFxPartUtil::GetBodyEntries,
      &IFxPartUtil::CollectFeatureOrSketchSelections, &IFxPartUtil::CollectBodySelections,
      &IFxPartUtil::GetFeatureFromSelection, &IFxPartUtil::GetPart, &IFxPartUtil::IsPartColorAsMaterial,
      &IFxPartUtil::GetPreselectedInstance,
      Either(static_cast<IFxPartUtil::Request (IFxPartUtil::*)(const QNxNodeSet&, bool)>(
          &IFxPartUtil::CreateDeleteRequest)),
      static_cast<IFxPartUtil::Request (IFxPartUtil::*)(const DeleteData*, bool)>(&IFxPartUtil::CreateDeleteRequest),
      &IFxPartUtil::CreateFFColorChangeRequest, YesToNothing(&IFxPartUtil::CreateBodyTextureRequest),
      YesToNothing(&IFxPartUtil::CreateBodyColorRequest), &IFxPartUtil::CreateMeshColorChangeRequest,
      &IFxPartUtil::CreateNewSketch3dRequest, &IFxPartUtil::GetNewSketch3d,
      &IFxPartUtil::CreateAddSketchDataToBodyManagerRequest, &IFxPartUtil::CreateIncludeWireBodiesRequest,
      &IFxPartUtil::CreateBrowserReorderSurgeryRequest, &IFxPartUtil::SetBrowserReorderSurgeryData,
      &IFxPartUtil::CreateUpdateActiveMatStyleRequest, &IFxPartUtil::CreateFeatPropCompositeRequest,
      &IFxPartUtil::RemoveReferenceFeatureChildren, &IFxPartUtil::RefreshReferenceFeatureChildren,
      &IFxPartUtil::InitializeBaseBody, &IFxPartUtil::CreatePartFromAssemblyOverrides,
      &IFxPartUtil::HideReplacedBodies);
  return f;
}
#undef GUID_OF

// Draws a closed square of 4 by 4, its first point repeated at the end, and extrudes it by 2.
// Profile 12.1 is the result of the line ending in 11. ASSERT_OK leaves this function and not the
// test that calls it, so after a failure the test goes on.
void MakeBlock(KVxPartDoc* part) {
  ASSERT_OK(Replay(
      part, {LR"(RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10)", LR"(NFxProfileCreateReq |; 11)",
             LR"(Create Extrusion | Profile = UloRef 12.1 | Distance = String "2 cm" | Operation = Int 1 |; 12)"}));
}

// Looks one way: from the objects of document to the database that each of their references
// belongs to. To rule out links in both directions it has to be called twice with the documents
// swapped.
void ExpectNoneOf(KVxPartDoc* stranger, KVxPartDoc* document) {
  for (UloSegment* segment : document->GetUloDb()->Segments()) {
    for (const UloRef<UloIDed>& object : segment->Objects()) {
      for (const auto& reference : QNxNodeCopier::ReferencesOf(object)) {
        EXPECT_NE(Ulo::DatabaseOf(reference), stranger->GetUloDb())
            << object.TypeOf()->Name() << " refers to " << reference.TypeOf()->Name();
      }
    }
  }
}

}  // namespace

TEST(AnyArguments, GetAnAnswer) {
  const Functions functions = AllFunctions();
  // Nothing is done for "new"; the other two states are set up further down, after the arguments
  // have been collected.
  for (const std::string state : {"new", "opened", "flat pattern"}) {
    Part part, other;
    MakeBlock(part);
    MakeBlock(other);
    // Collected while the block still exists, because the constructor needs a feature and a face.
    // closed has just a name until a third document has come and gone.
    Arguments deleted("deleted", part), closed("of a closed document");
    // Undoes until there is nothing left to undo. This takes the block away and leaves references
    // without a target in deleted.
    while (part->Undo()) {
    }
    // Objects that outlived the undo are not deleted ones, so they are taken out of the set.
    std::erase_if(deleted.objects, [](const auto& object) { return object.second.HasTarget(); });
    {
      // The inner scope ends the life of the third document, while closed goes on holding what was
      // taken from it.
      const Part third;
      MakeBlock(third);
      closed = Arguments(closed.name, third);
    }
    // The document of closed is gone, so its pointer must not be used. For deleted the part still
    // lives, but null marks the set as one whose answers are compared.
    deleted.document = closed.document = nullptr;
    if (state == "opened") {
      part.Save();
      part.Close();
      part.Open();
    } else if (state == "flat pattern") {
      // The flat pattern is added to the emptied part and then shown, so the calls below meet a
      // document whose active part is not the primary one.
      part->SwitchActiveRepresentation(AddFlatPattern<KVxVQKFlatPatternPartRepresentation>(part)->GetGUID());
    }

    for (const Arguments& given : {Arguments("nothing"), deleted, closed, Arguments("of another document", other)}) {
      for (const Functions::Function& function : functions.all) {
        // A failure reads, for example, "flat pattern, deleted, IFxBOM, function 3", which names
        // the state, the set and the entry in the list.
        SCOPED_TRACE(state + ", " + given.name + ", " + function.name);
        // Stays false if the call throws, since the assignment is then skipped.
        bool answer = false;
        // The same set serves both kinds of argument here; mixing two sets is left to the other
        // test.
        EXPECT_NO_THROW(answer = function.call(part, given, given));
        // This bites for the set without objects, where the change has nothing to do and must
        // succeed.
        if (function.answer == Expected::YesToNothing) {
          EXPECT_TRUE(answer || !given.objects.empty());
        } else if (function.answer != Expected::Either && !given.document) {
          EXPECT_EQ(answer, function.answer == Expected::Yes);
        }
      }
    }
    // After the whole round the part must still take a new block. It was emptied by the undo, so
    // the volume has to be 2 * 4 * 6 = 48 and nothing else; a body left behind by one of the calls
    // would show up here.
    EXPECT_OK(Replay(part, {LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 2 4 6 |; 10)"}));
    ExpectVolumes(part, {48});
    ExpectStored(part);
  }
}

TEST(AnyArguments, OfTwoDocumentsAreNotConnected) {
  // The classes that are tried as the preferred object on either side. One that does not fit a
  // parameter is passed over by the Maker, which then gives the first object that fits.
  const UloMetaType* classes[] = {QNxFeature::Meta(),  QNxClientFeature::Meta(), QNxPlanarSketch::Meta(),
                                  QNxSketch3d::Meta(), QNxBody::Meta(),          QNxPlane::Meta()};
  for (const Functions::Function& function : AllFunctions().all) {
    // With fewer than two objects in a call there is nothing that could be connected.
    if (!function.isAskedAboutMany) continue;
    SCOPED_TRACE(function.name);
    // New documents for each function, so that a link is found under the name of the function that
    // made it.
    Part part, other;
    for (KVxPartDoc* document : {part.Get(), other.Get()}) {
      MakeBlock(document);
      const UloRef<QNxFragment> fragment = document->GetPart()->GetFragment();
      // The block brings no client feature or 3D sketch, so they are made here, before the
      // Arguments below collect one object of each class.
      QNx::Make<QNxClientFeature>(fragment, L"AddIn", L"Kind", false);
      QNx::Make<QNxSketch3d>(fragment);
    }
    Arguments own("own", part), foreign("of another document", other);
    // Six classes on either side give 36 pairs, and with the sets swapped each function is called
    // 72 times. The answers are ignored; what counts is that nothing is thrown and what the
    // documents hold afterwards.
    for (const UloMetaType* one : classes) {
      own.preferred = one;
      for (const UloMetaType* another : classes) {
        foreign.preferred = another;
        EXPECT_NO_THROW(function.call(part, own, foreign));
        // Swapped, because the first object of a call comes from the first set: so each document
        // has its turn at being the one asked about first.
        EXPECT_NO_THROW(function.call(part, foreign, own));
      }
    }
    // Checked once after all pairs, and in both directions, since a link may be stored on either
    // side.
    ExpectNoneOf(other, part);
    ExpectNoneOf(part, other);
  }
}
