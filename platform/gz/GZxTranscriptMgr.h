#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "gz/transcript/GZxTranscriptParts.h"
#include "gz/transcript/GZxTranscriptReplay.h"
#include "hwx/HWxGUID.h"
#include "hwx/HWxResult.h"
#include "ulo/UloRef.h"
#include "wrg/WrgPoint3d.h"
#include "zo/entities/GeomId.h"

class GZxChangeRequest;
class GZxSceneDoc;
class UloDatabase;
class UloIDed;
class ZOxBODY;
class ZOxENTITY;
struct CRuntimeClass;

// The values that a line can hold: the suffix of their Put and Get, and their type.
#define GZX_TRANSCRIPT_VALUES(Value)                                                                              \
  Value(Bool, bool) Value(Int, std::int32_t) Value(Uint32, std::uint32_t) Value(Double, double)                   \
      Value(String, std::wstring) Value(Guid, HWxGUID) Value(Point3, WrgPoint3d) Value(UloRef, ::UloRef<UloIDed>) \
          Value(ENTITY, _GeomId) Value(Ocd, GZxSceneDoc*) Value(BoolVect, std::vector<bool>)                      \
              Value(IntVect, std::vector<std::int32_t>) Value(Uint32Vect, std::vector<std::uint32_t>)             \
                  Value(DoubleVect, std::vector<double>) Value(FloatVect, std::vector<float>)                     \
                      Value(StringVect, std::vector<std::wstring>) Value(Point3Vect, std::vector<WrgPoint3d>)     \
                          Value(UloRefVect, std::vector<::UloRef<UloIDed>>) Value(ENTITYVect, std::vector<_GeomId>)

// Records the requests that ran as lines of text, and runs such lines again.
class GZxTranscriptMgr {
 public:
  using Ref = UloRef<UloIDed>;
  // Version of the program that writes transcripts now
  static constexpr std::uint32_t kBuildNumber = 180039000;

  GZxTranscriptMgr();
  GZxTranscriptMgr(const GZxTranscriptMgr&) = delete;
  GZxTranscriptMgr& operator=(const GZxTranscriptMgr&) = delete;

  // The class that replay makes for a name. False when the name is taken.
  bool RegisterRequest(CRuntimeClass* requestClass, const std::wstring& name);
  CRuntimeClass* GetRequestClass(const std::wstring& name) const;  // null for an unknown name

  // Writing a line into a text of the caller's. What the text holds already stays in front.
  HWxResult BeginDocRequest(std::wstring& line, GZxSceneDoc* document);
  HWxResult PutDocRequestName(std::wstring& line, const std::wstring& name);
  HWxResult EndDocRequest(std::wstring& line);
  HWxResult BeginAppRequest(std::wstring& line);
  HWxResult PutAppRequestName(std::wstring& line, const std::wstring& name);
  HWxResult EndAppRequest(std::wstring& line);
  // Succeeds without writing while nothing is recorded.
  HWxResult WriteLine(const std::wstring& line);

  // A value is complete when it is put: the text that one or more puts make of an empty one may be appended to any
  // line. A Get that fails leaves its output alone.
  template <class T>
  HWxResult Put(std::wstring& line, const std::wstring& key, const T& value);
  template <class T>
  HWxResult Get(const std::wstring& line, const std::wstring& key, T& value);
#define GZX_PUT_AND_GET(Name, Type)                                                     \
  HWxResult Put##Name(std::wstring& line, const std::wstring& key, Type const& value) { \
    return Put<Type>(line, key, value);                                                 \
  }                                                                                     \
  HWxResult Get##Name(const std::wstring& line, const std::wstring& key, Type& value) { \
    return Get<Type>(line, key, value);                                                 \
  }
  GZX_TRANSCRIPT_VALUES(GZX_PUT_AND_GET)
