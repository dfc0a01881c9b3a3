#pragma once

#include "hwx/HWxResultMessageParent.h"
#include "yl/YLxLine.h"
#include "yl/feature/FeatureStates.h"

// Something that a feature is made from, such as a path: it is there already, or a request makes it first. Its model
// passes it on in both lists, and the frame runs the request:
//   Source<QNxPath, RQx2dPathCreateReq> path_;
//   line(L"Wire Set", path_);
//   states.Wires(kWires, path_);
template <class Object, class Request>
class Source {
 public:
  Source() = default;
  Source(const UloRef<Object>& object) : object_(object) {}
  Source(const SmartPtr<Request>& request) : request_(request) {}

  // The object that the request has made, else the one that was set.
  UloRef<Object> Get() const {
    const UloRef<Object> made(request_ ? request_->GetMade() : nullptr);
    return made ? made : object_;
  }
  void Set(const UloRef<Object>& object) { object_ = object; }
  const SmartPtr<Request>& GetRequest() const { return request_; }
  void SetRequest(const SmartPtr<Request>& request) { request_ = request; }
  bool IsReady() const {  // the request has something to make it of; else what was set counts
    const HWxResultSuspendUserMessages quiet;
    return request_ && (request_->GetMade() || request_->ValidateInputs(nullptr).IsOk());
  }

 private:
  UloRef<Object> object_;
  SmartPtr<Request> request_;
};

template <class Object, class Request>
void YLxLine::operator()(const wchar_t* key, Source<Object, Request>& source) {
  if (requests_) {
    if (source.GetRequest() && (!source.Get() || source.IsReady())) requests_->emplace_back(source.GetRequest());
    return;
  }
  if (checks_ && source.IsReady()) return;  // it is yet to be made
  UloRef<Object> object = source.Get();
  (*this)(key, object);
  if (IsReading()) source = object;
}

template <class State, class Request>
void FeatureStates::Reference(size_t position, Source<State, Request>& source) {
  UloRef<State> state = source.Get();
  Reference(position, state);
  if (IsReading()) source = state;
}

template <class Driver, class Request>
void FeatureStates::Wires(size_t position, Source<Driver, Request>& source) {
  UloRef<Driver> driver = source.Get();
  Wires(position, driver);
  if (IsReading()) source = driver;
}
