/*
 * Declares two adapters without state that let other modules query part documents and create them
 * through the IFxPartDocUtil and IFxPartCreateUtil interfaces. Neither class keeps a document: the
 * arguments of a query say which document, database, entry or object it concerns, and a newly
 * created document comes back as the return value. The constructors hand the GUID of their
 * interface to the base class, so the interface is tied to its identifier at that one place.
 */
#pragma once

#include "hwx/HWxGuidForIFx.h"
#include "others/ifx/IFxPartDocUtil.h"
#include "ulo/UloInterfaceOf.h"

class KVxIFxPartDocUtil final : public UloStaticInterfaceOf<IFxPartDocUtil> {
 public:
  KVxIFxPartDocUtil() : UloStaticInterfaceOf(HWxGuidForIFxPartDocUtil()) {}

  bool SwitchActiveRepresentationToPart(GZxSceneDoc* document, const UloRef<QNxPart>& part) override;
  bool SwitchActiveRepresentation(GZxSceneDoc* document, const HWxGUID& representation) override;
  bool GetNonActiveRepGUID(GZxSceneDoc* document, HWxGUID& representation) override;
  uint32_t GetRepresentationCount(GZxSceneDoc* document) override;
  void GetRepresentationParts(GZxSceneDoc* document, std::vector<UloRef<QNxPart>>& parts) override;
  bool IsPartEntry(const KVxEntryBase* entry) override;
  bool IsDeselTableEntry(const KVxEntryBase* entry) override;
  UloRef<LHxEntry> GetPrimaryPartEntry(GZxSceneDoc* document) override;
  double GetMaterialDensity(UloDatabase* database) override;
  UloRef<QNxPart> GetPrimaryPart(GZxSceneDoc* document) override;
  UloRef<QNxPart> GetPart(GZxSceneDoc* document) override;
  /* This method and the next form a pair, from part to index and from index to part, both relative
     to a database. */
  uint32_t GetPartIndexForObjectNameKey(UloDatabase* database, const UloRef<QNxPart>& part) override;
  UloRef<QNxPart> GetPartFromObjectNameKeyIndex(UloDatabase* database, uint32_t index) override;
  bool IsFlatPatternObject(const UloIDed* object) override;
  bool IsFlatPatternDocument(GZxSceneDoc* document) override;
  uint32_t GetBodyNodeId(const UloRef<UloIDed>& component, const ZOxENTITY& entity) override;
  UloRef<GZxRenderingStyle> GetRenderingStyle(GZxSceneDoc* document) override;
  bool IsPartDocSubType(UloDatabase* database) override;
  UloRef<KVxPartNode> GetRootPartNode(GZxSceneDoc* document) override;
};

class KVxIFxPartCreateUtil final : public UloStaticInterfaceOf<IFxPartCreateUtil> {
 public:
  KVxIFxPartCreateUtil() : UloStaticInterfaceOf(HWxGuidForIFxPartCreateUtil()) {}
  /* The result is a bare pointer, so the signature itself hands over no ownership. */
  GZxSceneDoc* CreatePartDocument(const ZOxBODY& body, bool openFrame, double scale, const WrgPoint3d& scaleOrigin,
                                  const HWxGUID& templateId, const std::wstring& templatePath) override;
};
