#pragma once

#include <memory>
#include <vector>

#include "others/oy/OYxCollector.h"
#include "qn/feature/QNxPattern.h"
#include "tq/KVxBodyNode.h"
#include "tq/TQxScenePath.h"
#include "yl/YLxChildRequest.h"

// Hides or shows one occurrence of a body, as long as the document is open.
class RQxBodyVisibilityRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxBodyVisibilityRequest, GZxChangeRequest, L"Body Visibility On-Off")

 public:
  // Shows or hides the body at the end of a path from the scene root.
  RQxBodyVisibilityRequest(const TQxScenePath& path, bool visible) : RQxBodyVisibilityRequest() {
    path_ = path;
    visible_ = visible;
  }

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  RQxBodyVisibilityRequest() : YLxChildRequest(kName, 0x604B6248) {}
  void Inputs(YLxLine& line) override;

 private:
  bool visible_ = false;
  TQxScenePath path_;
  UloRef<KVxBodyNode> bodyNode_;  // in place of the path, on lines of earlier releases
};

class AllOccurrenceVisibilityData {
 public:
  enum VisibilityChangeType : int32_t { WorkFeatureVisibility = 0, SurfaceBodyVisibility = 1, SurfaceBodyOpacity = 2 };

  AllOccurrenceVisibilityData(const UloRef<QNxPattern>& pattern, const bool& turningVisible,
                              const VisibilityChangeType& type)
      : pattern(pattern), turningVisible(turningVisible), type(type) {}
  virtual ~AllOccurrenceVisibilityData() = default;

  UloRef<QNxPattern> pattern;
  bool turningVisible;
  VisibilityChangeType type;
};

// Changes what shows of all occurrences of a pattern at once.
class RQxAllOccurrenceVisibilityRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxAllOccurrenceVisibilityRequest, GZxChangeRequest, L"Set Visibility for all Work Feature Occurrences")

 public:
  // The caller keeps the data.
  explicit RQxAllOccurrenceVisibilityRequest(AllOccurrenceVisibilityData* data = nullptr)
      : YLxChildRequest(kName, 0x604B6270), data_(data) {}

  HWxResult InitFromTranscript(GZxSceneDoc* document, const std::wstring& line) override;
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  AllOccurrenceVisibilityData* data_;
  std::unique_ptr<AllOccurrenceVisibilityData> own_;
};

// Lets surfaces be seen through, or not. Solids stay as they are.
class RQxTranslucencyRequest final : public YLxChildRequest {
  GZX_REQUEST(RQxTranslucencyRequest, GZxChangeRequest, L"Translucency")

 public:
  RQxTranslucencyRequest() : YLxChildRequest(kName, 0x604B625C) {}
  RQxTranslucencyRequest(const std::vector<UloRef<TQxSceneNode>>& nodes, bool translucent);

  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  bool translucent_ = false;
  std::vector<UloRef<QNxNode>> bodies_;
  std::vector<UloRef<OYxCollector>> collectors_;
};
