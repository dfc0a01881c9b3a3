#include "qn/feature/QNxTemplate.h"

#include "qn/body/QNxMultiBody.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/UloTemplateMgr.h"
#include "qn/node/QNxAttributes.h"
#include "qn/node/QNxFragment.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxTemplate)
ULO_REGISTER(QNxComplexTemplate)

QNxTemplate::QNxTemplate(const QNxFeatureKind& kind) : QNxNode(nullptr), guid_(kind.guid), kind_(kind.guid) {
  const std::string_view name = kind.name;
  SetName({name.begin(), name.end()});
}

QNxTemplate::QNxTemplate(const HWxGUID& guid, std::wstring name, const UloRef<QNxTemplate>& like)
    : QNxNode(nullptr), guid_(guid), kind_(like ? like->kind_.Get() : HWxGUID()) {
  SetName(std::move(name));
  if (like) templateFlags_ = like->templateFlags_;
}

uint32_t QNxTemplate::GetObjectType() const { return GetKind() ? GetKind()->objectType : 0; }

QNxBrowserRep QNxTemplate::GetBrowserRep(const UloRef<QNxFeature>& feature) const {
  QNxBrowserRep rep{guid_, GetName()};
  const QNxFeatureKind* kind = GetKind();
  if (!feature || !kind || kind->surfaceKey.IsNull()) return rep;
  if (feature->FindAttribute<QNxMetaSurfaceAttr>()) {
    rep.guid = QNxBase::g_guidMetaSrf;
  } else if (kind_ == QNxBase::g_guid && feature->IsSurfaceFeature() && feature->State<QNxMultiBody>(QNxBase::kInput)) {
    rep.guid = QNxBase::g_guidComposite;
  } else if (feature->IsSurfaceFeature()) {
    rep.guid = kind->surfaceKey;
  }
  return rep;
}

// Templates of components have no GUID: nobody looks for them.
void QNxTemplate::Appeared() {
  if (!guid_->IsNull()) UloTemplateMgr::Known().Add(guid_, this);
}

void QNxTemplate::Vanished() {
  if (!guid_->IsNull()) UloTemplateMgr::Known().Remove(guid_, this);
}

QNxComplexTemplate::QNxComplexTemplate(const HWxGUID& guid, std::wstring name)
    : QNxTemplate(guid, std::move(name), {}) {
  ownFragment_ = UloRef<QNxFragment>(Ulo::New<QNxFragment>(Ulo::SegmentOf(this), UloRef<QNxComplexTemplate>(this)));
}

void QNxComplexTemplate::OnDelete() {
  Ulo::Delete(ownFragment_.Get());
  QNxTemplate::OnDelete();
}
