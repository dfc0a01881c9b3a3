/*
 * Puts pictures on the faces of a block as decals, and checks where they are drawn, what stays of
 * them after an edit, a join of bodies or the loss of the file, and which files are refused. Label
 * writes small picture files into a folder of its own and returns the lines that build the block
 * and insert two pictures into sketches. kCreate then makes a decal from the first of them; it
 * names nodes by number, so it fits only after those lines. What lies on a face is read back from
 * a mark that carries the node id of the decal.
 */
#include "Request/Decal/DecalRequest.h"

#include <fstream>

#include "qn/feature/QNxFeatureKinds.h"
#include "qn/feature/QNxStatePositions.h"
#include "qn/sketch/QNxSketch.h"
#include "support/Bodies.h"
#include "support/InLine.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/RandomSteps.h"
#include "support/RequestChecks.h"
#include "support/ShownTree.h"
#include "support/TestFolder.h"
#include "yl/feature/PictureRequest.h"
#include "yl/select/TQxSelection.h"

namespace {
using Lines = std::vector<std::wstring>;

// Head and end of a picture of 30 × 20 pixels
const std::string kPng("\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\x1E\0\0\0\x14\x08\x02\0\0\0\0\0\0\0\0\0\0\0IEND\0\0\0\0",
                       45);
// The bytes contain zeros, at which a string made from a plain literal would end, so the length is
// given with them.
const std::string kJpeg("\xFF\xD8\xFF\xE0\0\x04\0\0\xFF\xC0\0\x11\x08\0\x14\0\x1E\x03\x01\x11\0\xFF\xD9", 23);
// The head has 30 bytes, and zeros fill it up to 0x766 = 1894. The full length matters:
// WantsAPictureThatCanBeRead cuts the file to 1000 bytes and expects it to be refused.
const std::string kBitmap =
    std::string("BM\x66\x07\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\x1E\0\0\0\xEC\xFF\xFF\xFF\x01\0\x18\0", 30) +
    std::string(0x766 - 30, '\0');

// Owns the folder with the picture files, which lasts as long as the object.
// KeepsItsPictureWhenTheFileIsGone depends on this and lets the object end early.
struct Label {
  // The stream is a temporary that closes at the end of its statement, so the file is complete
  // when its path is returned. Binary mode keeps line ends within the bytes as they are.
  std::wstring Write(const char* name, const std::string& bytes) const {
    std::ofstream(folder.path / name, std::ios::binary) << bytes;
    return folder.File(name);
  }
  // A block of 4 × 3 × 2, and two sketches with a picture each
  Lines Start() const {
    const std::wstring picture = L" | Corner = DoubleVect 1 1 | Width = Double 1.5 |; ";
    // A line that ends in n makes nodes called n + 1: the body of the block is 11.3, the first
    // picture 21.1 and the second 51.1. The second lies in a sketch of its own, 5 mm above the XY
    // plane.
    return {
        LR"(RQxBaseCreateRequest | Shape = String "Block" | Size = DoubleVect 4 3 2 | Position = Point3 0,0,0 |; 10)",
        L"RQxInsertPictureReq | File = String \"" + Write("logo.png", kPng) + L"\"" + picture + L"20",
        LR"(PlaneOffsetPlaneReq | Origin Plane = String "XY Plane" | Offset = String "5 mm" |; 30)",
        L"RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 40",
        L"RQxInsertPictureReq | File = String \"" + Write("sign.jpg", kJpeg) + L"\"" + picture + L"50"};
  }
  TestFolder folder;
};
// Lays the first picture on top of the block, which is 2 high around the origin and so ends at z =
// 1. The decal becomes node 61.1.
const std::wstring kCreate =
    L"Create Decal | Part = UloRef 1.1 | Picture Count = Int 1 | Picture0 = UloRef 21.1 | Body Node = UloRef 11.3"
    L" | Face = ENTITY @0,0,1 | If Wrap = Bool false | If Mask = Bool true | If Adjacent Faces = Bool false |; 60";

// Returns the first decal of the part, or a null reference if there is none.
UloRef<QNxDecalFeature> TheDecal(KVxPartDoc* document) {
  for (const UloRef<QNxFeature>& feature : document->GetPart()->GetAllFeatures()) {
    if (UloRef<QNxDecalFeature> decal(feature); decal) return decal;
  }
  return {};
}

// The nodes come sorted, so the picture from logo.png is first and the one from sign.jpg last. The
// tests rely on this with front() and back().
std::vector<UloRef<QNxPicture>> Pictures(KVxPartDoc* document) {
  QNxNodes nodes;
  EXPECT_OK(document->GetPart()->GetFragment()->GetAllNodesSorted(nodes));
  std::vector<UloRef<QNxPicture>> pictures;
  for (const UloRef<QNxNode>& node : nodes) {
    if (const UloRef<QNxPicture> picture(node); picture) pictures.push_back(picture);
  }
  return pictures;
}

// What a host draws on the face at the point: name and flags, or nothing
std::wstring Drawn(KVxPartDoc* document, const WrgPoint3d& point) {
  const UloRef<QNxDecalFeature> decal = TheDecal(document);
  // The mark is found by the node id of the decal, so the part must have a decal when this is
  // called.
  const zox::MarkValue* mark = zox::get_mark(FaceAt(document->GetPart()->GetBodies().front(), point), zox::Mark::Decal,
                                             std::to_wstring(decal->GetNodeId()));
  if (!mark) return {};
  std::wstring text = mark->text;
  // The first number is no flag and is skipped. The others follow the order of kCreate, which is
  // wrap, mask and adjacent faces, so its decal reads "logo no yes no".
  for (size_t i = 1; i < mark->numbers.size(); ++i) text += mark->numbers[i] != 0 ? L" yes" : L" no";
  return text;
}
}  // namespace

