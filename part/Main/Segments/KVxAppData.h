#pragma once

#include "gz/OWxStyleRef.h"
#include "ulo/UloIDed.h"
#include "ulo/UloMigrationPacket.h"
#include "ulo/UloStream.h"

class GZxMaterialStyle;
class GZxRenderingStyle;
class JUx3DPrintMgr;
class KVxPartDoc;
class KVxTextStyleManager;
class QNxDocDisplaySettings;
class QNxDocumentSettings;
class QNxModelingSettings;
class QNxSTLMeshSettings;
class QNxSketch3dSettings;
class QNxSketchGridSettings;
class YRxLineStyleManager;
class YRxStandardManager;

// The settings and styles that hold for a whole part document.
class KVxAppData : public UloIDed {
  ULO_PERSISTENT(KVxAppData, UloIDed, 9, L"{11FBECCD-256B-11D1-BBEB-080009DCED21}")

 public:
  UloField<UloRef<GZxMaterialStyle>> materialStyle;
  OWxStyleRef<GZxRenderingStyle> renderingStyle;
  UloField<UloRef<QNxSketchGridSettings>> sketchGridSettings;
  UloField<UloRef<QNxSketch3dSettings>> sketch3dSettings;
  UloField<UloRef<QNxModelingSettings>> modelingSettings;
  UloField<UloRef<QNxDocumentSettings>> documentSettings;
  UloField<UloRef<QNxSTLMeshSettings>> stlMeshSettings;
  UloField<UloRef<YRxStandardManager>> standardManager;
  UloField<UloRef<YRxLineStyleManager>> lineStyleManager;
  UloField<UloRef<KVxTextStyleManager>> textStyleManager;
  UloField<bool> renderAsMaterial;
  UloField<UloRef<QNxDocDisplaySettings>> displaySettings;
  UloField<UloRef<JUx3DPrintMgr>> print3dManager;

  KVxAppData() = default;

  // Makes the settings that are missing, with the defaults in the document's length unit.
  void CreateSettings(KVxPartDoc* document);

  template <class Archive>
  void Fields(Archive& a) {
    if (Archive::kLoading && a.Revision() == 0) Refuse();
    a.template Base<UloIDed>(this);
    a(materialStyle);
    a(renderingStyle);
    a(sketchGridSettings);
    a.Since(2, sketch3dSettings, nullptr);
    a.Since(2, modelingSettings, nullptr);
    a.Since(3, standardManager, nullptr);
    a.Since(3, lineStyleManager, nullptr);
    a.Since(3, textStyleManager, nullptr);
    a.Since(4, documentSettings, nullptr);
    a.Since(5, renderAsMaterial, false);
    if (KeepsBomSettings(a.Revision())) BomSettings(a);
    a.Since(7, displaySettings, nullptr);
    a.Since(9, stlMeshSettings, nullptr);
    a.Since(9, print3dManager, nullptr);
  }

 protected:
  void OnDelete() override;
  HWxResult PostClone(const UloIDed& source, UloCloneCommander& commander) override;
  HWxResult PostRestore(uint16_t stored) override;

 private:
  [[noreturn]] static void Refuse();

  // Two revisions kept the settings of the bill of materials, which has them itself now.
  static bool KeepsBomSettings(uint16_t revision) { return revision == 6 || revision == 7; }
  void BomSettings(UloStream& stream);
  void BomSettings(UloBaseStream& stream);
};

// Brings the settings of the bill of materials from an older document to the library that has them now.
class XJxBOMSettingsMigrationPacket final : public UloMigrationPacket {
 public:
  XJxBOMSettingsMigrationPacket(const UloRefBase& owner, const UloRef<UloIDed>& settings)
      : UloMigrationPacket(owner), settings(settings) {}

  UloRef<UloIDed> settings;
  std::wstring name;
};
