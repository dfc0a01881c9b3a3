/*
 * Finds, sets, copies and clears the colours of faces, which come from three sources: attributes
 * kept by a host, the feature that made the face, and colour marks on the modeler's topology.
 * FindOwnColor asks the first two before the marks, and GetFFColorData goes on to the faces that a
 * face repeats. SetFaceColor and ClearFaceColor work on the attributes, the attach and detach
 * methods on the marks. CopyColors turns what shows into marks on a copy, and CopyStyles reads
 * style names from such marks, so it comes second.
 */
#include "others/xt/XTxFFColorUtil.h"

#include <set>

#include "gz/GZxRenderingStyle.h"
#include "gz/GZxSceneDoc.h"
#include "gz/OWxStylesManager.h"
#include "gz/SVxDocUtil.h"
#include "hwx/HWxGuidForIFx.h"
#include "others/ow/OWxIFxAttribHost.h"
#include "qn/body/QNxBody.h"
#include "qn/feature/QNxFFColor.h"
#include "qn/feature/QNxFaceOrigin.h"
#include "qn/feature/QNxFeature.h"
#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/units/QNxValueState.h"
#include "ulo/IFxInterfaceSet.h"
#include "yl/YLxVelmorUtil.h"
#include "yl/browser/YLxDesignViewUtil.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/handles/BodyRecord.h"
#include "zo/stored/Fingerprint.h"

namespace {
constexpr HWxSource Fail{"xt\\XTxFFColorUtil"};
constexpr std::uint32_t kNoHost = 0xE04BF230;
// The order decides for type 0: the colour given to a face wins over that of its feature.
constexpr std::uint16_t kTypes[] = {E_FaceColor, E_FeatureColor};
const wchar_t* const kSet = QNxFFColor::GetFaceColorAttributeSetName();
const wchar_t* const kColor = QNxFFColor::GetFaceColorAttributeName();
const wchar_t* const kFeature = QNxFFColor::GetFeatureKeyAttributeName();

// The type as text is the key of a mark, "2" for E_FaceColor, so a face can carry one mark of each
// type side by side.
std::wstring KeyOf(std::uint16_t type) { return std::to_wstring(type); }

IFxAttribHost* HostOf(const ZOxENTITY& entity) {
  // An entity without a record has no host, so it can show only marks or the colour of its
  // feature.
  const auto* record = entity.Record().get();
  return record ? FindInterface<IFxAttribHost>(Ulo::InterfaceSet(record->Wrapper()), HWxGuidForIFxAttribHost())
                : nullptr;
}

std::wstring GivenColor(const ZOxENTITY& face) {
  IFxAttribHost* host = HostOf(face);
  OWxAttribHolder* holder = nullptr;
  if (!host || !host->FindHolder(face, holder).IsOk() || !holder) return {};
  const OWxAttribSet* set = holder->FindSet(kSet);
  const auto color = set ? set->GetAttributes().find(kColor) : std::map<std::wstring, PROPVARIANT>::const_iterator();
  // The test of set has to come first: without a set, color is a default iterator, which must not
  // be compared with end().
  const auto* name =
      set && color != set->GetAttributes().end() ? std::get_if<std::wstring>(&color->second.value) : nullptr;
  // Empty stands for no host, no holder and no colour, but also for a colour that was stored with
  // an empty name.
  return name ? *name : std::wstring();
}

// Drops the colour of a face; what else is noted of it stays. False when it has none.
bool Drop(IFxAttribHost& host, OWxAttribHolder* holder) {
  OWxAttribSet* set = holder ? holder->FindSet(kSet) : nullptr;
  if (!set) return false;
  // SetFaceColor() writes these two together, so they go together.
  set->Remove(kColor);
  set->Remove(kFeature);
  // Clears up from the inside out: the set goes when it holds nothing more, then the holder when
  // it has no set left. Neither pointer may be used after its removal.
  if (set->GetAttributes().empty()) holder->RemoveSet(set);
  if (holder->GetSets().empty()) host.RemoveHolder(holder);
  return true;
}

std::wstring FeatureColor(const UloRef<QNxFeature>& feature) {
  if (!feature) return {};
  for (const UloRef<QNxNode>& user : feature->Users()) {
    const UloRef<QNxFFColor> color(user);
    // The first such user decides, even with an empty name; the state of an emboss is asked only
    // when there is none.
    if (color && color->GetFFColorType() & QNxFFColor::kFeature) return color->GetColorName();
  }
  if (feature->GetTemplateGUID() != QNxEmboss::g_guid) return {};
  const auto isDefault = feature->State<QNxBool>(QNxEmbossState::kDefaultColor);
  const auto own = feature->State<QNxString>(QNxEmbossState::kColor);
  // The emboss has a colour of its own only if both states exist and the default is switched off.
  return own && isDefault && !isDefault->GetValue() ? own->GetOriginalValue() : std::wstring();
}

// Finds the colour of the face itself, not that of the face which it repeats
bool FindOwnColor(std::uint16_t type, const ZOxENTITY& entity, XTxFFColorData& data) {
  for (std::uint16_t candidate : kTypes) {
    if (type != 0 && type != candidate) continue;
    std::wstring name;
    // Entities of other kinds, such as a whole body, can only have marks.
    if (entity.Kind() == zox::EntityKind::Face) {
      name = candidate == E_FaceColor ? GivenColor(entity) : FeatureColor(QNxFaceOrigin::Of(entity).feature);
    }
    const zox::MarkValue* mark = zox::get_mark(entity, zox::Mark::Colour, KeyOf(candidate));
    // The mark is a fallback. A face given "Red" that still carries a mark "Blue" of the same type
    // gives "Red".
    if (name.empty() && mark) name = mark->text;
    // A mark counts even when its text is empty, so a find can return true with an empty name.
    if (name.empty() && !mark) continue;
    data = {candidate, std::move(name)};
    return true;
  }
  return false;
}
}  // namespace

