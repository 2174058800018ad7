// The account by which the player is known on all devices.
#pragma once

#include <string>

class Contexts;

bool HasUser();
std::string UserId(); ///< empty when nobody is signed in
/// False when that failed.
bool LogOutCurrentUser(Contexts& contexts);
