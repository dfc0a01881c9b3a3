/*
 * Creates default styles, copies values between styles, counts their uses and finds them in
 * collections. AddStyle links a style to its collection, and GetStyleReference turns that link
 * into a text which GetStyleByReference of a collection with the same name takes apart again.
 * CopyValues goes up the class chain first, then each level adds its own fields if the source has
 * them. The lookups by name share Find, which returns the first match.
 */
#include "gz/GZxStyle.h"

#include "gz/GZxMaterialStyle.h"
#include "gz/GZxRenderingStyle.h"
#include "gz/GZxStylesCollection.h"
#include "hwx/HWxStringResource.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"

ULO_REGISTER(GZxStyle)
ULO_REGISTER(GZxVelmorStyleBase)
ULO_REGISTER(GZxRenderingStyle)
ULO_REGISTER(GZxMaterialStyle)
ULO_REGISTER(GZxStylesCollection)

namespace {
constexpr wchar_t kReferenceMark = L'/';
const wchar_t* const kDefault = L"Default";
constexpr std::uint32_t kDefaultAppearance = 0x604BA910, kDefaultMaterial = 0x604BA8F7;

// The visible name comes from a message, but the internal name is fixed, so GetStyleByInternalName
// still finds the default after a rename. Null is passed on when no style could be made.
template <class Style>
Style* MakeDefault(UloSegment* segment, std::uint32_t name) {
  Style* style = Style::CreateStyle(segment, HWxUtil::LoadHWxMessage(name));
  if (style) style->SetInternalName(kDefault);
  return style;
}
}  // namespace

std::wstring GZxStyle::GetStyleReference(const UloRef<GZxStyle>& style) {
  if (!style) return {};
  // Style "Steel" in collection "Metals" gives "Metals/Steel"; without a collection it gives
  // "/Steel".
  const std::wstring collection = style->collection_.Get() ? style->collection_->GetName() : std::wstring();
  return collection + kReferenceMark + style->name_.Get();
}

void GZxStyle::IncrementUseCount(const void* user) {
  auto uses = uses_->find(user);
  // The first use by a user starts its entry at 1.
  uses_.Put(user, uses == uses_->end() ? 1 : uses->second + 1);
}

void GZxStyle::DecrementUseCount(const void* user, int count) {
  auto uses = uses_->find(user);
  if (uses == uses_->end()) return;
  // An entry never stays at zero or below through this branch: of 3 uses, taking 2 leaves 1, while
  // taking 3 or 5 drops the user. A user that was never counted is ignored above.
  if (uses->second > count) {
    uses_.Put(user, uses->second - count);
  } else {
    uses_.Drop(user);
  }
}

int GZxStyle::GetUseCount() const {
  int count = 0;
  // Adds up all users: one with 2 uses and one with 1 make 3.
  for (const auto& [user, uses] : uses_) count += uses;
  return count;
}

void GZxStyle::CopyValues(const GZxStyle& source) {
  // Besides the names, the collection link, the cached and edited marks and the use counts stay as
  // they are, since they belong to this style and not to its values.
  category_ = source.category_;
  identifier_ = source.identifier_;
}

void GZxVelmorStyleBase::CopyValues(const GZxStyle& source) {
  GZxStyle::CopyValues(source);
  // A source of another class is no error; only the values common to both are copied then.
  if (const auto* other = dynamic_cast<const GZxVelmorStyleBase*>(&source)) materialId_ = other->materialId_;
}

GZxRenderingStyle* GZxRenderingStyle::CreateDefaultStyle(UloSegment* segment, int) {
  return MakeDefault<GZxRenderingStyle>(segment, kDefaultAppearance);
}

GZxRenderingStyle* GZxRenderingStyle::CreateStyle(UloSegment* segment, const std::wstring& name, int,
                                                  const UloRef<GZxStyle>& source) {
  auto* style = Ulo::New<GZxRenderingStyle>(segment, name);
  // The new style keeps the name it was given, because CopyValues leaves names out.
  if (style && source) style->CopyValues(*source);
  return style;
}

