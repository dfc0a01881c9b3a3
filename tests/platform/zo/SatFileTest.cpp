/*
 * Sends bodies through SAT text and back, and feeds the reader texts that it must accept or
 * refuse. Written and Read wrap the two directions, and ExpectBack compares the body read with the
 * one written. In the handwritten texts $n names the n-th record after the three header lines,
 * counted from 0, and $-1 names none, so inserting or moving a record breaks the references. The
 * first number of the third line scales lengths to millimetres, while the bodies measure in
 * centimetres.
 */
#include "zo/stored/SatFile.h"

#include <BRepBuilderAPI_NurbsConvert.hxx>
#include <BRepPrimAPI_MakeTorus.hxx>

#include <cstdlib>
#include <regex>

#include "Made.h"

using namespace zox;

namespace {

std::string Written(const TopologyPtr& body) {
  std::string text;
  EXPECT_TRUE(WriteSat({&body, 1}, text).IsOk());
  return text;
}

// A failed read is reported here but does not stop the test, so callers check the count or use
// at() before they touch the first body.
std::vector<TopologyPtr> Read(const std::string& text) {
  std::vector<TopologyPtr> bodies;
  const HWxResult read = ReadSat(3, text, bodies);
  EXPECT_TRUE(read.IsOk()) << read.Source() << ' ' << read.Line();
  return bodies;
}

void ExpectBack(const char* name, const TopologyPtr& body, const std::string& text) {
  SCOPED_TRACE(name);
  const std::vector<TopologyPtr> read = Read(text);
  ASSERT_EQ(read.size(), 1u);
  const Topology& back = *read.front();
  ExpectLinked(back);
  EXPECT_EQ(back.Lumps().size(), body->Lumps().size());
  EXPECT_EQ(back.Shells().size(), body->Shells().size());
  EXPECT_EQ(back.Faces().size(), body->Faces().size());
  EXPECT_EQ(back.Loops().size(), body->Loops().size());
  EXPECT_EQ(back.Edges().size(), body->Edges().size());
  EXPECT_EQ(back.IsSolid(), body->IsSolid());
  const Measures before = Measured(body), after = Measured(read.front());
  // The added 1 keeps the tolerance above zero for a body that encloses no volume.
  EXPECT_NEAR(after.volume, before.volume, 1e-5 * (1 + before.volume));
  EXPECT_NEAR(after.area, before.area, 1e-6 * before.area);
  EXPECT_NEAR(after.centre.x, before.centre.x, 1e-4);
}
void ExpectBack(const char* name, const TopologyPtr& body) { ExpectBack(name, body, Written(body)); }

}  // namespace

TEST(SatFile, GivesBodiesBack) {
  for (const KnownShape& shape : kKnownShapes) {
    if (shape.counts[0] > 0) ExpectBack(shape.name, Published(1, shape.make()));
  }
  ExpectBack("rounded", Published(1, Rounded(Block(4, 3, 2), 0.3)));
  ExpectBack("with a void", Published(1, Without(Block(4, 4, 4), Block(1, 1, 1, {1, 1, 1}))));
  ExpectBack("with a round void", Published(1, Without(Block(4, 4, 4), Rod(1, 1, {2, 2, 1}))));
  ExpectBack("two lumps", Cut(EBoolean::Unite, Published(1, Block(1, 1, 1)), Published(2, Block(1, 1, 2, {5, 0, 0}))));
  ExpectBack("splines", Published(1, BRepBuilderAPI_NurbsConvert(Without(Rod(), Rod(2, 9))).Shape()));
  const TopologyPtr ring = Published(1, BRepPrimAPI_MakeTorus(3, 1));
  ExpectBack("half a ring", Cut(EBoolean::Subtract, ring, Published(2, Block(9, 9, 9, {0, -4, -4}))));
  const TopologyPtr bent =
      Cut(EBoolean::Subtract, Published(2, Block(9, 4, 4, {0, -2, -2})), ring);  // a face looks back
  // Compares the volume alone; a face turned the wrong way round would change it.
  EXPECT_NEAR(Measured(Read(Written(bent)).at(0)).volume, Measured(bent).volume, 1e-4);
}

