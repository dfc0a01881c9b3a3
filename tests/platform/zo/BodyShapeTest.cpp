/*
 * Writes bodies into a block of bytes, reads them back and compares, mostly byte by byte, since
 * equal blocks mean that all that is stored is equal. A body that was read goes over as it came,
 * while one wrapped anew from its Topology has to be written from scratch, and both ways must give
 * the same block. Rest lets go of a body's Topology and Get makes it again. Tests that change a
 * block on purpose call Seal last, because the head holds the size and a checksum.
 */
#include "zo/stored/BodyShape.h"

#include <algorithm>
#include <cstring>
#include <locale>
#include <span>
#include <string_view>

#include "Shapes.h"
#include "wrg/WrgMatrix3d.h"
#include "zo/body/Parts.h"
#include "zo/cut/Operations.h"
#include "zo/cut/Pieces.h"
#include "zo/entities/Bodies.h"
#include "zo/entities/Entities.h"
#include "zo/entities/GeomId.h"
#include "zo/names/Naming.h"
#include "zo/offset/Thicken.h"
#include "zo/sweep/Profiles.h"

using namespace zox;

namespace {

std::vector<BodyShape> KnownBodies() {
  std::vector<BodyShape> bodies;
  // The bodies keep the order of the known shapes, so tests can look up the name of a shape by the
  // index of its body.
  for (const KnownShape& known : kKnownShapes) {
    TopologyPtr body;
    EXPECT_TRUE(KernelCall([&] { return Naming(bodies.size()).Publish(known.make(), body); }).IsOk());
    Marks marks;
    // The text has a letter beyond ASCII and a character beyond 16 bits, which takes two units
    // where wchar_t is that narrow.
    marks.Set({EntityKind::Body, 0, Mark::Colour, L"", {L"péridot \U0001F48E", {1, 2, 3, 4}}});
    // Some shapes may have no face that the mark could belong to.
    if (!body->Faces().empty()) marks.Set({EntityKind::Face, 0, Mark::NamedInteger, L"id", {L"", {17}}});
    bodies.push_back(body->WithMarks(marks));
  }
  return bodies;
}

std::vector<std::byte> Written(const std::vector<BodyShape>& bodies) {
  std::vector<std::byte> block;
  EXPECT_TRUE(WriteBodies(bodies, block).IsOk());
  return block;
}

// Gives a changed block the head of that version.
void Seal(std::vector<std::byte>& block, std::uint32_t version) {
  constexpr std::size_t kVersion = 4, kChecksum = 8, kSize = 16, kHead = 24;
  const auto put = [&](std::size_t at, auto value) { std::memcpy(&block[at], &value, sizeof value); };
  const std::size_t size = block.size();
  // The sum starts with the number of bytes behind the head and takes them in as words of 8. The
  // head itself is not part of it, so the version can be set without changing the sum.
  std::uint64_t sum = size - kHead, word = 0;
  std::size_t at = kHead;
  for (; at + sizeof word <= size; at += sizeof word) {
    std::memcpy(&word, &block[at], sizeof word);
    sum = Mix(sum, word);
  }
  // The last 0 to 7 bytes are filled up with zeros, and this word is mixed in even if none are
  // left. With 21 bytes behind the head, two whole words go first and then one with 5 bytes. As at
  // may equal the size, the address comes from data() and not from an index.
  word = 0;
  std::memcpy(&word, block.data() + at, size - at);
  put(kVersion, version);
  put(kChecksum, Mix(sum, word));
  // Counts the head too, unlike the number that starts the sum.
  put(kSize, std::uint64_t{size});
}

}  // namespace