TEST(Decal, LiesOnItsFaceAndCanBeEdited) {
  const Label label;
  Part part;
  ASSERT_OK(Replay(part, label.Start()));
  ASSERT_OK(ReplayNext(kCreate));
  const UloRef<QNxDecalFeature> decal = TheDecal(part);
  ASSERT_TRUE(decal);
  EXPECT_EQ(decal->GetBrowserLabel(), L"Decal1");
  EXPECT_EQ(Drawn(part, {0, 0, 1}), L"logo no yes no");
  EXPECT_EQ(Drawn(part, {2, 0, 0}), L"");
  ExpectStored(part);

  // Changes the picture, the face and the wrapping in one request. The new face is the side of the
  // block at x = 4 / 2 = 2.
  const auto edit = [&](KVxPartDoc* document) {
    DecalData data(document->GetPart());
    data.SetDecalFeature(TheDecal(document));
    data.SetPicture(Pictures(document).back());
    data.SetFace(FaceAt(document->GetPart()->GetBodies().front(), {2, 0, 0}));
    data.SetIfDoWrap(true);
    return document->ProcessChangeRequest(new RQxEditDecalRequest(&data));
  };
  ExpectUndone(part, edit);
  ASSERT_OK(edit(part));
  // The old face must lose its mark, or the decal would be drawn in two places. The edit sets
  // neither the mask nor the adjacent faces, and they come out as no and yes, not as kCreate had
  // them.
  EXPECT_EQ(Drawn(part, {0, 0, 1}), L"");
  EXPECT_EQ(Drawn(part, {2, 0, 0}), L"sign yes no yes");
}

// Below its body, too
TEST(Decal, IsNotListedWhenItsClientFeatureHidesIt) {
  const Label label;
  Part part;
  ASSERT_OK(Replay(part, label.Start()));
  ASSERT_OK(ReplayNext(kCreate));
  // The decal has to be listed at first, otherwise its absence below would prove nothing.
  EXPECT_NE(ShownTree(part).find("Decal1"), std::string::npos);
  ASSERT_OK(
      ReplayNext(LR"(PartClientFeatureCreate | ClientId = String "a" | FeatureType = String "b" | )"
                 L"Elements = UloRefVect 61.1 | ElementVisibilities = BoolVect false | "
                 L"ElementEditabilities = BoolVect false | ConsumedNodes = UloRefVect  |; 70"));
  EXPECT_EQ(ShownTree(part).find("Decal1"), std::string::npos);
}

