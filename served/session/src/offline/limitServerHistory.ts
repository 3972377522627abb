/*
 * Answers session requests from a fixed list that ends at a chosen cursor, and passes every other
 * call on to the wrapped server.
 */
import type { ServerSession, SessionsRequest, SyncCursor, SyncRequester } from "@zorvy/session-client";

/** Wraps a server so that it returns no bundles after `end`. */
export function limitServerHistory(
  server: SyncRequester,
  sessions: readonly ServerSession[],
  end: SyncCursor,
): SyncRequester {
  const indexOf = (id: string | undefined) => sessions.findIndex(({ sessionId }) => sessionId === id);
  return {
    // For sessions a, b, c and an `end` in c, a request starting at a gives a, b, `end`.
    getSessions: async ({ startingSessionId }: SessionsRequest) => [
      ...sessions.slice(indexOf(startingSessionId), indexOf(end.sessionId)),
      end,
    ],
    getTimelineHistory: (request) => server.getTimelineHistory(request),
    bundles: (sessionId, first, count) => server.bundles(sessionId, first, count),
    send: (payload) => server.send(payload),
  };
}
