/*
 * Runs the host program in a shell and checks what it prints, its exit code and the files it
 * leaves. A test writes small transcripts into its folder, chains actions such as new, replay,
 * set, save and show in one call, and searches the output. Actions of a call work on the same
 * document one after the other; what a later call needs must be saved to a file in between. Exit
 * code 1 stands for something refused, 2 for work that was done although a feature could not be
 * computed or a file not brought up to date.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "Request/Promote/PromoteRequest.h"
#include "gz/GZxTranscriptMgr.h"
#include "gz/SVxUtil.h"
#include "hwx/HWxPath.h"
#include "hwx/HWxText.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxPart.h"
#include "support/AssemblyFixture.h"
#include "support/Examples.h"
#include "support/Lines.h"
#include "support/Ok.h"
#include "support/PartFixture.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloSegment.h"

// The host program as a user calls it.
namespace {
struct HostProgram : testing::Test {
  // What it printed, errors too. Shell commands may come before.
  std::string Run(const std::string& actions, int exitCode = 0, const std::string& before = "") {
    // The host program is expected beside the test program, wherever the tests are started from.
    const std::filesystem::path tests = std::filesystem::read_symlink("/proc/self/exe");
    // What comes before runs in the test's folder and must bring its own separator, such as "&& "
    // or "; ".
    const std::string command =
        "cd " + files.path.string() + " && " + before + (tests.parent_path() / "kelvo-host").string();
    FILE* program = popen((command + ' ' + actions + " 2>&1").c_str(), "r");
    std::string printed;
    // An int tells the end from a byte of 255. Reading to the end before pclose keeps the program
    // from waiting on a full pipe.
    for (int c; (c = std::fgetc(program)) != EOF;) printed += static_cast<char>(c);
    const int status = pclose(program);
    // An end by a signal counts as -1, which no test expects, so a crash never passes for a
    // refusal. The output goes into the message, as it mostly tells the cause.
    EXPECT_EQ(WIFEXITED(status) ? WEXITSTATUS(status) : -1, exitCode) << actions << '\n' << printed;
    return printed;
  }
  // The stream is a temporary, so the file is closed and complete before the next statement runs
  // the program.
  void Write(const char* name, const std::string& text) { std::ofstream(files.path / name) << text; }
  // A file that isn't there reads as empty text.
  std::string Read(const char* name) {
    std::ostringstream text;
    text << std::ifstream(files.path / name).rdbuf();
    return text.str();
  }

  // By which a line names a row, as `show` prints it
  static std::string Reference(const std::string& shown, const std::string& label) {
    // The space after the label keeps Solid1 from finding Solid10. From the first quote on, the
    // rest of the line is the reference, such as "KvRVSegment":3. A label that is missing makes
    // both searches fail, and the check tells it.
    const std::size_t row = shown.find(label + ' '), reference = shown.find('"', row);
    EXPECT_NE(reference, std::string::npos) << label << '\n' << shown;
    return reference == std::string::npos ? "" : shown.substr(reference, shown.find('\n', reference) - reference);
  }

  TestFolder files;
};
const std::string kSheet =
    "Build 180039000\n"
    "[{}#1] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 8 0.2 5 |; 10\n"
    "[{}#1] DYxFlatPatternCreateReq |; 13\n";
}  // namespace

TEST_F(HostProgram, UndoesTheLastActionOnly) {
  Write("sheet.txt", kSheet);
  const std::string folded = Run("new replay sheet.txt show");
  // Shows that switch changes the output at all; otherwise the comparison after undo would prove
  // nothing.
  EXPECT_NE(Run("new replay sheet.txt switch show"), folded);
  EXPECT_EQ(Run("new replay sheet.txt switch undo show"), folded);
}

TEST_F(HostProgram, SetsParameters) {
  Write("plane.txt",
        "Build 180039000\n"
        "[{}#1] PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"up = 1 cm\" |; 10\n");
  // The parameter got its name from the line itself, by "up = 1 cm". Both the expression and its
  // value must be shown. Single quotes keep the shell from splitting it or expanding the star.
  EXPECT_NE(Run("new replay plane.txt set up '5 mm * 3' show").find("up = 5 mm * 3 = 15 mm"), std::string::npos);
  EXPECT_NE(Run("new replay plane.txt set down '5 mm'", 1).find("no parameter \"down\""), std::string::npos);
}

TEST_F(HostProgram, NamesTheEndOfThePartForLinesThatMoveIt) {
  const std::string block = "RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 1 ";
  Write("roll.txt", "Build 180039000\n[{}] " + block + "1 |; 10\n[{}] " + block +
                        "2 |; 20\n"
                        "[{}] RQxDoBrowserReorderSurgery | Part = UloRef \"KvRVSegment\":0 | "
                        "First = UloRef \"KvRVSegment\":3 | Last = UloRef \"KvRVSegment\":3 | "
                        "Anchor = UloRef 11.2 | Location = Int 1 |; 30\n");
  const std::string shown = Run("new replay roll.txt show");
  EXPECT_NE(shown.find("End of Part                         \"KvRVSegment\":3"), std::string::npos) << shown;
  EXPECT_NE(shown.find("volume  1000 "), std::string::npos) << shown;
  EXPECT_EQ(shown.find("volume  2000 "), std::string::npos) << shown;
}

TEST_F(HostProgram, TellsWhatASuppressedFeatureTakesAlong) {
  Write("off.txt",
        "Build 180039000\n"
        "[{}] RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10\n"
        "[{}] NFxProfileCreateReq |; 20\n"
        "[{}] Create Extrusion | Profile = UloRef 21.1 | Distance = String \"1 cm\" | Operation = Int 1 |; 30\n"
        "[{}] Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @4,2,1 | Radius0 = String \"2 mm\" |; 40\n"
        "[{}] Create Extrusion | Profile = UloRef 21.1 | Distance = String \"5 mm\" | Operation = Int 2 | "
        "Bodies = UloRefVect 31.2 |; 50\n"
        "[{}] Suppress Feature | Feature Set = UloRefVect 31.1 |; 60\n");
  // Suppressing Extrusion1 takes the fillet on its edge along. Extrusion2 works on the body 31.2,
  // which is gone then, so it fails and the exit code is 2.
  const std::string shown = Run("new replay off.txt show", 2), warning = "Extrusion2 can no longer be computed";
  EXPECT_NE(shown.find("Fillet1  [suppressed with"), std::string::npos) << shown;
  const std::size_t told = shown.find(warning);
  ASSERT_NE(told, std::string::npos) << shown;
  // The warning must come once, not again for a later step.
  EXPECT_EQ(shown.find(warning, told + 1), std::string::npos) << shown;
}

TEST_F(HostProgram, TellsHowPicksWereFound) {
  Write("picks.txt",
        "Build 180039000\n"
        "[{}] RQxPolylineReq | Points = DoubleVect 0 0 4 0 4 4 0 4 0 0 |; 10\n"
        "[{}] NFxProfileCreateReq |; 20\n"
        "[{}] Create Extrusion | Profile = UloRef 21.1 | Distance = String \"1 cm\" | Operation = Int 1 |; 30\n"
        "[{}] Create Fillet | Radii = Int 1 | Edges0 = ENTITYVect @4,2,1 | Radius0 = String \"2 mm\" |; 40\n");
  // The extrusion grows from 1 cm to 2 cm, so the edge picked at 4,2,1 now has its middle at
  // 4,2,2. The point no longer fits, and the name has to find the edge.
  const std::string shown = Run("new replay picks.txt set d0 '2 cm' picks Fillet1");
  for (const char* line : {"edge of Solid1 @4,2,2\n", "found by its name\n", "named edge between (((Extrusion1, "}) {
    EXPECT_NE(shown.find(line), std::string::npos) << line << '\n' << shown;
  }
  EXPECT_NE(Run("new picks Fillet1", 1).find("Fillet1 is not there"), std::string::npos);
}

// The walls of a shell are made without the fillets of the body if it has any, else in the next way.
TEST_F(HostProgram, TellsWhatWasTriedInVain) {
  const std::string tray = " replay " + (ExamplesFolder() / "tray.txt").string();
  EXPECT_NE(Run("new tries" + tray).find("Create Shell: tried: error 0x"), std::string::npos);
  // Without tries the same part prints nothing: an attempt in vain is no error when another way
  // works.
  EXPECT_EQ(Run("new" + tray), "");
}

TEST_F(HostProgram, MakesAnAssemblyOfTheExamplesAndASimplePartOfIt) {
  // A folder with a space and a letter outside ASCII, so that the paths are tested in the shell,
  // in the program and in the saved files.
  const std::string there = "cd 'Entwürfe 1' && ";
  std::filesystem::create_directories(files.path / "Entwürfe 1/build/parts");
  const std::string examples = ExamplesFolder().string() + '/';
  for (const std::string name : {"foot", "cover"}) {
    Run("new replay " + examples + name + ".txt save build/parts/" + name + ".vqe", 0, there);
  }
  const std::string assembly = "build/parts/stand.vqa";
  const std::string shown = Run("replay " + examples + "assemblies/stand.txt save " + assembly + " show", 0, there);
  EXPECT_NE(shown.find("foot.vqe  (63.33"), std::string::npos) << shown << "the second one is turned";
  // The assembly read back from its file must print exactly what it did when it was made, places
  // of the parts included.
  EXPECT_EQ(Run("open " + assembly + " show", 0, there), shown);
  const std::string simple = Run("new replay " + examples + "shrink-wraps/stand.txt show", 0, there);
  EXPECT_NE(simple.find("foot:2"), std::string::npos) << simple;
  EXPECT_NE(simple.find("volume  72000 "), std::string::npos) << "the cover without its holes";
}

TEST_F(HostProgram, SaysWhatIsWrongWithAFile) {
  EXPECT_NE(Run("new replay missing.txt", 1).find("could not be opened"), std::string::npos);
  // The shell turns \351 into the single byte 0xE9, which cannot stand before a full stop in
  // UTF-8.
  EXPECT_NE(Run("new save $(printf 'caf\\351.vqe')", 1).find("not in UTF-8"), std::string::npos);
  // None of the refused calls may leave a file behind, not even an empty one.
  EXPECT_TRUE(std::filesystem::is_empty(files.path));
}

TEST_F(HostProgram, SaysWhatADamagedPartHasLost) {
  // Takes one root out of a segment of a new part, saves it and has the program open it. The part
  // is made anew for each call, so one damage doesn't add to the other.
  const auto show = [&](const wchar_t* segment, uint16_t root, int exitCode) {
    Part part;
    part->GetUloDb()->FindSegment(segment)->SetRoot(root, UloRefBase());
    EXPECT_OK(part->GetUloDb()->Save(part.File()));
    return Run("open " + HWxText::ToUtf8(part.File()) + " show", exitCode);
  };
  EXPECT_NE(show(L"KvRVSegment", 0, 1).find("damaged"), std::string::npos);
  // Lost units are only told and the part still opens, with exit code 0, whereas the root taken
  // out above makes it unreadable.
  const std::string withoutUnits = show(L"KvAppSegment", 1, 0);
  EXPECT_NE(withoutUnits.find("lost its units"), std::string::npos) << withoutUnits;
  EXPECT_NE(withoutUnits.find("0 kg"), std::string::npos) << withoutUnits;
}

TEST_F(HostProgram, ReplacesNoFileOfAnotherKind) {
  Write("sheet.txt", kSheet);
  Write("notes", "no transcript");
  Run("new replay sheet.txt save part.vqe");
  const std::string part = Read("part.vqe");
  // Save must spare a transcript and a plain text, record a plain text and a part. The contents
  // are compared below, since a file could be emptied before the refusal is told.
  for (const char* actions : {"new save sheet.txt", "new save notes", "new record notes", "new record part.vqe"}) {
    EXPECT_NE(Run(actions, 1).find("another kind"), std::string::npos) << actions;
  }
  EXPECT_EQ(Read("sheet.txt"), kSheet);
  EXPECT_EQ(Read("notes"), "no transcript");
  EXPECT_EQ(Read("part.vqe"), part);
}

TEST_F(HostProgram, RecordsOntoTheTranscriptThatItReplays) {
  Write("sheet.txt", kSheet);
  // The transcript has to be read in full before the recording replaces it, as both are the same
  // file.
  const std::string shown = Run("new record sheet.txt replay sheet.txt show");
  // The recorded text differs from what was written by hand, but the next line shows that it makes
  // the same part.
  EXPECT_NE(Read("sheet.txt"), kSheet);
  EXPECT_EQ(Run("new replay sheet.txt show"), shown);
  const std::string recorded = Read("sheet.txt");
  // The misspelt name is meant: the action fails, so there is nothing to record and the old
  // transcript must stay.
  Run("new record sheet.txt set widht 3", 1);
  EXPECT_EQ(Read("sheet.txt"), recorded) << "nothing was done";
}

TEST_F(HostProgram, KeepsWhatOthersRecord) {
  Write("sheet.txt", kSheet);
  // A leftover with the name of a running recording must neither stop a new one nor be
  // overwritten.
  Write("new.txt.recording", "left by a program that was killed");
  Run("new record new.txt replay sheet.txt");
  EXPECT_EQ(Read("new.txt.recording"), "left by a program that was killed");
  EXPECT_TRUE(Read("new.txt").starts_with("Build "));
  std::filesystem::remove(files.path / "new.txt.recording");
  GZxTranscriptMgr& transcript = *SVxUtil::GetTranscriptMgr();
  // Here the test's own process holds the recording, so the host program meets one that is really
  // going on. The leftover was removed before, so that it can't be the reason for the refusal.
  ASSERT_OK(transcript.StartRecording(files.File("new.txt")));
  EXPECT_NE(Run("new record new.txt", 1).find("Another program records"), std::string::npos);
  EXPECT_TRUE(transcript.StopRecording());
}

TEST_F(HostProgram, TellsWhenFilesCannotGrow) {
  Write("sheet.txt", kSheet);
  Run("new replay sheet.txt save part.vqe");
  // The limit holds for files, not for the pipe that carries the output. Writing past it raises
  // SIGXFSZ, which ends a process by default; exit code 1 and the message show that the program
  // told the failure itself.
  EXPECT_NE(Run("open part.vqe save copy.vqe", 1, "ulimit -f 8; ").find("cannot be written"), std::string::npos);
  const std::string cut = "Build 180039000\n" + std::string(3000, '#');
  Write("old.txt", cut);
  EXPECT_NE(Run("new record old.txt replay sheet.txt", 1, "ulimit -f 0; ").find("could not be written"),
            std::string::npos);
  // With a limit of 0 nothing can be written, and the old transcript must survive in full.
  EXPECT_EQ(Read("old.txt"), cut);
}

// What was made elsewhere is changed by a line written by hand, with a reference that `show` prints.
TEST_F(HostProgram, ShowsReferencesForLinesWrittenByHand) {
  Write("block.txt",
        "Build 180039000\n[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 |;\n");
  const std::string shown = Run("new replay block.txt save part.vqe show");
  // The second transcript has no line that made the block, so it can't say 11.3. It needs the
  // reference that show prints for the body.
  const std::string body = Reference(shown, "Solid1");
  Write("shell.txt",
        "Build 180039000\n# open at the top\n[{}] Create Shell | Thickness = String \"1 mm\" | Type = Int 0 | "
        "Blank bodies = UloRefVect " +
            body + " | RemovedFaces = ENTITYVect @0,0,0.5 |;\n");
  const std::string hollow = Run("open part.vqe replay shell.txt show");
  // The block is 40 x 20 x 10 mm, or 8000 mm^3. Walls of 1 mm and an open top leave a hollow of 38
  // x 18 x 9 = 6156, and 8000 - 6156 = 1844. The block is centred, so its top is at z = 0.5 cm.
  EXPECT_NE(hollow.find("volume  1844 mm^3"), std::string::npos) << hollow;
}

TEST_F(HostProgram, ShowsWhichLinesMadeWhat) {
  Write("block.txt",
        "Build 180039000\n[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 |; 10\n"
        "[{}] Create Shell | Thickness = String \"1 mm\" | Type = Int 0 | Blank bodies = UloRefVect 11.1 | "
        "RemovedFaces = ENTITYVect @0,0,0.5 |;\n");
  // The shell names 11.1, which is not the body, so the replay fails with 1. Show still runs and
  // tells that the body is 11.3, which is what the author of the line has to know.
  const std::string shown = Run("new replay block.txt show", 1);
  EXPECT_NE(shown.find("11.3    \"KvRVSegment\":5"), std::string::npos) << shown;
}

TEST_F(HostProgram, TellsWhatALineCanHave) {
  EXPECT_NE(Run("help requests").find("\n  Create Shell "), std::string::npos);
  const std::string shell = Run("help 'Create Shell'");
  // The space after a key makes sure that it is the whole name and not the beginning of a longer
  // one.
  for (const char* key : {"Thickness ", "RemovedFaces ", "OverrideThicknesses_1 "}) {
    EXPECT_NE(shell.find(key), std::string::npos) << shell;
  }
  const std::string hole = Run("help 'Create Hole'");
  for (const char* text : {"7 to a face", "2 countersink", "End Face ", "Mouth Angle "}) {
    EXPECT_NE(hole.find(text), std::string::npos) << hole;
  }
  const std::string loft = Run("help 'Create Loft'");
  for (const char* key : {"Profile0", "TangentType0", "Guide0", "LoftType", "AreaLoftPoints"}) {
    EXPECT_NE(loft.find(key), std::string::npos) << loft;
  }
  EXPECT_NE(Run("help RQxBaseCreateRequest").find("Size "), std::string::npos) << "which only some lines have";
  Run("help 'Read Extrusion'");  // which only programs make
  Run("help Undo");
  EXPECT_NE(Run("help 'Create Shel'", 1).find("no request"), std::string::npos);
}

// What a line says and nobody reads would be missing in a part that counts as done.
TEST_F(HostProgram, LeavesNothingOutThatALineSays) {
  // Four lines including the first, so the line under test is the fifth, as the check on
  // "part.txt:5: " expects. A case that holds a line break still has its fault in that line.
  const std::string start =
      "Build 180039000\n"
      "[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 |; 10\n"
      "[{}] RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20\n"
      "[{}] RQxPointReq | Position = DoubleVect 1 0 |; 30\n";
  const std::string hole = "Create Hole | Points = UloRefVect 31.1 | Extent = Int 3 | Diameter = String ";
  // The block reaches from -2,-1,-0.5 to 2,1,0.5. A pick at the first of these points hits a
  // corner where 3 edges meet, and one at 7,8,9 hits nothing.
  const std::string edges = "Create Fillet | Radii = Int 1 | Radius0 = String \"1 mm\" | Edges0 = ENTITYVect ";
  const std::string plane = "PlaneOffsetPlaneReq | Offset = String \"10 mm\" | Origin Plane = String ";
  // Pairs of a line and a piece of the message that it must cause. Most lines are right but for
  // one thing, so that the message can only be about that.
  const std::pair<std::string, const char*> cases[] = {
      {hole + "\"4 mm\" | Dept = String \"5 mm\"", "Create Hole has no value named Dept"},
      {hole + "\"4 mm\" | Mouth Depth = String \"2 mm\"", "Mouth Depth is not used with Form 0"},
      {hole + "\"4 mm\" | form = Int 1 | Mouth Depth = String \"2 mm\"", "Create Hole has no value named form"},
      {hole + "\"4 mm\" | Diameter = String \"5 mm\"", "Diameter stands twice"},
      {hole + "\"4 mm\" | Bodies = UloRefVect 11.1", "is only what a feature is made from"},
      {hole + "\"4 deg\"", "\"4 deg\" is an angle, where a length is needed"},
      {hole + "\"round = 4 mm\"", "\"round\" cannot be the name"},
      {hole + "\"4 mm\" | Form = Int 7", "Form = 7 is none of these: 0 plain"},
      {"FeatureProperties | FP_Feature = UloRef 11.2 | FP_Supress = Int 0 | FP_FeatureName = String \"Block\"",
       "FP_FeatureName has an effect only with FP_ValidateFeatureName true"},
      {edges + "@-2,-1,-0.5", "3 edges meet at -2,-1,-0.5"},
      {edges + "@7,8,9", "at 7,8,9"},
      {edges + "@0, 1, 0.5", "ENTITYVect @4,2.5,2"},
      {plane + "\"XY\"", "XZ Plane"},
      {"Create Extrusion | Profile = UloRef 31.1 | Distance = String \"1 mm\" | Operation = Int 5", "is none of these"},
      {"Create Shell | Thickness = String \"1 mm\" | Type = Int 0 | RemovedFaces = ENTITYVect | "
       "OverrideFaceCounts = IntVect 2 | OverrideFaces = ENTITYVect @0,0,0.5",
       "OverrideFaceCounts = IntVect 2"},
      {"RQxPointReq | Position = DoubleVect 0 0 |; 30\n[{}] Undo", "30 is the number of an earlier line"},
      {"Make Part | TargetPartFileName = String \"other\"", "that was saved"},
      {"RQxCurve3dReq | Shape = String \"Lines\" | Points = Point3Vect 2,0,0 0,0,0 | Turns = Double 3",
       "Turns has an effect only with Shape Helix"},
      {"RQxCurve3dReq | Shape = String \"Line\" | Points = Point3Vect 2,0,0 0,0,0",
       "Points, Lines, Arc, Circle, Spline, Helix"},
      {"Edit Extrusion | Feature = UloRef 11.2 | Distance = String \"1 mm\"", "Edit Extrusion does not change Base1"},
      {"ShrinkWrapReq | Holes = Bool true", "Assembly = String \"stack.vqa\""},
      {"ShrinkWrapReq | Assembly = String \"a\" | Holes = Bool true | Holes From = Double 3 | Holes To = Double 1",
       "Holes from 3 to 1 cannot be used"},
      {"ShrinkWrapReq | Assembly = String \"a\" | Excluded Occurrence0 = Uint32Vect 2", "not used with Excluded 0. "},
      {"ShrinkWrapReq | Assembly = String \"a\" | Visibility = Double 500", "Visibility = 500"},
  };
  for (const auto& [line, text] : cases) {
    Write("part.txt", start + "[{}] " + line + " |; 40\n");
    const std::string told = Run("new replay part.txt", 1);
    EXPECT_TRUE(told.starts_with("part.txt:5: ")) << told;
    // Checks two things at once: a text that is missing gives npos, which is not below the place
    // of the line break, and one that comes after the first line fails as well.
    EXPECT_LT(told.find(text), told.find('\n')) << "the cause comes first\n" << told;
  }
}

// The rows of its steps are hidden.
TEST_F(HostProgram, MarksAPartitionWhosePostsCanNotBeMade) {
  Write("part.txt",
        "Build 180039000\n"
        "[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 |; 10\n"
        "[{}] Create Partition | Body = UloRef 11.3 | Origin Plane = String \"XY Plane\" | Offset = String \"0 mm\" | "
        "Points = Point3Vect 0,0,0 | Diameter = String \"4 mm\" | Depth = String \"deep = 2 mm\" |; 20\n");
  // Show puts what is wrong with a feature in brackets after its name. The sound partition must
  // have none, or the check after it would prove nothing.
  EXPECT_EQ(Run("new replay part.txt show").find("Partition1  ["), std::string::npos);
  EXPECT_NE(Run("new replay part.txt set deep '0 mm' show", 2).find("Partition1  [The distance"), std::string::npos);
}

// Recorded lines of earlier releases may have keys that nobody reads any more; people copy the first line from
// anywhere.
TEST_F(HostProgram, ReadsLinesWrittenByHandCloselyInAnyVersion) {
  const std::string block =
      "RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 | Colour = Int 1 |;\n";
  // The two files differ in the #1 alone. The key Colour is passed over in the recorded line and
  // refused in the other, though both name the same older build.
  Write("recorded.txt", "Build 170030000\n[{}#1] " + block);
  Write("written.txt", "Build 170030000\n[{}] " + block);
  EXPECT_EQ(Run("new replay recorded.txt"), "");
  EXPECT_NE(Run("new replay written.txt", 1).find("no value named Colour"), std::string::npos);
}

TEST_F(HostProgram, GoesOnWithThePartThatALineHasMade) {
  Write("sheet.txt", kSheet);
  Write("derive.txt",
        "Build 180039000\n[{}] Undo |;\n[{}] Redo |;\n[{}] Make Part | TargetPartFileName = String \"copy\" |;\n"
        "[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 2 3 |;\n");
  // Make Part needs a source that was saved, hence the save before the second replay. The block
  // after it goes into the new part: 1 x 2 x 3 cm are 6000 mm^3.
  const std::string shown = Run("new replay sheet.txt save sheet.vqe replay derive.txt show");
  EXPECT_NE(shown.find("volume  6000 mm^3"), std::string::npos) << shown;
}

TEST_F(HostProgram, LeavesOutOnlyWhatTheSourceHas) {
  Write("sheet.txt", kSheet);
  Run("new replay sheet.txt save sheet.vqe");
  for (const std::string choice : {"Derive Not = UloRefVect 99.1", "Derive No New = IntVect 99"}) {
    Write("derive.txt", "Build 180039000\n[{}] Make Part | TargetPartFileName = String \"copy\" | " + choice + " |;\n");
    // "Derive No" is what both keys begin with, so one search serves for both cases.
    EXPECT_NE(Run("open sheet.vqe replay derive.txt", 1).find("Derive No"), std::string::npos);
  }
}

TEST_F(HostProgram, TellsWhenASourceHasChangedOrIsMissing) {
  const std::string changed = "sheet.vqe  [The source has changed.";
  Write("sheet.txt", kSheet);
  Write("more.txt",
        "Build 180039000\n[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 1 1 1 |;\n");
  Write("derive.txt", "Build 180039000\n[{}] Make Part | TargetPartFileName = String \"copy\" |;\n");
  Write("update.txt", "Build 180039000\n[{}] Update Derived Parts |;\n");
  Run("new replay sheet.txt save sheet.vqe replay derive.txt save copy.vqe");
  EXPECT_EQ(Run("open copy.vqe show").find(changed), std::string::npos);
  // The source changes in a call of its own, so the copy can learn of it only from the file when
  // it is opened next.
  Run("open sheet.vqe replay more.txt save sheet.vqe");
  EXPECT_NE(Run("open copy.vqe show").find(changed), std::string::npos);
  // The update is not saved, so copy.vqe still has the old state when the source is removed below.
  EXPECT_EQ(Run("open copy.vqe replay update.txt show").find(changed), std::string::npos);
  std::filesystem::remove(files.path / "sheet.vqe");
  // A missing source doesn't keep the copy from being saved: the call ends with 2, and the one
  // after it opens and saves the file without complaint.
  EXPECT_NE(Run("open copy.vqe replay update.txt save copy.vqe", 2).find("sheet.vqe stays as it is"),
            std::string::npos);
  Run("open copy.vqe save copy.vqe");
}

TEST_F(HostProgram, TellsWhenAPartOfAnAssemblyIsNotSaved) {
  Part source, target;
  Assembly assembly;
  ASSERT_OK(Replay(source, {L"RQxPolylineReq | Points = DoubleVect 0 0 2 0 2 2 0 0 |; 10", L"NFxProfileCreateReq |; 11",
                            L"Create Extrusion | Profile = UloRef 12.1 | Distance = String \"height = 1 cm\" | "
                            L"Operation = Int 1 |; 12"}));
  // Both parts need a file before they are inserted, since the assembly takes them by their paths.
  source.Save(), target.Save();
  const auto insert = [&](const Part& part) {
    const QNxPassiveOccPath path(std::vector{assembly.Insert(part.File())->GetNodeId()});
    return PromoteData::Occurrence{assembly->GetAssembly(), path};
  };
  const PromoteData::Occurrence from = insert(source), into = insert(target);
  PromoteData data(target->GetPart());
  data.SetTargetOccurrence(into);
  const UloRef<QNxBody> body = source->GetPart()->GetBodies().front();
  data.AddQNxBodyTransf(body, {});
  data.AddBodyOccurrence(body, from);
  using enum PromoteData::EOption;
  // The body is promoted from one part into the other with a link that stays, so a change of the
  // source later changes the target as well.
  data.Set(E_Promote | E_CrossPart | E_KeepOriginal | E_Associative);
  ASSERT_OK(target->ProcessChangeRequest(new RQxPromoteOrStitchCmdRequest(&data, nullptr, false, false)));
  target.Save(), assembly.Save();
  // Closed here because from now on the host program works on the files.
  target.Close(), assembly.Close(), source.Close();

  const std::string sourceFile = HWxText::ToUtf8(source.File()), file = HWxText::ToUtf8(assembly.File());
  Run("open " + sourceFile + " set height 20 save " + sourceFile);
  Write("more.txt", "Build 180039000\n[{}] Insert Component | File = String \"" + sourceFile + "\" |;\n");
  // The source is higher now, so opening the assembly changes the target, whose file can't be
  // written. The rest must still be saved, with exit code 2 and the name of the part that was left
  // out.
  std::filesystem::permissions(HWxPath::OnDisk(target.File()), std::filesystem::perms(0444));
  const std::string said = Run("open " + file + " replay more.txt save " + file + " show", 2);
  EXPECT_NE(said.find("saved without the changes to part.vqe"), std::string::npos) << said;
}

// What was not read any more has its usual value, which may be none.
TEST_F(HostProgram, TellsOnlyWhatALineLacks) {
  for (const char* line : {"FeatureProperties | FP_Feature = UloRef 11.2 | FP_FeatureName = String \"Block\"",
                           "ShrinkWrapReq | Assembly = String \"a\" | Holes = Bool true | Holes From = Double 3"}) {
    Write(
        "part.txt",
        "Build 180039000\n[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 |; 10\n[{}] " +
            std::string(line) + " |;\n");
    const std::string told = Run("new replay part.txt", 1);
    EXPECT_NE(told.find("The line needs"), std::string::npos) << told;
    // The first line break must be the last character: one message and nothing after it. Output
    // without a line break fails too, since npos + 1 is 0.
    EXPECT_EQ(told.find('\n') + 1, told.size()) << told;
  }
}

TEST_F(HostProgram, SimpleFeaturesHaveShortLines) {
  const std::string start =
      "Build 180039000\n"
      "[{}] RQxPolylineReq | Points = DoubleVect 1 0 2 0 2 1 1 1 1 0 |; 10\n[{}] NFxProfileCreateReq |; 20\n"
      "[{}] PlaneOffsetPlaneReq | Origin Plane = String \"XY Plane\" | Offset = String \"3 cm\" |; 30\n"
      "[{}] RQxSketchOnWorkplaneReq | Plane = UloRef 31.1 |; 40\n"
      "[{}] RQxPolylineReq | Points = DoubleVect 1 0 2 0 2 1 1 1 1 0 |; 50\n[{}] NFxProfileCreateReq |; 60\n";
  // The profile is a square of 1 cm^2 whose middle is 1.5 cm from the Y axis. Between two planes 3
  // cm apart it makes 3000 mm^3, and one turn about the axis makes 2 pi * 1.5 = 9.424778 cm^3.
  const std::pair<const char*, const char*> cases[] = {
      {"Create Loft | Operation = Int 1 | Closed = Int 0 | NumSections = Int 2 | Profile0 = UloRef 21.1 | "
       "Profile1 = UloRef 61.1",
       "volume  3000 mm^3"},
      {"Create Coil | Operation = Int 1 | Profile = UloRef 21.1 | Origin Axis = String \"Y Axis\" | Type = Int 0 | "
       "Pitch = String \"2 cm\" | Revolutions = String \"1\"",
       "volume  9424.7779"}};
  for (const auto& [line, text] : cases) {
    Write("part.txt", start + "[{}] " + line + " |;\n");
    const std::string shown = Run("new replay part.txt show");
    EXPECT_NE(shown.find(text), std::string::npos) << shown;
  }
}

TEST_F(HostProgram, SaysWhichFeaturesCannotBeComputed) {
  Write("hole.txt",
        "Build 180039000\n"
        "[{}] RQxBaseCreateRequest | Shape = String \"Block\" | Size = DoubleVect 4 2 1 |; 10\n"
        "[{}] RQxSketchOnWorkplaneReq | Origin Plane = String \"XY Plane\" |; 20\n"
        "[{}] RQxPointReq | Position = DoubleVect 1 0 |; 30\n"
        "[{}] Create Hole | Points = UloRefVect 31.1 | Diameter = String \"bore = 4 mm\" | Extent = Int 3 |; 40\n");
  // The part is saved although its hole fails, so that the last call can open it and mend it with
  // a new diameter.
  EXPECT_NE(Run("new replay hole.txt set bore 0 save part.vqe", 2).find("Hole1"), std::string::npos);
  // What could be undone is not kept in the file, so a part that was just opened has nothing to go
  // back to.
  EXPECT_NE(Run("open part.vqe undo set bore 0", 1).find("nothing to undo"), std::string::npos);
  Run("open part.vqe set bore '2 mm'");
}

TEST_F(HostProgram, AnEditSaysOnlyWhatIsToChange) {
  const std::string examples = ExamplesFolder().string() + '/';
  // The first four edits name the feature and no value, so they must leave the bodies as they
  // were. The last one gives a new thickness, and the parameter must keep its name, wall.
  const struct {
    std::string example, label, request, value, shown;
  } cases[] = {{"hopper", "Loft1", "Edit Loft", "", ""},
               {"bottle", "Thread1", "Edit Thread", "", ""},
               {"halves", "Split1", "Edit Split", "", ""},
               {"bracket", "Move Bodies1", "Edit Move Bodies Data", "", ""},
               {"tray", "Shell1", "Edit Shell Data", " | Thickness = String \"4 mm\"", "wall = 4 mm"}};
  for (const auto& test : cases) {
    const std::string shown = Run("new replay " + examples + test.example + ".txt save part.vqe show");
    Write("edit.txt", "Build 180039000\n[{}] " + test.request + " | Feature = UloRef " + Reference(shown, test.label) +
                          test.value + " |;\n");
    const std::string edited = Run("open part.vqe replay edit.txt show");
    // Compares from the list of bodies on, as the rows above it may differ after an edit. If there
    // is no such list, substr throws and the test fails.
    const auto bodies = [](const std::string& text) { return text.substr(text.find("\nBodies")); };
    if (test.value.empty()) {
      EXPECT_EQ(bodies(edited), bodies(shown)) << test.label;
    } else {
      EXPECT_NE(edited.find(test.shown), std::string::npos) << edited;
    }
  }
}

TEST_F(HostProgram, ReadsNoDeviceThatNeverEnds) {
  EXPECT_NE(Run("new replay /dev/zero", 1).find("not a transcript"), std::string::npos);
  // A pipe that nobody writes to would block whoever opens it to read, so the program has to look
  // at the kind of file first. A mistake here shows as a test that hangs.
  EXPECT_NE(Run("new replay pipe", 1, "mkfifo pipe; ").find("not a transcript"), std::string::npos);
  // The file is made by its length alone and takes up hardly any room on the disk.
  EXPECT_NE(Run("new replay huge", 1, "truncate -s 10G huge; ").find("too large"), std::string::npos);
}
