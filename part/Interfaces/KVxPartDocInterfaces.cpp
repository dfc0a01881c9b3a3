/*
 * Fills the database of a part document with the interface objects by which other modules reach
 * it. A constant table pairs a name with a maker function, and MakeInterfaces() runs through it
 * from top to bottom, handing each maker the document and one common segment. Two templates serve
 * the classes that need nothing or just the document, a third passes an object obtained from the
 * document, and the remaining makers are written out by hand.
 */
#include "Interfaces/KVxPartDocInterfaces.h"

#include "Interfaces/KVxIFx3daUtils.h"
#include "Interfaces/KVxIFxBody.h"
#include "Interfaces/KVxIFxBrepCacheFactories.h"
#include "Interfaces/KVxIFxBrowserUtil.h"
#include "Interfaces/KVxIFxClientFeature.h"
#include "Interfaces/KVxIFxDirectFeature.h"
#include "Interfaces/KVxIFxDocumentQueries.h"
#include "Interfaces/KVxIFxExplicitEnvr.h"
#include "Interfaces/KVxIFxFeatureType.h"
#include "Interfaces/KVxIFxFeatureUtils.h"
#include "Interfaces/KVxIFxMassProp.h"
#include "Interfaces/KVxIFxMigrationImplementor.h"
#include "Interfaces/KVxIFxObjectNameKey.h"
#include "Interfaces/KVxIFxObjectStyleSupport.h"
#include "Interfaces/KVxIFxPartCmds.h"
#include "Interfaces/KVxIFxSketch.h"
#include "Interfaces/KVxIFxStylesDocSupport.h"
#include "Interfaces/KVxIFxSurfaceRepairEnvr.h"
#include "Interfaces/KVxIFxUpdate.h"
#include "Main/Document/KVxPartDoc.h"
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
  // Makers take both arguments even if they use one, so that a plain function pointer fits each
  // row of the table.
  void (*make)(KVxPartDoc* document, UloSegment* segment);
};

// For classes that are constructed without the document. The returned pointer can be dropped
// because the object registers itself in the segment.
template <class Object>
void Plain(KVxPartDoc*, UloSegment* segment) {
  Ulo::New<Object>(segment);
}
template <class Object>
void OfDocument(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<Object>(segment, document);
}

// The getter is a template argument, not a stored value, so the instance is still an ordinary
// function that fits the table. It is called once, when the interface is made: QNxIFxPart receives
// what GetPart() returns at that moment. The part and the body container must therefore be in
// place before MakeInterfaces() runs.
template <class Object, auto(KVxPartDoc::*argument)()>
void OfItsObject(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<Object>(segment, (document->*argument)());
}

// Adds the interface of a migration, which only documents of earlier versions have.
void MigrationImplementor(KVxPartDoc* document, UloSegment*) {
  // This is the first row of the table, so the migration interface cannot come from a row below;
  // it must already be in the document's interface set. Without it nothing is added. The
  // implementor is one shared instance and is not made in the segment.
  auto* migration = FindInterface<IFxMigration>(GZx::InterfaceSet(document), HWxGuidForIFxMigration());
  if (migration) migration->AddImplementor(KVxIFxMigrationImplementor::Instance());
}
void SimpleSegments(KVxPartDoc*, UloSegment* segment) {
  Ulo::New<GZxIFxSimpleSegments>(segment, KVx::DocumentStates());
}
void Document(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<GZxIFxDocument>(segment, document, document->GetDocumentType());
}
void Styles(KVxPartDoc* document, UloSegment* segment) {
  Ulo::New<GZxIFxStyles>(segment, document, document->GetLocalStylesManager());
}
void AttributeHosts(KVxPartDoc* document, UloSegment* segment) {
  // Without a factory the document gets no attribute hosts, and the remaining rows are still made.
  if (OWxAttribHostFactory* factory = OWxIFxAttribHost::CreateAttribHostFactory()) {
    factory->Create(segment, document->GetUloDb(), document->GetInterface(IID_IUnknown));
  }
}

// The interfaces of a part document in the order in which they are made. Other modules look them up by their GUIDs.
#define PLAIN(Class) Creation(#Class, Plain<Class>)
// The class name is turned into the text of the row, so the text and the type cannot drift apart.
// Rows whose maker needs anything else are spelled out in the table.
#define OF_DOCUMENT(Class) Creation(#Class, OfDocument<Class>)
// A maker can find only those objects of this table that stand above it, so keep the order in mind
// when adding or moving a row.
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
    PLAIN(KVxIFxClientFeature),
    OF_DOCUMENT(KVxIFxSurfaceRepairEnvr),
    PLAIN(KVxIFxDirectFeature),
    PLAIN(KVxIFxPartitionFeature),
    {"attribute hosts", &AttributeHosts},
    PLAIN(YLxIFxDimensionUtil),
    OF_DOCUMENT(KVxIFxFeatureType),
    PLAIN(KVxIFxPatternBrepCacheFactory),
    PLAIN(KVxIFxRectPatternBrepCacheFactory),
    PLAIN(KVxIFxPolarPatternBrepCacheFactory),
    PLAIN(KVxIFxMirrorPatternBrepCacheFactory),
    PLAIN(KVxIFxDerivedComponentBrepCacheFactory),
    OF_DOCUMENT(KVxIFxFeatureUtils),
    OF_DOCUMENT(KVxIFxObjectNameKey),
    PLAIN(YLxIFxDocumentData),
    OF_DOCUMENT(KVxIFxBrowserUtil),
    OF_DOCUMENT(KVxIFxObjectStyleSupport),
    OF_DOCUMENT(KVxIFxStylesDocSupport),
    OF_DOCUMENT(KVxIFxBOM),
    OF_DOCUMENT(KVxIFxUFRxRoots),
    PLAIN(KVxIFx3daUtils),
    PLAIN(KVxIFxPartExtrudeCmd),
    OF_DOCUMENT(KVxIFxPartChamferCmd),
    PLAIN(KVxIFxPartHoleCmd),
    PLAIN(KVxIFxPartRevolveCmd),
    OF_DOCUMENT(KVxIFxPartFilletCmd),
    PLAIN(KVxIFxPartSweepCmd),
    PLAIN(KVxIFxPartPushFaceCmd),
    PLAIN(KVxIFxPartFeature),
    PLAIN(KVxIFxPartPatternCmd),
    PLAIN(KVxIFxPartBendCmd),
    PLAIN(QNxIFxBrowserCache),
    PLAIN(YLxIFxClientGraphics),
    PLAIN(QNxIFxMeshContext),
};
#undef PLAIN
#undef OF_DOCUMENT

}  // namespace

// Call it once for a document: nothing here checks whether the objects exist already, and a second
// call would make another set.
void KVx::MakeInterfaces(KVxPartDoc* document) {
  UloSegment* segment = Ulo::SegmentOf(document->GetUloDb());
  for (const Creation& creation : creations) {
    // Makers return nothing. One that finds nothing to do, such as the migration row in a document
    // without that interface, does not stop the loop.
    creation.make(document, segment);
  }
}
