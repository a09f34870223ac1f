#include "platform/gui/application.hpp"
