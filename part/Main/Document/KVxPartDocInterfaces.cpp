/*
 * Gives a part document the interface objects through which other modules reach it. A constant
 * table pairs a name with a function that makes the object, and AddInterfaces walks it from top to
 * bottom, handing over the document and the segment of its database. Three small templates serve
 * the classes whose constructors take the segment alone, the document too, or an object that the
 * document hands out; the other cases have functions of their own. When the table is done, the
 * document's extra part adds its interfaces.
 */
#include "Interfaces/KVxIFx3daUtils.h"
#include "Interfaces/KVxIFxBody.h"
#include "Interfaces/KVxIFxBrowserUtil.h"
#include "Interfaces/KVxIFxDirectFeature.h"
#include "Interfaces/KVxIFxDocumentQueries.h"
#include "Interfaces/KVxIFxExplicitEnvr.h"
#include "Interfaces/KVxIFxFeatureUtils.h"
#include "Interfaces/KVxIFxMassProp.h"
#include "Interfaces/KVxIFxMigrationImplementor.h"
#include "Interfaces/KVxIFxObjectNameKey.h"
#include "Interfaces/KVxIFxSketch.h"
#include "Interfaces/KVxIFxSurfaceRepairEnvr.h"
#include "Interfaces/KVxIFxUpdate.h"
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxPartDocEx.h"
#include "Main/Segments/KVxSegmentTypes.h"
#include "afx/IUnknown.h"
#include "gz/GZxIFxDocument.h"
#include "gz/OWxStylesManager.h"
#include "others/dy/DYxIFxFlatPattern.h"
#include "others/ow/OWxIFxAttribHost.h"
#include "qn/part/QNxIFxDesel.h"
#include "qn/part/QNxIFxObjects.h"
#include "qn/part/QNxIFxPart.h"
#include "yl/YLxInterfaces.h"