// Other programs write a spline once, and then name it by its number among all that stand in braces.
TEST(SatFile, ReadsSplinesThatAreNamedByTheirNumber) {
  const TopologyPtr body = Published(1, BRepBuilderAPI_NurbsConvert(Without(Rod(), Rod(2, 9))).Shape());
  std::string text = Written(body), copies;
  std::size_t count = 0;
  // Saves the line of a spline while it is still whole, then puts a reference in its place. The
  // stretch replaced ends before the closing brace, which stays.
  for (std::size_t from = text.find('{'); from != std::string::npos; from = text.find('{', from + 1), ++count) {
    const std::size_t to = text.find('}', from), line = text.rfind('\n', from) + 1;
    copies += text.substr(line, text.find('\n', from) + 1 - line);
    text.replace(from, to - from, "{ ref " + std::to_string(count) + ' ');
  }
  ASSERT_GT(count, 4u);
  // The splines now stand behind the references to them, in the same order, so the n-th copy has
  // number n. Placed after the other records, they shift none of the $ numbers.
  text.insert(text.find("End-of-"), copies);
  ExpectBack("by number", body, text);

  // 99999 and -1 name nothing. Number 3 does exist, as count is above 4, but it is another spline
  // than the one needed in the place of number 0.
  for (const char* wrong : {"{ ref 99999", "{ ref -1", "{ ref 3"}) {
    std::string other = text;
    other.replace(other.find("{ ref 0"), 7, wrong);
    std::vector<TopologyPtr> bodies;
    EXPECT_FALSE(ReadSat(3, other, bodies).IsOk()) << wrong;
  }
}

// The text is written by hand: another version, inches, and a place of its own.
TEST(SatFile, ReadsATriangleOfAnotherVersion) {
  // A right triangle with sides of 3 and 4 along the axes. The third edge runs from the first
  // vertex to the last, against the sense of the loop, so its coedge has to be reversed.
  const std::string text =
      "400 0 1 0\n4 none 4 none 4 none\n25.4 1e-06 1e-10\n"
      "body $-1 $1 $-1 $17 #\n"
      "lump $-1 $-1 $2 $0 #\n"
      "shell $-1 $-1 $-1 $3 $-1 $1 #\n"
      "face $-1 $-1 $4 $2 $-1 $16 forward double out #\n"
      "loop $-1 $-1 $5 $3 #\n"
      "coedge $-1 $6 $7 $-1 $8 forward $4 $-1 #\n"
      "coedge $-1 $7 $5 $-1 $9 forward $4 $-1 #\n"
      "coedge $-1 $5 $6 $-1 $10 reversed $4 $-1 #\n"
      "edge $-1 $11 $12 $5 $18 forward #\n"
      "edge $-1 $12 $13 $6 $19 forward #\n"
      "edge $-1 $11 $13 $7 $20 forward #\n"
      "vertex $-1 $8 $14 #\n"
      "vertex $-1 $8 $15 #\n"
      "vertex $-1 $9 $21 #\n"
      "point $-1 0 0 0 #\n"
      "point $-1 3 0 0 #\n"
      "plane-surface $-1 0 0 0 0 0 1 1 0 0 forward_v I I I I #\n"
      "transform $-1 0 1 0 -1 0 0 0 0 1 10 0 0 1 rotate no_reflect no_shear #\n"
      "straight-curve $-1 0 0 0 1 0 0 I I #\n"
      "straight-curve $-1 3 0 0 -3 4 0 I I #\n"
      "straight-curve $-1 0 0 0 0 1 0 I I #\n"
      "point $-1 0 4 0 #\n"
      "End-of-data\n";
  const std::vector<TopologyPtr> read = Read(text);
  ASSERT_EQ(read.size(), 1u);
  const Measures measures = Measured(read.front());
  // 25.4 mm to the unit makes 2.54 cm, squared for the area of 3 * 4 / 2 = 6.
  EXPECT_NEAR(measures.area, 6 * 2.54 * 2.54, 1e-6);
  // The transform takes (x, y) to (10 - y, x), so the centroid (1, 4/3) lands at (10 - 4/3, 1),
  // still in inches. Rows and columns mixed up would show here.
  EXPECT_NEAR(measures.centre.x, (10 - 4. / 3) * 2.54, 1e-6);
  EXPECT_NEAR(measures.centre.y, 2.54, 1e-6);
}