#undef GZX_PUT_AND_GET
  // Members may hold the separator.
  HWxResult PutStringVect(std::wstring& line, const std::wstring& key, const std::vector<std::wstring>& value,
                          wchar_t separator) {
    return PutStringVect(line, key, value);
  }
  HWxResult GetStringVect(const std::wstring& line, const std::wstring& key, std::vector<std::wstring>& value,
                          wchar_t separator) {
    return GetStringVect(line, key, value);
  }
  bool ArgumentExists(const std::wstring& line, const std::wstring& key) const;

  // Help for those who write lines by hand: the names of all requests, what the line of one can have, and how it names
  // an object of its own document that an earlier session made, or a line before (empty when none did).
  std::vector<std::wstring> GetRequestNames() const { return parts_.requests.Names(); }
  std::vector<GZxTranscriptHelp::Key> GetKeys(const std::wstring& request, GZxSceneDoc* document);
  static std::wstring GetPlace(const Ref& object);
  std::wstring GetNumber(const Ref& object) const;
  // Whoever reads a value knows better than its type what it is. Told only while GetKeys asks.
  bool IsAsking() const { return parts_.help.IsOn(); }
  void TellKind(const std::wstring& key, std::string_view kind) { parts_.help.TellKind(key, kind); }
  void TellOther(const std::wstring& key, const std::wstring& other) { parts_.help.TellOther(key, other); }
  void TellNeeded(const std::wstring& key) { parts_.help.TellNeeded(key); }

  // Modeler entities. Ids are taken before the body changes.
  HWxResult GetKernelEntityId(const ZOxENTITY& entity, _GeomId& id);
  template <class Entity>
  HWxResult GetKernelEntityIdVect(const std::vector<Entity>& entities, std::vector<_GeomId>& ids) {
    HWxResult result;
    ids.assign(entities.size(), {});
    for (std::size_t i = 0; i < entities.size(); ++i) {
      HWxResult found = GetKernelEntityId(entities[i], ids[i]);
      if (result.IsOk()) result = found;
    }
    return result;
  }
  HWxResult GetKernelEntityId(const std::wstring& line, const std::wstring& key, _GeomId& id) {
    return GetENTITY(line, key, id);
  }
  HWxResult GetKernelEntityIdVect(const std::wstring& line, const std::wstring& key, std::vector<_GeomId>& ids) {
    return GetENTITYVect(line, key, ids);
  }
  // Searched in the given bodies only, in their order. An empty id gives a null entity.
  HWxResult GetENTITY(const _GeomId& id, const std::vector<ZOxBODY>& bodies, ZOxENTITY& entity);
  HWxResult GetENTITY(const std::wstring& line, const std::wstring& key, const std::vector<ZOxBODY>& bodies,
                      ZOxENTITY& entity);
  HWxResult GetENTITYVect(const std::wstring& line, const std::wstring& key, const std::vector<ZOxBODY>& bodies,
                          std::vector<ZOxENTITY>& entities);

  // Objects that requests make are known to later lines by the id of a request and an index.
  int GetNextRefRequestId() { return parts_.counter.Next(); }
  int GetCurrentRefRequestId() const { return parts_.counter.Last(); }
  void RegisterRef(int id, int index, const Ref& object) { parts_.refs.Register({id, index}, object); }
  void ForgetRefs(const UloDatabase* database) { parts_.refs.Forget(database); }  // it closes
  // The text by which a line names an object that can't be used. Lose is for an object of a wrong kind.
  std::wstring TextOfLost(const Ref& lost) const { return parts_.refs.TextOf(lost); }
  Ref Lose(const Ref& object);
  void DatabaseSaved(const UloDatabase* database, const std::wstring& path);

  // The document that a key in a line names, or null.
  GZxSceneDoc* GetDocumentFromUZQ(const std::wstring& key) const { return parts_.documents.Find(key); }

  // Recording, to a file or to memory.
  HWxResult StartRecording(const std::wstring& path);
  void StartRecording();
  // Ends the recording. False when not all could be written; the file then stays as it was.
  bool StopRecording() { return parts_.recorder.Stop().IsOk(); }
  bool IsRecording() const { return parts_.recorder.IsOn(); }
  std::filesystem::path GetRecordedFile() const { return parts_.recorder.File(); }  // empty without one
  const std::vector<std::wstring>& RecordedLines() const { return parts_.recorder.Lines(); }
  // An undo step of a document was taken back, or made again. Only steps that a replay makes too are recorded.
  void WriteUndo(GZxSceneDoc* document, std::uint64_t step, bool undone);
  // Whether the request that runs now will write its line.
  bool GetAllowTranscriptWrites() const;

  // Replay stops at the first failure, whose line is then FailedLine. `standIn` takes the place of the document that
  // the first line was recorded on.
  HWxResult ReplayFile(const std::wstring& path, GZxSceneDoc* standIn = nullptr) { return replay_.File(path, standIn); }
  HWxResult ReplayLines(std::vector<std::wstring> lines, GZxSceneDoc* standIn = nullptr) {
    return replay_.Lines(lines, standIn);
  }
  // Goes on from the lines replayed before, in an undo step of its own.
  HWxResult ReplayLine(const std::wstring& line);
  // Called by a replayed request that makes or opens a document: the lines that follow mean this one.
  void DocumentReplayed(GZxSceneDoc* document) { replay_.DocumentReplayed(document); }
  // The GUID that the database of a line's document had when the line was recorded.
  HWxGUID GetRecordedDatabaseGuid(const std::wstring& line) const;
  std::size_t FailedLine() const { return replay_.FailedLine(); }  // from 1; 0: none
  void SetReplayObserver(GZxTranscriptReplay::Observer observer) { replay_.SetObserver(std::move(observer)); }
  bool IsReplaying() const { return replay_.IsRunning(); }
  const std::wstring& GetLatestReplayedTranscriptFileName() const { return replay_.LatestFile(); }
  // Version of the program that wrote the replayed transcript; our own when nobody says otherwise.
  std::uint32_t GetReplayTranscriptBuildNumber() const { return replay_.BuildNumber(); }
  void SetReplayTranscriptBuildNumber(std::uint32_t number) { replay_.SetBuildNumber(number); }

  // Makes the n-th call from now on that answers a result fail; 0 for none.
  void SetFailingCall(std::size_t n) { failingCall_ = n; }

 private:
  friend class GZxRequestRun;
  friend class GZxSuspendTranscriptWrites;
  friend class TranscriptActiveDoc;

  HWxResult CountCall();
  HWxResult Begin(std::wstring& line, const std::wstring& document);
  HWxResult PutName(std::wstring& line, const std::wstring& name);
  HWxResult End(std::wstring& line);

  GZxTranscriptParts parts_;
  GZxTranscriptReplay replay_{parts_, kBuildNumber};
  std::size_t failingCall_ = 0;
};

// While it lives, lines are written (true) or not (false).
class GZxSuspendTranscriptWrites {
 public:
  explicit GZxSuspendTranscriptWrites(bool allow);
  GZxSuspendTranscriptWrites(const GZxSuspendTranscriptWrites&) = delete;
  GZxSuspendTranscriptWrites& operator=(const GZxSuspendTranscriptWrites&) = delete;
  ~GZxSuspendTranscriptWrites();

 private:
  GZxTranscriptRecorder::Permission before_;
};

// While it lives, references of a line are looked up in this document.
class TranscriptActiveDoc {
 public:
  TranscriptActiveDoc(GZxTranscriptMgr* manager, GZxSceneDoc* document, bool active);
  TranscriptActiveDoc(const TranscriptActiveDoc&) = delete;
  TranscriptActiveDoc& operator=(const TranscriptActiveDoc&) = delete;
  ~TranscriptActiveDoc();

 private:
  GZxTranscriptMgr* manager_;
  const GZxSceneDoc* before_;
};
