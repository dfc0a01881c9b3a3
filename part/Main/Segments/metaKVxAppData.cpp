/*
 * Keeps a document's settings complete when it is restored, copied or deleted. PostRestore brings
 * in what older stored versions lack: CreateSettings fills the empty fields with defaults, with
 * lengths as text in the document's own units. Restore, clone and deletion also share the use
 * count of the rendering style, which has to stay in balance. Of the two BomSettings overloads,
 * one takes a reference from the stream and the other puts one there.
 */
#include "Main/Document/KVxPartDoc.h"
#include "Main/Document/KVxTextStyleManager.h"
#include "Main/Segments/KVxAppData.h"
#include "gz/GZxMaterialStyle.h"
#include "others/xj/XJxBOM.h"
#include "others/yr/YRxStandards.h"
#include "qn/part/QNxSettings.h"
#include "qn/units/QNxUnitUtil.h"
#include "ulo/UloException.h"
#include "yl/YLxDefaults.h"

ULO_REGISTER(KVxAppData)

void KVxAppData::Refuse() { throw UloException(0xE00203ED, "Main\\metaKVxAppData", 106); }

void KVxAppData::BomSettings(UloStream& stream) {
  Ulo::New<XJxBOMSettingsMigrationPacket>(Ulo::TransientSegment(), UloRefBase(this), stream.Get<UloRef<UloIDed>>());
}

void KVxAppData::BomSettings(UloBaseStream& stream) {
  stream.PutRef(Segment()->GetRoot(Segment()->RootIndex(KVxPartDoc::GetGlobalBOMGuid(), false)));
}

void KVxAppData::CreateSettings(KVxPartDoc* document) {
  const UloRef<QNxUnitManager> units = document->GetUnitMgr();
  // Without a unit manager nothing is made, not even the settings that need no units.
  if (!units) return;
  const QNxUnitContext context(units);
  const QNxUnitComplex length = units->CurrentSystem()->InstanceLength();
  auto text = [&](double value) {
    std::wstring shown;
    QNxUnitUtil::ConvertAndDisplayDouble(context, {}, length, value, shown);
    return shown;
  };
  auto make = [&]<class T, class... Args>(UloField<UloRef<T>>& field, Args&&... args) {
    // A field that already holds an object is left alone, so a second call replaces nothing.
    if (!field.Get()) field = UloRef<T>(Ulo::New<T>(Segment(), std::forward<Args>(args)...));
  };
  make(sketchGridSettings, YLxDefaults::GetDefaultMinorMultiples(), YLxDefaults::GetDefaultMajorMultiples(),
       text(YLxDefaults::GetDefaultXSnapDist(document)), text(YLxDefaults::GetDefaultYSnapDist(document)), units);
  make(sketch3dSettings, text(YLxDefaults::GetDefaultBendRadius(document)), units);
  make(standardManager);
  make(lineStyleManager);
  make(textStyleManager);
  make(modelingSettings, text(YLxDefaults::GetDefault3DSnapDist(document)), L"5 deg", units, 4);
  make(documentSettings);
  make(displaySettings, YLxDefaults::GetDefaultLineWeights(document), true, false);
}

HWxResult KVxAppData::PostRestore(uint16_t stored) {
  if (renderingStyle.Get().IsLoaded()) renderingStyle->IncrementUseCountAfterReset(&renderingStyle);
  KVxPartDoc* document = KVxPartDoc::Of(this);
  if (stored < 7 && document) CreateSettings(document);
  if (stored < 5) {
    // True where the material has the very style that is in use; false without a material.
    renderAsMaterial = materialStyle.Get() && materialStyle->GetRenderingStyle() == renderingStyle.Get();
  }
  if (KeepsBomSettings(stored)) XJxCompSettings::MigrateSettings(UloRef<UloIDed>(this));
  return {};
}

HWxResult KVxAppData::PostClone(const UloIDed& source, UloCloneCommander& commander) {
  print3dManager = nullptr;  // it belongs to the file
  // The copy is one more user of the style, so the count goes from none to it. OnDelete passes the
  // two the other way round.
  OWxStyleUtil::ReferenceCount(&renderingStyle, {}, renderingStyle.Get());
  return UloIDed::PostClone(source, commander);
}

void KVxAppData::OnDelete() {
  OWxStyleUtil::ReferenceCount(&renderingStyle, renderingStyle.Get(), {});
  UloIDed::OnDelete();
}
