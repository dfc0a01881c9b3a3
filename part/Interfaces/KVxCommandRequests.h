#pragma once

#include "gz/GZxChangeRequest.h"

class FeatureData;
class HWxGUID;

// The requests of a part for the commands that documents share. The command is named by the GUID of its interface.
struct KVxCommandRequests {
  using Request = SmartPtr<GZxChangeRequest>;
  using Maker = Request (*)(FeatureData* data);  // null for the input model of another request

  HWxGUID (*command)();
  Maker create, edit, read;  // null as long as there is no such request

  static Request Make(const HWxGUID& command, Maker KVxCommandRequests::*purpose, FeatureData* data);
};
