#pragma once

#include <memory>

#include "Main/Derived/KVxSrvRootDPNode.h"
#include "qn/part/QNxPart.h"
#include "yl/YLxChildRequest.h"

// Derives a part into a new document, or into a given one, and places that in an assembly when asked to.
class KVxMakePartReq final : public YLxChildRequest {
  GZX_REQUEST(KVxMakePartReq, GZxChangeRequest, L"Make Part")

 public:
  KVxMakePartReq() : YLxChildRequest(kName, 0x604B5D73) {}
  // Derives a part. Without a document the request makes one. The root node stays the caller's.
  KVxMakePartReq(KVxSrvRootDPNode* root, const FileInfo& targetPart, const FileInfo& targetAssm,
                 GZxSceneDoc* targetPartDoc, GZxSceneDoc* targetAssmDoc, bool placeIntoAssm);

  // The part; after the run also one that the request made
  GZxSceneDoc* GetTargetPartDoc() const { return part_.document; }
  GZxSceneDoc* GetTargetAssmDoc() const { return assembly_.document; }

  static bool IsFileExist(const std::wstring& path);
  // The open document of the file, or the file opened; null without one.
  static GZxSceneDoc* OpenPart(const std::wstring& path);
  static GZxSceneDoc* OpenAssm(const std::wstring& path);

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult ValidateInputs(GZxSceneDoc* document) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  struct Target {
    FileInfo file;
    GZxSceneDoc* document = nullptr;
    bool isGiven = false;
  };

  void TargetInputs(YLxLine& line, const std::wstring& name, Target& target);
  HWxResult ReadRoot(const std::wstring& line);
  HWxResult ReadOlderRoot(const std::wstring& line);
  HWxResult ReadOlderEntity(const std::wstring& line, const std::wstring& number);
  void Keep(GZxSceneDoc* document) const;
  void Forget(Target& target);
  HWxResult PlacePart(const UloRef<QNxPart>& part);

  KVxSrvRootDPNode* root_ = nullptr;
  std::unique_ptr<KVxSrvRootDPNode> ownRoot_;  // read from a line
  UloRef<QNxPart> source_;
  Target part_, assembly_;
  bool placeIntoAssm_ = false;
};
