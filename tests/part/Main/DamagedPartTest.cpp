/*
 * Writes a part file with damaged segments over and over, and demands that opening and using it
 * ends in an orderly way. The fixture builds and saves one part, then keeps its segments as bytes,
 * together with an outline of where each object lies. Each test changes a copy of those bytes and
 * hands it to OpenAndUse, which writes the file, opens it and, if that works, runs displays,
 * requests and an undo on it. Undamaged bytes stay in segments, so the rounds do not build on each
 * other.
 */
#include <cstring>
#include <map>
#include <random>

#include "Request/CombineRequest.h"
#include "gz/GZxDocManager.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxResultMessageParent.h"
#include "hwx/HWxText.h"
#include "lh/LHxArrangement.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "support/PartFixture.h"
#include "support/ShownTree.h"
#include "ulo/IFxInterfaceSet.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloDump.h"
#include "ulo/UloException.h"
#include "ulo/UloFile.h"
#include "ulo/UloLoader.h"
#include "ulo/UloSegment.h"
#include "yl/JUxIFxMassProp.h"
#include "yl/feature/RQxBaseCreateRequest.h"

namespace {
// The stored segments of a part with two blocks and a combination.
struct DamagedPart : testing::Test {
  DamagedPart() {
    const UloRef<QNxPart> model = part->GetPart();
    for (double length : {2.0, 4.0}) {
      // The third size is 4 - length / 2, which gives blocks of 2 x 2 x 3 and 4 x 2 x 2.
      EXPECT_TRUE(part->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, length, 2, 4 - length / 2)).IsOk());
    }
    CombineData data(model);
    data.SetBlankBody(model->GetBodies()[0]);
    data.SetToolBodies({model->GetBodies()[1]});
    EXPECT_TRUE(part->ProcessChangeRequest(new RQxCombineCreateRequest(&data)).IsOk());
    part.Save();
    // Needs the open document, so it comes before Close. Only the outline is wanted here; it is
    // used later to find objects within the stored bytes.
    for (UloSegment* segment : part->GetUloDb()->Segments()) {
      (void)UloLoader::Save(*segment, &outlines[segment->GetName()]);
    }
    part.Close();
    std::unique_ptr<UloFile> file;
    EXPECT_TRUE(UloFile::Open(Path(), file).IsOk());
    properties = file->Values();
    for (const UloFile::Segment& segment : file->Segments()) {
      EXPECT_TRUE(file->Read(segment.name,
                             [&](UloFile::Bytes bytes) {
                               // The bytes are copied, so they outlast the callback and the file.
                               segments.push_back({segment, {bytes.begin(), bytes.end()}});
                               return HWxResult();
                             })
                      .IsOk());
    }
  }

  std::string Path() const { return HWxText::ToUtf8(part.File()); }
  // Whether it opens or not, there is no crash, and nothing stays behind.
  void OpenAndUse(const std::vector<UloFile::Content>& contents) {
    HWxResultMessageParent messages;
    UloFile file(properties);
    for (const UloFile::Content& content : contents) file.Add(content);
    // Each call overwrites the same file, so the document from the last round must be closed by
    // then.
    ASSERT_TRUE(file.Write(Path()).IsOk());
    GZxDocManager* manager = SVxUtil::GetDocManager();
    if (GZxSceneDoc* document = manager->OpenDocument(part.File())) {
      // Whatever misses something may end with an exception, but it ends.
      (void)Ulo::ResultOf([&] { return ShownTree(dynamic_cast<KVxPartDoc*>(document)), HWxResult(); });
      (void)Ulo::ResultOf([&] {
        ZOxMassPropState whole;
        auto* mass = FindInterface<IFxMassProp>(GZx::InterfaceSet(document), HWxGuidForIFxMassProp());
        // A damaged part may not offer the interface at all.
        if (mass) mass->GetMassProperties({}, whole, HWxGUID(), 0);
        return HWxResult();
      });
      const UloRef<QNxPart> model(document->GetDesignUnit());
      (void)document->ProcessChangeRequest(RQxBaseCreateRequest::Block(model, 1, 1, 1));
      CombineData data(model);
      // Damage may have cost the part its model or a body. The combination is requested even then,
      // with no bodies set, and has to cope with that.
      if (model && model->GetBodies().size() > 1) {
        data.SetBlankBody(model->GetBodies()[0]);
        data.SetToolBodies({model->GetBodies()[1]});
      }
      (void)document->ProcessChangeRequest(new RQxCombineCreateRequest(&data));
      (void)document->Undo();
      document->SetQuiet(true);
      EXPECT_TRUE(manager->CloseDocument(document));
    } else {
      EXPECT_TRUE(messages.HasPendingMessages()) << "refused without a word";
      // Counted over the whole test, for those that expect at least one refusal.
      ++refused;
    }
    messages.AbortMessages();
    // Holds on both ways: after closing and after a refusal the manager may not know the file or
    // believe that it is still opening one.
    EXPECT_FALSE(manager->FindDocument(part.File()));
    EXPECT_FALSE(manager->OpeningDocument());
  }

  Part part;
  std::vector<UloFile::Content> segments;
  std::map<std::wstring, UloOutline> outlines;
  UloFile::Properties properties;
  int refused = 0;
};
}  // namespace