// The text is as other programs write it: closed edges, attributes with texts of their own, bounds, and the line ends
// of Windows.
TEST(SatFile, ReadsACylinderWithAttributes) {
  // The name attribute holds a text of six characters that itself contains a "#". A reader has to
  // go by the length after "@", or it would end the record too early and miscount those that
  // follow.
  std::string text =
      "700 0 1 0\r\n@4 some @3 7.0 @5 today\r\n1 9.9999999999999995e-007 1e-010\r\n"
      "body $15 -1 $-1 $1 $-1 $-1 #\r\n"
      "lump $-1 -1 $-1 $-1 $2 $0 #\r\n"
      "shell $-1 -1 $-1 $-1 $-1 $3 $-1 $1 #\r\n"
      "face $16 -1 $-1 $4 $6 $2 $-1 $8 forward single #\r\n"
      "face $-1 -1 $-1 $5 $9 $2 $-1 $10 forward single #\r\n"
      "face $-1 -1 $-1 $-1 $11 $2 $-1 $12 reversed single #\r\n"
      "loop $-1 -1 $-1 $7 $13 $3 #\r\n"
      "loop $-1 -1 $-1 $-1 $14 $3 #\r\n"
      "cone-surface $-1 -1 $-1 0 0 0 0 0 1 5 0 0 1 F 0 F 6.2831853071795862 0 1 5 forward I I I I #\r\n"
      "loop $-1 -1 $-1 $-1 $17 $4 #\r\n"
      "plane-surface $-1 -1 $-1 0 0 10 0 0 1 1 0 0 forward_v I I I I #\r\n"
      "loop $-1 -1 $-1 $-1 $18 $5 #\r\n"
      "plane-surface $-1 -1 $-1 0 0 0 0 0 1 1 0 0 forward_v I I I I #\r\n"
      "coedge $-1 -1 $-1 $13 $13 $17 $19 reversed $6 $-1 #\r\n"
      "coedge $-1 -1 $-1 $14 $14 $18 $20 forward $7 $-1 #\r\n"
      "color-attrib $-1 -1 $-1 $-1 $0 256 #\r\n"
      "name-attrib $-1 -1 $-1 $-1 $3 1 @6 side # #\r\n"
      "coedge $-1 -1 $-1 $17 $17 $13 $19 forward $9 $-1 #\r\n"
      "coedge $-1 -1 $-1 $18 $18 $14 $20 reversed $11 $-1 #\r\n"
      "edge $-1 -1 $-1 $21 0 $21 6.2831853071795862 $13 $22 forward @7 unknown #\r\n"
      "edge $-1 -1 $-1 $23 0 $23 6.2831853071795862 $14 $24 forward @7 unknown #\r\n"
      "vertex $-1 -1 $-1 $19 $25 #\r\n"
      "ellipse-curve $-1 -1 $-1 0 0 10 0 0 1 5 0 0 1 F 0 F 6.2831853071795862 #\r\n"
      "vertex $-1 -1 $-1 $20 $26 #\r\n"
      "ellipse-curve $-1 -1 $-1 0 0 0 0 0 1 5 0 0 1 I I #\r\n"
      "point $-1 -1 $-1 5 0 10 #\r\n"
      "point $-1 -1 $-1 5 0 0 #\r\n"
      "End-of-data\r\n";
  // The first pass reads the text as it stands, the second as changed at the end of the first; the
  // changes after the second pass are not read.
  for (const double ratio : {1., 0.5}) {
    const std::vector<TopologyPtr> read = Read(text);
    ASSERT_EQ(read.size(), 1u);
    EXPECT_TRUE(read.front()->IsSolid());
    // Radius 5 and height 10 in millimetres give π * 250 mm³, or 0.785398 cm³. Halving one
    // half-axis halves the volume.
    EXPECT_NEAR(Measured(read.front()).volume, 0.785398 * ratio, 1e-6);
    // The next one is elliptical, and of a version that tells more behind the references and between them.
    text = std::regex_replace(text, std::regex(" 5 0 0 1 "), " 5 0 0 0.5 ");
    // Puts a box behind the last field of these records, just before their "#".
    text = std::regex_replace(text, std::regex("\n((?:body|lump|shell|face|loop|edge) [^#]*)"), "\n$1T 0 0 0 5 5 10 ");
    // Counts four fields after the word, so the extra number comes between the reference to the
    // edge and the one to the point.
    text = std::regex_replace(text, std::regex("(vertex( \\S+){4})"), "$1 0");
    text.replace(0, 3, "21500");
  }
}

