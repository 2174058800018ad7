// Local backend: answers the game's requests while no server is configured, so that it needs no network. A stand-in, no
// product: it trusts every caller.
#pragma once

#include "host/data/date_time.h"
#include "host/outside/http.h"

#include <filesystem>

/// The request's address is a path, "/api/v1/…". In `folder` lie boards.json, which is all its state; inbox.json, which
/// anybody may write by hand; and feedback.jsonl, to which it adds what players wrote.
host::HttpResponse AnswerLocally(const host::HttpRequest& request, const host::DateTime& now,
                                 const std::filesystem::path& folder);

/// Takes a player whose account is gone off the boards in `folder`.
void ForgetPlayer(const std::string& userId, const std::filesystem::path& folder);
