#pragma once

#include <string>
#include <vector>

#include "hwx/HWxGUID.h"
#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxRenderingStyle;
class GZxSceneDoc;
class KVxEntryBase;
class KVxPartNode;
class LHxEntry;
class QNxPart;
class UloDatabase;
class WrgPoint3d;
class ZOxBODY;
class ZOxENTITY;

// Answers about part documents. Any other document, or null, has nothing of what is asked for.
class IFxPartDocUtil : public IFxStaticInterface {
 public:
  // Shows another form of a part document: that of the part, or one by its GUID. True when the document was told to
  // switch, whatever comes of it.
  virtual bool SwitchActiveRepresentationToPart(GZxSceneDoc* document, const UloRef<QNxPart>& part) = 0;
  virtual bool SwitchActiveRepresentation(GZxSceneDoc* document, const HWxGUID& representation) = 0;
  virtual bool GetNonActiveRepGUID(GZxSceneDoc* document, HWxGUID& representation) = 0;
  virtual uint32_t GetRepresentationCount(GZxSceneDoc* document) = 0;
  virtual void GetRepresentationParts(GZxSceneDoc* document, std::vector<UloRef<QNxPart>>& parts) = 0;  // appends

  virtual bool IsPartEntry(const KVxEntryBase* entry) = 0;
  virtual bool IsDeselTableEntry(const KVxEntryBase* entry) = 0;
  virtual UloRef<LHxEntry> GetPrimaryPartEntry(GZxSceneDoc* document) = 0;

  virtual double GetMaterialDensity(UloDatabase* database) = 0;  // 1 without a material
  virtual UloRef<QNxPart> GetPrimaryPart(GZxSceneDoc* document) = 0;
  virtual UloRef<QNxPart> GetPart(GZxSceneDoc* document) = 0;
  // The index of its representation names a part in object name keys.
  virtual uint32_t GetPartIndexForObjectNameKey(UloDatabase* database, const UloRef<QNxPart>& part) = 0;
  virtual UloRef<QNxPart> GetPartFromObjectNameKeyIndex(UloDatabase* database, uint32_t index) = 0;

  virtual bool IsFlatPatternObject(const UloIDed* object) = 0;
  virtual bool IsFlatPatternDocument(GZxSceneDoc* document) = 0;
  // The id of the node that shows the entity's body below the node of the component; 0 when there is none.
  virtual uint32_t GetBodyNodeId(const UloRef<UloIDed>& component, const ZOxENTITY& entity) = 0;
  virtual UloRef<GZxRenderingStyle> GetRenderingStyle(GZxSceneDoc* document) = 0;
  virtual bool IsPartDocSubType(UloDatabase* database) = 0;  // of no special kind
  virtual UloRef<KVxPartNode> GetRootPartNode(GZxSceneDoc* document) = 0;
};

class IFxPartCreateUtil : public IFxStaticInterface {
 public:
  // A new document round a copy of the body, scaled about a point; null when it can't be made. Without a path it comes
  // from the usual template.
  virtual GZxSceneDoc* CreatePartDocument(const ZOxBODY& body, bool openFrame, double scale,
                                          const WrgPoint3d& scaleOrigin, const HWxGUID& templateId,
                                          const std::wstring& templatePath) = 0;
};