void XTxFFColorUtil::AttachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info, const XTxFeatureIdentifier&,
                                         bool) {
  if (info) zox::set_mark(face, zox::Mark::Colour, {info->GetColorName(), {}}, KeyOf(info->GetType()));
}

void XTxFFColorUtil::DetachFFColorAttrib(const ZOxENTITY& face, const FFColorInfo* info) {
  if (info) zox::remove_mark(face, zox::Mark::Colour, KeyOf(info->GetType()));
}

void XTxFFColorUtil::DetachFFColorAttribs(const UloRef<QNxBody>& body, std::uint16_t type) {
  body->ChangeMarks([type](zox::Marks& marks) { return marks.RemoveAll(zox::Mark::Colour, KeyOf(type)); });
}

bool XTxFFColorUtil::GetFFColorData(std::uint16_t type, const ZOxENTITY& entity, XTxFFColorData& data) {
  if (FindOwnColor(type, entity, data)) return true;
  // Goes back from one repeated face to the next until an origin has no body. Nearer faces come
  // first, so a copy of a copy takes the colour of the one it was made from before that of the
  // first.
  for (QNxFaceOrigin one = QNxFaceOrigin::Of(entity).Repeated(); one.body; one = one.Repeated()) {
    if (const ZOxFACE present = one.Present(); present) {
      if (FindOwnColor(type, present, data)) return true;
    } else if (std::wstring name = FeatureColor(one.feature); type != E_FaceColor && !name.empty()) {
      data = {E_FeatureColor, std::move(name)};
      return true;
    }
  }
  return false;
}

void XTxFFColorUtil::StripFFColorAttrib(const ZOxENTITY& body) {
  // Without a key, the marks of both types go.
  zox::change_marks(body, [](zox::Marks& marks) { return marks.RemoveAll(zox::Mark::Colour); });
}

std::uint64_t XTxFFColorUtil::LookOf(const UloRef<QNxBody>& body) {
  const ZOxBODY shape = body->GetModelerBody();
  // Shape first, then the colour of the body, then the coloured faces in turn. Faces without a
  // colour add nothing.
  std::uint64_t look = zox::Fingerprint(*shape.Topology());
  const auto add = [&](const std::wstring& color) {
    for (const wchar_t letter : color) look = zox::Mix(look, static_cast<std::uint64_t>(letter));
  };
  if (const auto ofBody = YLxDesignViewUtil::GetShownColor(body)) add(ofBody->GetStyleName());
  for (const ZOxFACE& face : zox::get_all_faces(shape)) {
    XTxFFColorData color;
    if (!GetFFColorData(0, face, color)) continue;
    // The index goes in with the name, so that one colour moved from face 2 to face 5 changes what
    // is mixed.
    look = zox::Mix(look, face.Index());
    add(color.name);
  }
  return look;
}