TEST(BodyShape, ReadsWhatWasWritten) {
  const std::vector<BodyShape> bodies = KnownBodies();
  const std::vector<std::byte> block = Written(bodies);
  std::vector<BodyShape> read;
  ASSERT_TRUE(ReadBodies(block, read).IsOk());
  // Has to come before the first Get below, as it is about bodies that nobody has looked at.
  EXPECT_EQ(Written(read), block) << "unread bodies go over as they came";
  ASSERT_EQ(read.size(), bodies.size());
  for (std::size_t i = 0; i < read.size(); ++i) {
    SCOPED_TRACE(kKnownShapes[i].name);
    const Topology &was = *bodies[i].Get(), &is = *read[i].Get();
    ExpectLinked(is);
    EXPECT_EQ(is.GetMarks().Records(), was.GetMarks().Records());
    for (int kind = 2; kind < 10; ++kind) {
      // Ends at the first index without a name. The names must agree in order as well, since other
      // lists refer to entities by index.
      for (std::uint32_t k = 0; const EntityName name = was.Name(static_cast<EntityKind>(kind), k); ++k) {
        ASSERT_EQ(is.Name(static_cast<EntityKind>(kind), k), name);
      }
    }
  }
  std::vector<BodyShape> anew;
  // Wrapping the Topology leaves the stored bytes behind, so this block is really written anew.
  for (const BodyShape& body : read) anew.push_back(body.Get());
  EXPECT_EQ(Written(anew), block);
}

// Bodies that undo keeps come back with the same names and bytes. One that somebody looks at stays as it is.
TEST(BodyShape, RestsWithoutItsLists) {
  std::vector<BodyShape> bodies = KnownBodies();
  const std::vector<std::byte> block = Written(bodies);
  // Holds on to the first Topology, which is why only that one outlives its rest.
  const TopologyPtr looked = bodies.front().Get();
  for (std::size_t i = 0; i < bodies.size(); ++i) {
    SCOPED_TRACE(kKnownShapes[i].name);
    // A copy rests in place of the original. That the Topology is gone although bodies[i] still
    // exists shows that the two share it.
    const BodyShape kept = bodies[i];
    // A weak pointer, since a shared one would itself keep the Topology alive.
    const std::weak_ptr<const Topology> before = kept.Get();
    kept.Rest();
    EXPECT_EQ(before.expired(), i > 0);
  }
  EXPECT_EQ(bodies.front().Get(), looked);
  EXPECT_EQ(Written(bodies), block);
  for (const BodyShape& body : bodies) ExpectLinked(*body.Get());
  EXPECT_EQ(Written(bodies), block) << "made again";
}

TEST(BodyShape, SharesItsShapesWithAMovedCopyAfterARest) {
  const std::vector<BodyShape> known = KnownBodies();
  const TopologyPtr pieces[] = {known[0].Get(), known[1].Get()};
  TopologyPtr all, moved;
  ASSERT_TRUE(PutTogether(99, pieces, all).IsOk());
  ASSERT_TRUE(Transform(*all, WrgMatrix3d::translation({9, 0, 0}), moved).IsOk());
  // The exchange empties the local pointer. If it still held the Topology, the rest below would
  // not let go of it.
  const std::vector<BodyShape> both{std::exchange(all, nullptr), moved};
  const std::vector<std::byte> block = Written(both);
  const BodyShape kept = both.front();
  kept.Rest();
  ExpectLinked(*kept.Get());
  // If the body made again had shapes of its own, the ones it shared with the moved copy would be
  // stored twice and the block would differ.
  EXPECT_EQ(Written(both), block);
}

// The kernel rounds the axes of slanted sides, and how a part was turned, once more when it reads them.
TEST(BodyShape, IsReadToTheLastDigit) {
  // A rectangle of 3 x 2 whose right side is a half circle of radius 1 around (3, 1).
  const WrgPoint2d corners[] = {{0, 0}, {3, 0}, {3, 2}, {0, 2}};
  const PlaneCurve outline[] = {{1, corners[0], corners[1]},
                                {2, corners[1], corners[2], true, {3, 1}},
                                {3, corners[2], corners[3]},
                                {4, corners[3], corners[0]}};
  TopologyPtr wire, solid;
  ASSERT_TRUE(MakeWire(1, outline, WrgMatrix3d(), wire).IsOk());
  ASSERT_TRUE(Extrude(2, {&wire, 1}, {0, 0, 2}, 0.1, solid).IsOk());
  // Two turns about slanting axes leave hardly a round number in the places, so a change in the
  // last digit shows in the bytes.
  ASSERT_TRUE(Transform(*solid, WrgMatrix3d::rotation(0.3, {1, 2, 3}, {0.5, 0, 0}), solid).IsOk());
  ASSERT_TRUE(Transform(*solid, WrgMatrix3d::rotation(0.7, {2, 2, 1}, {0.5, 1, 0}), solid).IsOk());
  const std::vector<std::byte> block = Written({solid});
  std::vector<BodyShape> read;
  ASSERT_TRUE(ReadBodies(block, read).IsOk());
  const ZOxBODY body = make_body(read.front().Get());
  // Asking for the names of the faces uses the body that was read, and this must not change what
  // is written below.
  for (const ZOxFACE& face : get_all_faces(body)) {
    _GeomId name;
    EXPECT_TRUE(ToGeomId(face, name).IsOk());
  }
  EXPECT_EQ(Written(read), block);
  EXPECT_EQ(Written({read.front().Get()}), block) << "written anew";
}