// Picked again on the body to which its own has been joined since, also on a face of both
TEST(Decal, StaysOnItsBody) {
  const Label label;
  // The split at the YZ plane makes the halves 56.11 and 56.12, and the decal goes on the second,
  // where x is negative. The join then puts both into 56.11. The side at x = -2 comes from one
  // half, while the top at (-1, 0, 1) has become a single face over both.
  for (const WrgPoint3d at : {WrgPoint3d{-2, 0, 0}, WrgPoint3d{-1, 0, 1}}) {
    Part part;
    ASSERT_OK(Replay(part, label.Start()));
    ASSERT_OK(
        ReplayNext(L"Create Split Feature | Split Method = Int 3 | Split Tool = Int 1 | Origin Work Plane = String "
                   L"\"YZ Plane\" | Split Blank Body = UloRef 11.3 |; 55"));
    const std::vector<UloRef<QNxBody>> halves = part->GetPart()->GetAllFeatures().back()->GetOutputBodies();
    ASSERT_OK(
        ReplayNext(L"Create Decal | Part = UloRef 1.1 | Picture Count = Int 1 | Picture0 = UloRef 21.1 | Body Node = "
                   L"UloRef 56.12 | Face = ENTITY @" +
                   InLine(at.x) + L",0," + InLine(at.z) +
                   L" | If Wrap = Bool false | If Mask = Bool true | If Adjacent Faces = Bool false |; 60"));
    ASSERT_OK(
        ReplayNext(L"Create Combine | Blank Body = UloRef 56.11 | Tool Bodies = UloRefVect 56.12 | Operation = Int 3 | "
                   L"Keep Tool Bodies = Bool false |; 70"));
    DecalData data(part->GetPart());
    data.SetDecalFeature(TheDecal(part));
    data.SetPicture(Pictures(part).front());
    // The joined solid is with halves[0], the blank body, so the face is picked there.
    data.SetFace(FaceAt(halves[0], at));
    // A face over both halves does not tell which of them was meant, but the picked point does.
    dynamic_cast<TQxSelection&>(*data.GetFaceSelectionSet()->Selections().front()).SetClosestPoint(at);
    ASSERT_OK(part->ProcessChangeRequest(new RQxEditDecalRequest(&data)));
    // Although the face was picked on halves[0], the decal has to stay with the half on which it
    // was created.
    EXPECT_EQ(TheDecal(part)->Body(QNxDecalState::kBody), halves[1]);
    EXPECT_TRUE(TheDecal(part)->IsHealthy());
  }
}

TEST(Decal, ReplaysAsRecorded) {
  const Label label;
  Part part;
  ASSERT_OK(Replay(part, label.Start()));
  ExpectReplays(part, [](KVxPartDoc* document) {
    DecalData data(document->GetPart());
    data.SetPicture(Pictures(document).front());
    data.SetFace(FaceAt(document->GetPart()->GetBodies().front(), {0, 0, 1}));
    return document->ProcessChangeRequest(new RQxCreateDecalRequest(&data));
  });
}

TEST(Decal, KeepsItsPictureWhenTheFileIsGone) {
  Part part;
  {
    // The inner scope ends the label, and its folder with it, before the decal is made. From then
    // on the picture has to come from the bytes that the part has stored.
    const Label label;
    ASSERT_OK(Replay(part, label.Start()));
  }
  ASSERT_OK(ReplayNext(kCreate));
  const UloRef<QNxPicture> picture = Pictures(part).front();
  EXPECT_EQ(std::string(picture->GetBytes().begin(), picture->GetBytes().end()), kPng);
  // Only the width of 1.5 was given. The height follows from the 30 × 20 pixels: 1.5 × 20 / 30 =
  // 1.
  EXPECT_NEAR(picture->GetSize().y, 1, 1e-12);
}

