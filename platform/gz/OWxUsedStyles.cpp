#include <algorithm>
#include <functional>
#include <string_view>
#include <unordered_set>

#include "gz/GZxStylesCollection.h"
#include "gz/OWxStylesManager.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloException.h"

namespace {

using Style = OWxStylesManager::Style;

// The references and texts of objects, as they are stored. Faces, features, design views and tables name their styles
// by text; looking for it in all that is stored forgets none of them. A text that is only by chance that of a style
// keeps one too many, which does no harm.
class Contents final : public UloRefWriter {
 public:
  void Add(UloIDed& object) { stream_.Object(&object); }
  void AddBodies() {
    for (const auto& [name, bytes] : pools.Save()) stream_.PutBytes(bytes.data(), bytes.size());
  }
  void Write(UloBaseStream& stream, const UloRefBase& ref) override {
    stream.Put(uint32_t{0});
    refs_.insert(ref);
  }

  bool RefersTo(const Style& style) const { return refs_.contains(style); }
  bool Names(const Style& style) { return Has(style->GetStyleName()) || Has(style->GetInternalName()); }

 private:
  static std::string_view View(const UloBaseStream& stream) {
    return {reinterpret_cast<const char*>(stream.Data()), stream.Size()};
  }
  bool Has(const std::wstring& text) {
    if (text.empty()) return false;
    UloBaseStream wanted(*this);
    wanted.Put(text);
    const std::string_view all = View(stream_), one = View(wanted);
    return std::search(all.begin(), all.end(), std::boyer_moore_horspool_searcher(one.begin(), one.end())) != all.end();
  }

  std::unordered_set<UloRefBase> refs_;
  UloBaseStream stream_{*this};
};

}  // namespace

std::set<Style> OWxLocalStylesManager::GetUsedStyles() {
  std::set<Style> all, used;
  std::unordered_set<UloRefBase> ofStyles{UloRefBase(this)};  // these hold styles, but don't use them
  for (const Collection& collection : GetAllCollections()) {
    ofStyles.insert(collection);
    all.insert(collection->GetStyles().begin(), collection->GetStyles().end());
    for (const Style& style : collection->GetStyles()) {
      if (style->GetUseCount() > 0) used.insert(style);
    }
    if (collection->GetDefaultStyle()) used.insert(collection->GetDefaultStyle());
  }
  ofStyles.insert(all.begin(), all.end());
  try {
    for (UloSegment* segment : Segment()->Database()->Segments()) {
      if (!segment->Load().IsOk() || !segment->LoadResult().IsOk()) return all;
      Contents contents;
      segment->ForEach([&](UloIDed& object) {
        if (!ofStyles.contains(UloRefBase(&object))) contents.Add(object);
      });
      contents.AddBodies();
      std::ranges::copy_if(all, std::inserter(used, used.end()), [&](const Style& style) {
        return !used.contains(style) && (contents.RefersTo(style) || contents.Names(style));
      });
    }
  } catch (const UloException&) {  // a body that can't be read may have colours
    return all;
  }
  std::vector<Style> next(used.begin(), used.end());
  while (!next.empty()) {
    Contents contents;
    contents.Add(*next.back());
    next.pop_back();
    for (const Style& style : all) {
      if (contents.RefersTo(style) && used.insert(style).second) next.push_back(style);
    }
  }
  return used;
}

void OWxLocalStylesManager::PurgeStyles(EPurge purge) {
  const std::set<Style> used = GetUsedStyles();
  std::vector<Style> unused;
  Contents ofStyles;
  for (const Collection& collection : GetAllCollections()) {
    for (const Style& style : collection->GetStyles()) {
      if (!used.contains(style)) unused.push_back(style);
      if (purge == E_Unreferred) ofStyles.Add(*style);
    }
  }
  for (const Style& style : unused) {
    if (ofStyles.RefersTo(style)) continue;
    style->GetCollection()->RemoveStyle(style);
    Ulo::Delete(style);
  }
}