TEST_F(DamagedPart, WithNoiseInASegmentOpensOrIsRefused) {
  for (const unsigned seed : {2, 7}) {
    std::mt19937 random(seed);
    for (size_t i = 0; i < segments.size() * 12; ++i) {
      // Twelve rounds for each segment: i = 25 is round 1 of segment 2.
      const size_t at = i / 12, round = i % 12;
      auto damaged = segments;
      std::vector<std::byte>& bytes = damaged[at].bytes;
      // Also keeps the remainders below from dividing by zero, which 16 bytes would do.
      if (bytes.size() <= 16) continue;
      if (round < 2) {
        // Cuts the segment short but leaves at least 16 bytes: 100 bytes become 16 to 99.
        bytes.resize(16 + random() % (bytes.size() - 16));
      } else {
        // The first 12 bytes are left alone. Three random bytes after them are overwritten.
        for (int n = 0; n < 3; ++n) bytes[12 + random() % (bytes.size() - 12)] = static_cast<std::byte>(random());
      }
      // Rounds 0, 4 and 8 keep the old checksum, so both the check itself and the reading behind
      // it are exercised.
      if (round % 4) UloLoader::Seal(bytes);  // past the checksum, too
      SCOPED_TRACE(HWxText::ToUtf8(damaged[at].segment.name) + " " + std::to_string(round));
      OpenAndUse(damaged);
    }
  }
}

// Rings among objects, too.
TEST_F(DamagedPart, WithReferencesThatLeadElsewhereIsUsable) {
  std::mt19937 random(4);
  for (size_t i = 0; i < segments.size() * 25; ++i) {
    auto damaged = segments;
    std::vector<std::byte>& bytes = damaged[i / 25].bytes;
    const UloOutline& outline = outlines[damaged[i / 25].segment.name];
    if (outline.objects.empty()) continue;
    const auto any = [&]() -> const UloOutline::Object& { return outline.objects[random() % outline.objects.size()]; };
    // The limit on tries ends the search in segments where few values look like references.
    for (int changes = 0, tries = 0; changes < 3 && tries < 1000; ++tries) {
      const UloOutline::Object& object = any();
      if (object.to - object.from < 4) continue;
      // Subtracting 3 keeps all four bytes inside the object: from 10 to 20, the start lies
      // between 10 and 16.
      const size_t at = object.from + random() % (object.to - object.from - 3);
      uint32_t value;
      std::memcpy(&value, bytes.data() + at, sizeof value);
      // References are looked for as id + 1, so the object with id 6 is found by the value 7. A
      // match may still be an ordinary number, which then gets damaged instead.
      const bool mayLead = std::ranges::any_of(outline.objects, [&](const auto& one) { return one.id + 1 == value; });
      if (!mayLead) continue;
      value = any().id + 1;
      std::memcpy(bytes.data() + at, &value, sizeof value);
      ++changes;
    }
    // Without a new checksum the change would be noticed before any reference is followed.
    UloLoader::Seal(bytes);
    SCOPED_TRACE(HWxText::ToUtf8(damaged[i / 25].segment.name) + " " + std::to_string(i));
    OpenAndUse(damaged);
  }
}

TEST_F(DamagedPart, WithSwappedSegmentsIsRefused) {
  for (size_t i = 1; i < segments.size(); ++i) {
    auto swapped = segments;
    // Only the bytes change places; each segment keeps its own name and properties.
    std::swap(swapped[i - 1].bytes, swapped[i].bytes);
    SCOPED_TRACE(HWxText::ToUtf8(segments[i - 1].segment.name + L", " + segments[i].segment.name));
    OpenAndUse(swapped);
  }
  // One refusal among the swaps is enough here, since OpenAndUse accepts a part that opens as
  // well.
  EXPECT_GT(refused, 0);
}