void GZxRenderingStyle::CopyValues(const GZxStyle& source) {
  GZxVelmorStyleBase::CopyValues(source);
  const auto* other = dynamic_cast<const GZxRenderingStyle*>(&source);
  if (!other) return;
  material_ = other->material_;
  scale_ = other->scale_;
  rotation_ = other->rotation_;
  textureRotation_ = other->textureRotation_;
}

GZxMaterialStyle* GZxMaterialStyle::CreateDefaultStyle(UloSegment* segment, int) {
  return MakeDefault<GZxMaterialStyle>(segment, kDefaultMaterial);
}

GZxMaterialStyle* GZxMaterialStyle::CreateStyle(UloSegment* segment, const std::wstring& name, int) {
  return Ulo::New<GZxMaterialStyle>(segment, name);
}

void GZxMaterialStyle::CopyValues(const GZxStyle& source) {
  GZxStyle::CopyValues(source);
  const auto* other = dynamic_cast<const GZxMaterialStyle*>(&source);
  if (!other) return;
  density_ = other->density_;
  renderingStyle_ = other->renderingStyle_;
  assetLibrary_ = other->assetLibrary_;
  assetInstance_ = other->assetInstance_;
}

// Collections

std::vector<std::wstring> GZxStylesCollection::GetStyleNames() const {
  std::vector<std::wstring> names;
  for (const Style& style : styles_) {
    // Empty references are skipped, so there can be fewer names than GetStylesCount says.
    if (style) names.push_back(style->GetStyleName());
  }
  return names;
}

template <class Fits>
GZxStylesCollection::Style GZxStylesCollection::Find(Fits fits) const {
  for (const Style& style : styles_) {
    // List order decides: of two styles with the same name, the one added earlier is found. Names
    // must match exactly, including case.
    if (style && fits(*style)) return style;
  }
  return {};
}

GZxStylesCollection::Style GZxStylesCollection::GetStyleByName(const std::wstring& name, int) const {
  return Find([&name](const GZxStyle& style) { return style.GetStyleName() == name; });
}

GZxStylesCollection::Style GZxStylesCollection::GetStyleByName(const std::wstring& name,
                                                               const std::wstring& internalName, int) const {
  return Find(
      [&](const GZxStyle& style) { return style.GetStyleName() == name && style.GetInternalName() == internalName; });
}

GZxStylesCollection::Style GZxStylesCollection::GetStyleByInternalName(const std::wstring& internalName, int) const {
  return Find([&internalName](const GZxStyle& style) { return style.GetInternalName() == internalName; });
}

GZxStylesCollection::Style GZxStylesCollection::GetStyleByReference(const std::wstring& reference) const {
  // The mark is part of the prefix, so collection "Met" does not take "Metals/Steel" for its own.
  // All that follows the prefix is the style name, so a name may itself hold a slash.
  const std::wstring start = name_.Get() + kReferenceMark;
  return reference.starts_with(start) ? GetStyleByName(reference.substr(start.size())) : Style();
}

GZxStylesCollection::Style GZxStylesCollection::AddStyle(const Style& style) {
  if (!style) return {};
  style->collection_ = UloRef<GZxStylesCollection>(this);
  style->cached_ = true;
  // Appends without looking for a style of the same name; AddStyleUnique does that.
  styles_.Append(style);
  return style;
}

GZxStylesCollection::Style GZxStylesCollection::AddStyleUnique(const Style& style) {
  if (!style) return {};
  Style there = GetStyleByName(style->GetStyleName());
  // Use the result and not the argument: when the name is taken, the style passed in is neither
  // linked nor marked as cached.
  return there ? there : AddStyle(style);
}

void GZxStylesCollection::RemoveStyle(const Style& style) {
  styles_.Remove(style);
  // Otherwise the collection would go on offering a default that it no longer lists.
  if (defaultStyle_.Get() == style) defaultStyle_ = Style();
}
