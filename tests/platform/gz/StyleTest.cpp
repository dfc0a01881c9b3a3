/*
 * Stores styles and design views in a document's spare segment, reopens the file and checks that
 * names, defaults, references and states are found again. Each test makes its collection or
 * manager the segment's root 0, since the reopening helper fetches it from there. The design view
 * test also listens to the events that the manager sends.
 */
#include "Notes.h"
#include "gz/GZxDesignViewManager.h"
#include "gz/GZxMaterialStyle.h"
#include "gz/GZxStylesCollection.h"
#include "qn/node/QNxEvents.h"
#include "ulo/UloNotifier.h"
#include "ulo/UloObjectObserver.h"

namespace {
struct Styles : GZxTest {
  // Saves, closes and opens the document again, then returns its root 0 as a T. Pointers into the
  // closed document, the segment member among them, must not be used afterwards.
  template <class T>
  T* Reopened() {
    EXPECT_TRUE(document->DoFileSave(files.File("a")).IsOk());
    EXPECT_TRUE(SVxUtil::GetDocManager()->CloseDocument(document));
    document = NoteDoc::Open(files.File("a"));
    return UloRef<T>(document->spare.Open()->GetRoot(0)).Get();
  }
  NoteDoc* document = NoteDoc::New();
  UloSegment* segment = document->spare.Segment();
};
}  // namespace

TEST_F(Styles, AreFoundInTheirCollectionAgain) {
  auto* collection = Ulo::New<GZxStylesCollection>(segment, L"Material");
  segment->SetRoot(0, UloRef<GZxStylesCollection>(collection));
  // The slash in the name has to survive the lookup by reference below, where a slash also parts
  // kind and name.
  GZxRenderingStyle* red = GZxRenderingStyle::CreateStyle(segment, L"Red / shiny");
  red->SetRenderAttributes({{1, 0, 0, 1}});
  red->SetTextureRotation(90);
  GZxMaterialStyle* steel = GZxMaterialStyle::CreateStyle(segment, L"Steel");
  steel->SetDensity(7.85);
  steel->SetRenderingStyle(red, false);
  EXPECT_FALSE(steel->IsCached());
  collection->SetDefaultStyle(collection->AddStyle(GZxMaterialStyle::CreateDefaultStyle(segment)));
  collection->AddStyle(steel);
  collection->AddStyle(red);
  // A style of that name is already there, so it is returned and the new one is not added; the
  // count below stays at 3.
  EXPECT_EQ(collection->AddStyleUnique(GZxMaterialStyle::CreateStyle(segment, L"Steel")).Get(), steel);
  steel->IncrementUseCount(document);
  steel->IncrementUseCount(document);
  // The fixture never counted as a user, so its decrement has no effect: two uses less the
  // document's one leave 1.
  steel->DecrementUseCount(this);
  steel->DecrementUseCount(document);
  EXPECT_EQ(steel->GetUseCount(), 1);

  collection = Reopened<GZxStylesCollection>();
  ASSERT_TRUE(collection);
  EXPECT_EQ(collection->GetStylesCount(), 3u);
  EXPECT_EQ(collection->GetDefaultStyle(), collection->GetStyleByInternalName(L"Default"));
  UloRef<GZxMaterialStyle> found(collection->GetStyleByName(L"Steel"));
  ASSERT_TRUE(found);
  EXPECT_TRUE(found->IsCached());
  EXPECT_EQ(found->GetDensity(), 7.85);
  EXPECT_EQ(found->GetUseCount(), 0) << "counted anew";
  UloRef<GZxRenderingStyle> look = found->GetRenderingStyle();
  EXPECT_EQ(collection->GetStyleByReference(GZxStyle::GetStyleReference(look)), look);
  // Steel is a material style, so a reference that asks for a rendering style of that name finds
  // nothing.
  EXPECT_TRUE(collection->GetStyleByReference(L"Rendering/Steel").IsNull());
  // Made in the segment of the reopened style, as the fixture's segment belongs to the closed
  // document.
  UloRef<GZxRenderingStyle> copy(GZxRenderingStyle::CreateStyle(look.Segment(), L"copy", 0, look));
  EXPECT_EQ(copy->GetRenderAttributes(), (HQxMaterial{{1, 0, 0, 1}}));
  EXPECT_EQ(copy->GetTextureRotation(), 90);
}

TEST_F(Styles, DesignViewsTellOfTheirChanges) {
  struct Listener : UloObjectObserver {
    bool OnEvent(const UloEvent* event) override {
      heard.emplace_back(event->Event(), event->IsPost());
      return false;
    }
    std::vector<std::pair<std::uint32_t, bool>> heard;
  } listener;
  auto* views = Ulo::New<GZxDesignViewManager>(segment);
  segment->SetRoot(0, UloRef<GZxDesignViewManager>(views));
  // All bits are set, so the listener hears of every kind of event.
  UloNotifier::NotifyOnEventTo(views, UloEventSet(~std::uint64_t{0}), &listener);
  UloRef<GZxDesignView> front = views->CreateDesignView(L"Front"), back = views->CreateDesignView(L"Back");
  views->ActivateDesignView(back);
  views->SetLocked(front, true);
  views->SetLocked(front, true);
  views->DesignViewChanged(front);
  // The pairs hold an event's number and whether it came after the change. Locking the locked view
  // again changes nothing and adds no event.
  EXPECT_EQ(listener.heard, (std::vector<std::pair<std::uint32_t, bool>>{
                                {59, true}, {59, true}, {61, false}, {61, true}, {64, false}, {64, true}, {63, true}}));
  views = Reopened<GZxDesignViewManager>();
  ASSERT_TRUE(views && views->GetActiveDesignView(false));
  EXPECT_EQ(views->GetActiveDesignView(false)->GetName(), L"Back");
  EXPECT_TRUE(views->GetViewRep(L"Front")->IsLocked());
  // Deleting the active view leaves none active; the remaining one doesn't take its place.
  views->DeleteDesignView(views->GetActiveDesignView(false));
  EXPECT_FALSE(views->GetActiveDesignView(false));
  EXPECT_TRUE(views->GetViewRep(L"Back").IsNull());
}