void XTxFFColorUtil::CopyColors(const ZOxENTITY& body, const ZOxENTITY& copy) {
  std::vector<zox::MarkRecord> colors;
  for (const ZOxFACE& face : zox::get_all_faces(body)) {
    // Takes the colour that shows, from whichever source, so that the copy needs neither host nor
    // features to show it.
    XTxFFColorData color;
    if (!GetFFColorData(0, face, color)) continue;
    // The face is looked up in the copy by name and index; one that is not found there is passed
    // over.
    const std::uint32_t same = copy.Topology()->Find(zox::EntityKind::Face, face.Name(), face.Index());
    if (same == zox::kNoIndex) continue;
    colors.push_back({zox::EntityKind::Face, same, zox::Mark::Colour, KeyOf(color.type), {color.name, {}}});
  }
  if (colors.empty()) return;
  zox::change_marks(copy, [&](zox::Marks& marks) {
    colors.insert(colors.end(), marks.Records().begin(), marks.Records().end());  // those before them hold
    marks = zox::Marks(std::move(colors));
    return true;
  });
}

void XTxFFColorUtil::CopyStyles(const zox::Topology& copy, const UloRefBase& from, const UloRefBase& to) {
  GZxSceneDoc *source = SVxDocUtil::DocumentOf(from), *target = SVxDocUtil::DocumentOf(to);
  // Within one document the styles are already at hand.
  if (!source || !target || source == target) return;
  std::set<std::wstring> names;
  for (const zox::MarkRecord& mark : copy.GetMarks().Records()) {
    // Many faces can share a colour; insert() fails for a name seen before, so each style is taken
    // over once.
    if (mark.mark != zox::Mark::Colour || !names.insert(mark.value.text).second) continue;
    target->GetLocalStylesManager()->CopyStyle(
        YLxVelmorUtil::GetStyleByAnyName(source, OWxStylesManager::c_RenderingCollection, mark.value.text));
  }
}

HWxResult XTxFFColorUtil::SetFaceColor(const ZOxENTITY& face, const std::wstring& name, std::uint32_t feature) {
  IFxAttribHost* host = HostOf(face);
  if (!host) return Fail(kNoHost, 101);
  OWxAttribHolder* holder = nullptr;
  HWX_TRY(host->CreateHolder(face, holder));
  OWxAttribSet* set = holder->CreateSet(kSet);
  // An empty name is stored like any other. GivenColor() then reads as if none were given, and the
  // search moves on to the mark and the feature.
  set->Set(kColor, {name});
  set->Set(kFeature, {static_cast<std::int32_t>(feature)});
  return {};
}

HWxResult XTxFFColorUtil::ClearFaceColor(const ZOxENTITY& face) {
  IFxAttribHost* host = HostOf(face);
  if (!host) return Fail(kNoHost, 111);
  OWxAttribHolder* holder = nullptr;
  HWX_TRY(host->FindHolder(face, holder));
  // The holder found can be that of the face from which this one was split, and dropping it would
  // take the colour from the neighbours as well. An empty colour on this face alone hides it
  // instead.
  if (holder && holder->GetOwner().second.name != face.Name()) return SetFaceColor(face, {}, 0);
  Drop(*host, holder);
  return {};
}

void XTxFFColorUtil::ClearFaceColors(const UloRef<QNxBody>& body) {
  for (const ZOxBODY& shape : body->GetModelerBodies()) {
    for (const ZOxFACE& face : zox::get_all_faces(shape)) {
      // Faces with no feature behind them are passed over here; their marks still go below.
      if (!QNxFeatureFaces::GetLatestFeatureFromFace(face)) continue;
      IFxAttribHost* host = HostOf(face);
      OWxAttribHolder* holder = nullptr;
      while (host && host->FindHolder(face, holder).IsOk() && Drop(*host, holder)) continue;
    }
    // Only marks with the key of E_FaceColor go, so those for feature colours stay.
    zox::change_marks(shape, [](zox::Marks& marks) { return marks.RemoveAll(zox::Mark::Colour, KeyOf(E_FaceColor)); });
  }
  DetachFFColorAttribs(body, E_FaceColor);
}