namespace {

// Makes an interface object in the segment of a document's database, where it registers itself.
struct Creation {
  const char* name;
  void (*make)(KVxPartDoc* document, UloSegment* segment);  // null as long as there is no such class
};

// For constructors that take the segment alone. The unused document parameter is there so that the
// function fits the pointer in Creation.
template <class Object>
void Plain(KVxPartDoc*, UloSegment* segment) {
  Ulo::New<Object>(segment);
}
template <class Object>
void OfDocument(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<Object>(segment, document);
}

// The getter is a template argument, so each instance remains a plain function that fits the
// pointer in Creation. It is called while the table is walked, and the object gets whatever the
// document returns at that moment: GetPart for QNxIFxPart, GetBodyContainer for KVxIFxBody.
template <class Object, auto(KVxPartDoc::*argument)()>
void OfItsObject(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<Object>(segment, (document->*argument)());
}

// Only a document of an earlier version has the interface of its migration.
void MigrationImplementor(KVxPartDoc* document, UloSegment*) {
  // This entry makes nothing in the segment. It adds a shared implementor to an interface that the
  // document already has, and does nothing when there is none.
  auto* migration = FindInterface<IFxMigration>(GZx::InterfaceSet(document), HWxGuidForIFxMigration());
  if (migration) migration->AddImplementor(KVxIFxMigrationImplementor::Instance());
}
void SimpleSegments(KVxPartDoc*, UloSegment* segment) {
  Ulo::New<GZxIFxSimpleSegments>(segment, KVx::DocumentStates());
}
// Has its own function because the constructor also wants the document type, which the templates
// do not pass.
void Document(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<GZxIFxDocument>(segment, document, document->GetDocumentType());
}
void Styles(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<GZxIFxStyles>(segment, document, document->GetLocalStylesManager());
}
void AttributeHosts(KVxPartDoc* document, UloSegment* segment) {
  // Without a factory no hosts are made, and the walk through the table goes on.
  if (OWxAttribHostFactory* factory = OWxIFxAttribHost::CreateAttribHostFactory()) {
    factory->Create(segment, document->GetUloDb(), document->GetInterface(IID_IUnknown));
  }
}

// In the order in which they are made. Other modules look them up by their GUIDs.
#define PLAIN(Class) Creation(#Class, Plain<Class>)
// The # operator makes the name from the class itself, so the two cannot drift apart:
// OF_DOCUMENT(KVxIFxSketch) yields "KVxIFxSketch" and OfDocument<KVxIFxSketch>. Parentheses on an
// aggregate such as Creation need C++20.
#define OF_DOCUMENT(Class) Creation(#Class, OfDocument<Class>)
// Keeps the name and the place of an interface that has no class; AddInterfaces skips its null
// function.
#define MISSING(Class) Creation(#Class, nullptr)
// The position of an entry decides when its object is made. KVxIFxUpdate may count on QNxIFxPart
// being there, but QNxIFxPart may not count on KVxIFxUpdate.
constexpr Creation creations[] = {
    {"KVxIFxMigrationImplementor", &MigrationImplementor},
    {"GZxIFxSimpleSegments", &SimpleSegments},
    OF_DOCUMENT(KVxIFxLevelsOfDetail),
    {"GZxIFxDocument", &Document},
    OF_DOCUMENT(GZxIFxHospital),
    {"QNxIFxPart", &OfItsObject<QNxIFxPart, &KVxPartDoc::GetPart>},
    OF_DOCUMENT(KVxIFxUpdate),
    {"KVxIFxBody", &OfItsObject<KVxIFxBody, &KVxPartDoc::GetBodyContainer>},
    PLAIN(KVxIFxMassProp),
    OF_DOCUMENT(KVxIFxProxyDocument),
    OF_DOCUMENT(KVxIFxSketch),
    PLAIN(QNxIFxDesel),
    PLAIN(QNxIFxDeleteUtil),
    PLAIN(QNxIFxQueryCompInterface),
    PLAIN(QNxIFxManageCompInterface),
    {"GZxIFxStyles", &Styles},
    OF_DOCUMENT(KVxIFxExplicitEnvr),
    PLAIN(YLxIFxUVaryUtil),
    PLAIN(DYxIFxFlatPattern),
    OF_DOCUMENT(KVxIFxSelectionRoot),
    OF_DOCUMENT(KVxIFxDocSegment),
    PLAIN(YLxIFxStandardUtil),
    PLAIN(QNxIFxAnalysisUtil),
    PLAIN(KVxIFxAnalysis),
    PLAIN(YLxIFxSceneAccessUtil),
    MISSING(KVxIFxClientFeature),
    OF_DOCUMENT(KVxIFxSurfaceRepairEnvr),
    PLAIN(KVxIFxDirectFeature),
    PLAIN(KVxIFxPartitionFeature),
    {"attribute hosts", &AttributeHosts},
    PLAIN(YLxIFxDimensionUtil),
    MISSING(KVxIFxFeatureType),
    MISSING(KVxIFxPatternBrepCacheFactory),
    MISSING(KVxIFxRectPatternBrepCacheFactory),
    MISSING(KVxIFxPolarPatternBrepCacheFactory),
    MISSING(KVxIFxMirrorPatternBrepCacheFactory),
    MISSING(KVxIFxDerivedComponentBrepCacheFactory),
    OF_DOCUMENT(KVxIFxFeatureUtils),
    OF_DOCUMENT(KVxIFxObjectNameKey),
    PLAIN(YLxIFxDocumentData),
    OF_DOCUMENT(KVxIFxBrowserUtil),
    MISSING(KVxIFxObjectStyleSupport),
    MISSING(KVxIFxStylesDocSupport),
    OF_DOCUMENT(KVxIFxBOM),
    OF_DOCUMENT(KVxIFxUFRxRoots),
    PLAIN(KVxIFx3daUtils),
    MISSING(KVxIFxPartExtrudeCmd),
    MISSING(KVxIFxPartChamferCmd),
    MISSING(KVxIFxPartHoleCmd),
    MISSING(KVxIFxPartRevolveCmd),
    MISSING(KVxIFxPartFilletCmd),
    MISSING(KVxIFxPartSweepCmd),
    MISSING(KVxIFxPartPushFaceCmd),
    MISSING(KVxIFxPartFeature),
    MISSING(KVxIFxPartPatternCmd),
    MISSING(KVxIFxPartBendCmd),
    PLAIN(QNxIFxBrowserCache),
    PLAIN(YLxIFxClientGraphics),
    PLAIN(QNxIFxMeshContext),
};
#undef PLAIN
#undef OF_DOCUMENT
#undef MISSING

}  // namespace

// Makes its objects without looking for existing ones, so it is meant to run once for a document.
void KVxPartDoc::AddInterfaces() {
  UloSegment* segment = Ulo::SegmentOf(GetUloDb());
  for (const Creation& creation : creations) {
    if (creation.make) creation.make(this, segment);
  }
  // Comes last, so that the objects from the table exist when the extra part adds its own.
  PartDocExtra()->AddInterfaces(this);
}