TEST(SatFile, RefusesDamagedTexts) {
  std::string sound = Written(Published(1, Without(Block(4, 4, 4), Rod(1, 9, {2, 2, -1}))));
  std::vector<TopologyPtr> bodies;
  // Cuts the text at every 97th character, beginning with an empty one. At least 21 characters are
  // missing from a piece, so none comes close to being whole.
  for (std::size_t size = 0; size + 20 < sound.size(); size += 97) {
    EXPECT_FALSE(ReadSat(3, std::string_view(sound).substr(0, size), bodies).IsOk()) << size;
  }
  // A refused text must not leave bodies behind, not even those read before the error.
  EXPECT_TRUE(bodies.empty());
  for (const char* unit : {"inf", "1e300"}) {
    std::string text = sound;
    // The 10 that opens the third line is the unit. One value is not finite; the other is, but
    // would carry coordinates out of range.
    EXPECT_FALSE(ReadSat(3, text.replace(text.find("\n10 ") + 1, 2, unit), bodies).IsOk()) << unit;
  }
  // Whatever a text says, reading it comes to an end.
  std::srand(7);
  for (int i = 0; i < 400; ++i) {
    std::string text = sound;
    // The characters are those that numbers, references, texts and record ends are made of, so a
    // change often yields another plausible text. It may still be readable, which is why the
    // result is not checked. The fixed seed makes a failure repeatable.
    for (int change = 0; change < 3; ++change) text[std::rand() % text.size()] = "0123456789-$# .@"[std::rand() % 16];
    static_cast<void>(ReadSat(3, text, bodies));
  }
}

// Each face has all the loops, and each loop all the edges: read one by one, they would be too many for any memory.
TEST(SatFile, RefusesFacesThatShareTheirLoops) {
  // The numbers of the first loop, coedge and edge: 63, 123 and 183, as body, lump and shell take
  // 0 to 2 and the faces 3 to 62. The calls of add below must keep this order.
  constexpr int kCount = 60, kLoops = 3 + kCount, kCoedges = kLoops + kCount, kEdge = kCoedges + kCount;
  std::string text = "700 0 1 0\n@1 a @1 b @1 c\n10 1e-06 1e-10\n";
  const auto add = [&text](const std::string& name, std::initializer_list<int> refs, const char* rest = "") {
    text += name + " $-1 -1 $-1";
    for (const int ref : refs) text += " $" + std::to_string(ref);
    text += std::string(" ") + rest + " #\n";
  };
  // Chains the records of a kind; the last gets -1, which ends the list.
  const auto next = [](int first, int i) { return i + 1 < kCount ? first + i + 1 : -1; };
  add("body", {1, -1, -1});
  add("lump", {-1, 2, 0});
  add("shell", {-1, -1, 3, -1, 1});
  // All 60 faces name the same first loop, and the 60 loops the same first coedge. Followed from
  // each face, that makes 60 * 60 * 60 = 216000 coedges out of fewer than 200 records.
  for (int i = 0; i < kCount; ++i) add("face", {next(3, i), kLoops, 2, -1, kEdge + 4}, "forward single");
  for (int i = 0; i < kCount; ++i) add("loop", {next(kLoops, i), kCoedges, 3});
  for (int i = 0; i < kCount; ++i) {
    // Unlike the lists above, the coedges close into a ring: the last one leads back to the first.
    add("coedge", {i + 1 < kCount ? kCoedges + i + 1 : kCoedges, kCoedges, -1, kEdge}, "forward $3 $-1");
  }
  add("edge", {kEdge + 1, kEdge + 1, kCoedges, kEdge + 2}, "forward @7 unknown");
  add("vertex", {kEdge, kEdge + 3});
  add("ellipse-curve", {}, "0 0 0 0 0 1 1 0 0 1 I I");
  add("point", {}, "1 0 0");
  add("plane-surface", {}, "0 0 0 0 0 1 1 0 0 forward_v I I I I");
  std::vector<TopologyPtr> bodies;
  EXPECT_FALSE(ReadSat(3, text + "End-of-data\n", bodies).IsOk());
}

TEST(SatFile, LeavesNothingOfAFileThatCannotBeWritten) {
  const TopologyPtr block = Published(1, Block(1, 2, 3));
  // Relies on a folder that does not exist, so the file cannot be opened for writing.
  EXPECT_FALSE(SaveSat("/nowhere/block.sat", {&block, 1}).IsOk());
  const std::string path = ::testing::TempDir() + "block.sat";
  ASSERT_TRUE(SaveSat(path, {&block, 1}).IsOk());
  std::vector<TopologyPtr> bodies;
  ASSERT_TRUE(LoadSat(3, path, bodies).IsOk());
  // The same block through a real file: 1 * 2 * 3 = 6.
  EXPECT_NEAR(Measured(bodies.at(0)).volume, 6, 1e-9);
  std::remove(path.c_str());
}