// The first version ended where now the faces follow that were joined to others, the third before what free edges are
// copied from, and the fourth before the exact places, two lists: none is a mark and a count of 0.
TEST(BodyShape, ReadsVersionsThatEndedEarlier) {
  const BodyShape body = KnownBodies().front();
  // The second number counts the 4-byte words to drop. Each empty list takes two: the two lists of
  // exact places make 4, the free edges 6, and the joined faces 8.
  for (const auto& [version, missing] : {std::pair(1u, 8), std::pair(3u, 6), std::pair(4u, 4)}) {
    SCOPED_TRACE(version);
    std::vector<std::byte> block = Written({body});
    block.resize(block.size() - missing * sizeof(std::uint32_t));
    Seal(block, version);
    std::vector<BodyShape> read;
    ASSERT_TRUE(ReadBodies(block, read).IsOk());
    ASSERT_TRUE(read.front().Get());
    EXPECT_TRUE(std::ranges::equal(read.front().Get()->Faces(), body.Get()->Faces(), {}, &Face::name, &Face::name));
    // The comparison includes the head, so the block keeps its earlier version number even after
    // Get.
    EXPECT_EQ(Written(read), block) << "what nobody has changed stays as it is";
  }
}

// The second version had the names of faces that were joined to others, but no outlines.
TEST(BodyShape, ReadsTheSecondVersion) {
  TopologyPtr first, second, both;
  ASSERT_TRUE(MakeCuboid(1, 6, 6, 4, first).IsOk());
  // Both blocks measure 6 x 4 across and are flush on four sides, so uniting them joins four pairs
  // of faces.
  ASSERT_TRUE(MakeCuboid(2, 4, 6, 4, second, {5, 0, 0}).IsOk());
  ASSERT_TRUE(Combine(3, EBoolean::Unite, *first, {&second, 1}, both).IsOk());
  // Copies, since the lists of a finished Topology are shared and constant.
  auto links = std::make_shared<TopologyLinks>(*both->Links());
  auto kernel = std::make_shared<KernelBody>(both->Kernel());
  // Taken out so that the block ends in empty lists of known length. The pairs are added by hand
  // below, in the form of the second version, which had none of a face with itself.
  auto joined = std::exchange(links->joined, {});
  std::erase_if(joined, [](const auto& pair) { return pair.first == pair.second; });
  ASSERT_EQ(joined.size(), 4u);
  kernel->parts.clear();

  std::vector<std::byte> block = Written({TopologyPtr(std::make_shared<const Topology>(links, kernel, nullptr))});
  // Of the last 8 words the first stays, the mark of the joined faces. Their count and the pairs
  // follow it.
  block.resize(block.size() - 7 * sizeof(std::uint32_t));
  const auto add = [&](auto value) {
    const auto* bytes = reinterpret_cast<const std::byte*>(&value);
    block.insert(block.end(), bytes, bytes + sizeof value);
  };
  for (const std::uint32_t count : {4u, 4u, ulo::kTypeCode}) add(count);
  for (const auto& [part, whole] : joined) add(part), add(whole);
  Seal(block, 2);
  std::vector<BodyShape> read;
  ASSERT_TRUE(ReadBodies(block, read).IsOk());
  const TopologyPtr body = read.front().Get();
  ASSERT_TRUE(body);
  for (const auto& [part, whole] : joined) {
    // The whole has a face under its own name, and the name of the part must lead to the same one.
    const std::uint32_t face = FindOwn(*body, EntityKind::Face, whole);
    ASSERT_NE(face, kNoIndex);
    EXPECT_EQ(body->Find(EntityKind::Face, part), face);
    // With no outlines stored, a part cannot be told from the whole, so both get the same place.
    EXPECT_EQ(PlaceOfPart(*body, EntityKind::Face, part), PlaceOfPart(*body, EntityKind::Face, whole));
  }
}