TEST(Decal, WantsAPictureThatCanBeRead) {
  const Label label;
  // The width comes as text, so that a case can pass a 0. Widening it character by character is
  // enough for digits.
  const auto insert = [&](const std::wstring& file, const char* width = "1") {
    return L"RQxInsertPictureReq | File = String \"" + file + L"\" | Corner = DoubleVect 0 0 | Width = Double " +
           std::wstring(width, width + strlen(width)) + L" |; 10";
  };
  Part part;
  // The whole bitmap is accepted, so the refusal of the shortened one below is due to the cut.
  EXPECT_OK(Replay(part, {insert(label.Write("a.bmp", kBitmap))}));
  // A missing file, a folder, text under the name of a picture, cut files and a width of 0 all end
  // with the same code. The text in text.bmp begins with BM, as a bitmap does, so a look at the
  // first two letters is not enough.
  ExpectRefused({}, {{insert(label.folder.File("missing.png")), 0xE04BF2C0},
                     {insert(label.folder.path.wstring()), 0xE04BF2C0},
                     {insert(label.Write("text.png", "no picture")), 0xE04BF2C0},
                     {insert(label.Write("text.bmp", "BMs are pictures, but this is a text about them.")), 0xE04BF2C0},
                     {insert(label.Write("cut.png", kPng.substr(0, 40))), 0xE04BF2C0},
                     {insert(label.Write("cut.jpg", kJpeg.substr(0, 22))), 0xE04BF2C0},
                     {insert(label.Write("cut.bmp", kBitmap.substr(0, 1000))), 0xE04BF2C0},
                     {insert(label.Write("flat.png", kPng), "0"), 0xE04BF2C0}});
  std::wstring none = kCreate;
  // Replaces the 4 characters of 21.1, so that the line refers to no picture. That is refused with
  // a code of its own.
  none.replace(none.find(L"21.1"), 4, L"0.0");
  ExpectRefused(label.Start(), {{none, 0xE04B402C}});
}

namespace {
struct RandomDecal : RandomSteps {
  using RandomSteps::RandomSteps;

  // Runs three requests, each of which needs what the one before has made: a sketch, a picture in
  // it and the decal. The smart pointers keep the first two alive after Do, so that their results
  // can be fetched.
  void Decorate() {
    // Being static, the label keeps its folder when the step returns. It is declared before the
    // path because it writes the file.
    static const Label label;  // a replay reads the file again
    static const std::wstring file = label.Write("logo.png", kPng);
    const SmartPtr<RQxSketchOnWorkplaneReq> sketch = new RQxSketchOnWorkplaneReq(part_->GetPart(), AnyPlane());
    Do(sketch);
    const SmartPtr<RQxInsertPictureReq> picture = new RQxInsertPictureReq(sketch->GetSketch(), file, {0, 0}, 1);
    Do(picture);
    DecalData data(part_->GetPart());
    data.SetPicture(picture->GetPicture());
    Choose(data);
    Do(new RQxCreateDecalRequest(&data));
  }

  // Gives a decal of the part another face and other flags. The picture is any that the part has,
  // perhaps the one that the decal shows already.
  void EditDecal() {
    DecalData data(part_->GetPart());
    data.SetDecalFeature(UloRef<QNxDecalFeature>(AnyFeature(QNxDecal::g_guid)));
    data.SetPicture(Any(Pictures(part_)));
    Choose(data);
    Do(new RQxEditDecalRequest(&data));
  }

 private:
  // Shared by both steps. The mask stays as DecalData has it.
  void Choose(DecalData& data) {
    data.SetFace(AnyFace(AnyBody()));
    data.SetIfDoWrap(Below(2));
    data.SetIfExtendToAdjacentFaces(Below(2));
  }
};
const RandomStep kRandom[] = {{"decal", 2, &RandomDecal::Decorate}, {"edit decal", 1, &RandomDecal::EditDecal}};
}  // namespace
