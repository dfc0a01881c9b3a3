#pragma once

#include <span>

struct CRuntimeClass;

struct RequestRow {
  CRuntimeClass* (*requestClass)();
  const wchar_t* name;  // that its lines have
};

// All requests of the library that a transcript can name.
std::span<const RequestRow> RequestRows();
// Makes them known to the transcript.
void RegisterRequests();