// A host sets the language of its process. Earlier releases wrote the kernel's counts in it, "1.361" or "1,361".
TEST(BodyShape, IsTheSameInEveryLanguage) {
  std::vector<BodyShape> bodies;
  // A cuboid has 8 vertices, 12 edges, 6 wires, 6 faces, a shell and a solid, 34 shapes. 40 of
  // them and the one around them make 1361, enough for a separator after the thousands.
  for (std::uint64_t i = 1; i <= 40; ++i) {
    TopologyPtr body;
    ASSERT_TRUE(MakeCuboid(i, 1, 1, 1, body, {2. * i, 0, 0}).IsOk());
    bodies.emplace_back(body);
  }
  std::vector<std::byte> block = Written(bodies);
  const std::locale language = std::locale::global(std::locale::classic());
  EXPECT_EQ(Written(bodies), block);
  // The language belongs to the whole process, so it is put back for the tests that follow.
  std::locale::global(language);

  constexpr std::string_view count = "TShapes 1361";
  const auto at = std::ranges::search(block, std::as_bytes(std::span(count)));
  ASSERT_FALSE(at.empty());
  // Three digits before the end turns 1361 into 1.361. The insertion may move the block's memory,
  // so the range found above must not be used after it.
  block.insert(at.end() - 3, std::byte{'.'});
  constexpr std::size_t kLength = 28;  // of the kernel's text, behind the head and the number of bodies
  std::uint32_t length = 0;
  std::memcpy(&length, &block[kLength], sizeof length);
  // The text is one byte longer now, and the reader needs the new length to find what follows it.
  std::memcpy(&block[kLength], &++length, sizeof length);
  Seal(block, 4);
  std::vector<BodyShape> read;
  ASSERT_TRUE(ReadBodies(block, read).IsOk());
  ASSERT_EQ(read.size(), bodies.size());
  // The last body refers to shapes near the end of the text, so the count must have been read in
  // full.
  EXPECT_TRUE(read.back().Get());
}

TEST(BodyShape, KeepsWhatASheetIsCopiedFrom) {
  TopologyPtr block, sheet;
  ASSERT_TRUE(MakeCuboid(1, 6, 6, 4, block).IsOk());
  const FaceDistance top{block->Faces().front().name, 1};
  ASSERT_TRUE(Thicken(2, *block, {&top, 1}, EThick::Sheet, sheet).IsOk());
  // One for each edge of the rectangular face that the sheet is made from.
  ASSERT_EQ(sheet->Kernel().beyond.size(), 4u);
  std::vector<BodyShape> read;
  ASSERT_TRUE(ReadBodies(Written({sheet}), read).IsOk());
  EXPECT_EQ(read.front().Get()->Kernel().beyond, sheet->Kernel().beyond);
}

TEST(BodyShape, CommonFacesAreStoredOnce) {
  TopologyPtr body, tool;
  ASSERT_TRUE(KernelCall([&] { return Naming(1).Publish(kKnownShapes[6].make(), body); }).IsOk());
  std::vector<BodyShape> steps{body};
  const std::size_t alone = Written(steps).size();
  // Each step is a Topology of its own with the same faces. Ten steps must take less room than two
  // bodies stored apart.
  for (int i = 0; i < 9; ++i) steps.push_back(body->WithMarks({}));
  EXPECT_LT(Written(steps).size(), 2 * alone);
}

TEST(BodyShape, DamageIsRefused) {
  const std::vector<std::byte> block = Written(KnownBodies());
  std::vector<BodyShape> read;
  // Tries each of the first bytes, 0 to 8, and then 10, 12 and so on in growing steps, so the head
  // is covered closely and a long block still takes few rounds.
  for (std::size_t i = 0; i < block.size(); i += 1 + i / 8) {
    std::vector<std::byte> damaged = block;
    // Changes a single bit, the least that can go wrong.
    damaged[i] ^= std::byte{4};
    EXPECT_FALSE(ReadBodies(std::move(damaged), read).IsOk()) << i;
    // The first i bytes alone, which for i = 0 is an empty block.
    EXPECT_FALSE(ReadBodies({block.begin(), block.begin() + i}, read).IsOk()) << i;
  }
  // A refused block must not leave some of its bodies behind.
  EXPECT_TRUE(read.empty());
}
