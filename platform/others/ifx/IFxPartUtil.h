#pragma once

#include <vector>

#include "afx/SmartPtr.h"
#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxCompositChangeRequest;
class GZxSceneDoc;
class GZxSelection;
class HWxGUID;
class LHxEntry;
class QNxFeature;
class QNxNode;
class QNxPart;
class QNxTranslatorCreateIFOHelper;
class ZOxBODY;

// Leads other libraries into part documents. Any other document has nothing of what is asked for.
class IFxPartUtil : public IFxStaticInterface {
 public:
  using Entries = std::vector<UloRef<LHxEntry>>;

  // The browser entries of features, and their features; false for a document that is no part. They come as often as
  // the browser shows them: in the part, and below the bodies that they change. Those below another feature are left
  // out.
  virtual bool GetFeatureEntries(GZxSceneDoc* document, Entries& entries, UloRefVect& features) = 0;
  virtual void GetBodyEntries(GZxSceneDoc* document, Entries& entries) = 0;  // appends

  virtual UloRef<QNxFeature> GetFeatureFromSelection(const GZxSelection* selection) = 0;
  virtual UloRef<QNxPart> GetPart(GZxSceneDoc* document) = 0;
  // Empty, for changes of the properties of features that are undone as one.
  virtual SmartPtr<GZxCompositChangeRequest> CreateFeatPropCompositeRequest() = 0;

  // The entries below that of a feature that stand for what it refers to. False when the feature has no entry.
  virtual bool RemoveReferenceFeatureChildren(const UloRef<QNxNode>& feature) = 0;
  virtual bool RefreshReferenceFeatureChildren(const UloRef<QNxNode>& feature) = 0;

  // A base feature from a body; the caller updates the part.
  virtual UloRef<QNxFeature> InitializeBaseBody(GZxSceneDoc* document, const ZOxBODY& body, const HWxGUID& templateId,
                                                bool newResultBody, QNxTranslatorCreateIFOHelper* importHelper,
                                                bool tSpline, bool markAsRMM) = 0;
};
