#pragma once
// Copies of objects.
#include "drawing/document/object.hpp"

namespace kv {

class tdocument;

// Everything but name, id and elements; of the links only the ids.
void copy_object_data(tdrawing_object& destination, const tdrawing_object& source);

// Moves the elements into the construction object and deletes the object with its chain. False, and the object stays,
// when the memory does not suffice.
bool explode_to_construction(tdocument& document, tdrawing_object& object);

}  // namespace kv
