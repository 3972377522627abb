/*
 * Builds the table of functions that the server calls by route name once it has checked the token
 * and the path. They read and change the stored document directly, but go through the server for
 * bundles, push messages and tokens. A returned value becomes JSON with status 200, and a thrown
 * `TestErrorResponse` becomes a refusal. The table is built while the server's own fields are
 * still being initialized, before `judge` and `makeExport` are set, so handlers must read such
 * members when called, not when created.
 */
import type { BundlesByIdsRequest, BundlesRequest, ExchangeBody, SessionsRequest } from "../routes/inputs.ts";
import type { SessionRouteName } from "../routes/routes.ts";
import { createAssetHandlers } from "./createAssetHandlers.ts";
import { createExportHandlers } from "./createExportHandlers.ts";
import { createRecoveryHandlers } from "./createRecoveryHandlers.ts";
import { createSettingsHandlers } from "./createSettingsHandlers.ts";
import { readCompressedUpdate } from "./readCompressedUpdate.ts";
import type { StoredBundle } from "./StoredDocument.ts";
import { TestErrorResponse } from "./TestErrorResponse.ts";
import type { TestRequest } from "./TestRequest.ts";
import type { TestSessionServer } from "./TestSessionServer.ts";
import { viewerHandlers } from "./viewerHandlers.ts";

/** The function for each route. It returns the JSON value or a response, or throws a `TestErrorResponse`. */
export type RouteHandlers = { [Name in SessionRouteName]?: (call: TestRequest) => unknown };

const LOST_HISTORY = { persistentError: true };

/** The default handlers of the fake server. */
export function createSessionHandlers(server: TestSessionServer): RouteHandlers {
  // `store` returns the old receipt for a repeated transmission before it compares numbers, so a
  // resent bundle succeeds and only a new one with a wrong number or session gets 409. Without
  // `isNumbered`, neither is compared.
  const update = (call: TestRequest, isNumbered: boolean, compressed = false) => {
    const receipt = server.store(call, call.body, isNumbered, compressed);
    if (!receipt) throw new TestErrorResponse(409);
    return receipt;
  };
  const exchange = ({ body, ...call }: TestRequest, isNumbered: boolean) => {
    const { bundle, relay } = body as ExchangeBody;
    // An exchange reports refusals in its body with status 200. This check must come first because
    // `store` would throw a 403.
    if (!call.user.canEdit) return { update: "FORBIDDEN" };
    const receipt = server.store({ ...call, body }, bundle, isNumbered, false, relay);
    return receipt ? { ...receipt, update: "SUCCEEDED" } : { update: "CONFLICT" };
  };

  /** Users who may edit, but have switched to viewing. */
  const viewers = new Set<TestRequest["user"]>();
  const modeOf = (user: TestRequest["user"]) => (user.canEdit && !viewers.has(user) ? "WOPI_EDIT" : "WOPI_VIEW");

  return {
    ...createAssetHandlers(server),
    ...createExportHandlers(server),
    ...createSettingsHandlers(),
    ...createRecoveryHandlers(server),
    ...viewerHandlers,
    update: (call) => update(call, true),
    updateNonConflict: (call) => update(call, false),
    // The upload is unpacked into an ordinary payload first, so that both kinds of update share
    // the same checks.
    updateCompressed: async (call) => update({ ...call, body: await readCompressedUpdate(call.body) }, true, true),
    updateNonConflictCompressed: async (call) =>
      update({ ...call, body: await readCompressedUpdate(call.body) }, false, true),
    exchange: (call) => exchange(call, true),
    exchangeNonConflict: (call) => exchange(call, false),
    relay: ({ document, user, body }) => server.relay(document, user, body),

    getBundles: ({ document, body }) => {
      const { startingBundleId, count } = body as BundlesRequest;
      const { bundles } = sessionOf({ document, body });
      // Bundle numbers start at 1 and array positions at 0. A start of 3 with a count of 2 gives
      // `slice(2, 4)`, which is bundles 3 and 4; a range past the end gives fewer.
      return { bundles: bundles.slice(startingBundleId - 1, startingBundleId - 1 + count).map(listed) };
    },
    getBundlesByIds: ({ document, body }) => {
      const { bundles } = sessionOf({ document, body });
      // Keeps the order of the request; numbers without a bundle are dropped below.
      const found = (body as BundlesByIdsRequest).bundleIds.map((id) => bundles[id - 1]);
      return { bundles: found.filter((bundle) => bundle !== undefined).map(listed) };
    },
    getCompressedBundle: ({ document, body }) => sessionOf({ document, body }).bundles[body.bundleId - 1],
    getSessions: ({ document, body }) => {
      const { startingSessionId, includeStartingSession, count } = body as SessionsRequest;
      const start = document.sessions.findIndex(({ sessionId }) => sessionId === startingSessionId);
      if (startingSessionId !== undefined && start < 0) throw new TestErrorResponse(404, LOST_HISTORY);
      // Without a starting session `start` is -1 and the list begins at 0. If the starting session
      // is at 2, the list begins at 2 when it is included and at 3 otherwise.
      const first = start < 0 || includeStartingSession ? Math.max(start, 0) : start + 1;
      const sessions = document.sessions.slice(first, first + count);
      return {
        sessions: sessions.map(({ sessionId, timeline, bundles }, index) => ({
          sessionId,
          timeline,
          sessionIndex: first + index,
          lastBundleId: bundles.length,
        })),
      };
    },
    getTimelineHistory: ({ document, body }) =>
      sessionOf({ document, body }).history.filter(({ timeline }) => timeline >= body.startingTimeline),

    retryAuth: ({ document, user }) => {
      // `join` issues a new token and new push parameters. `reconnect` does the same, but returns
      // the session as `join` instead of `response`.
      const { session, ...access } = server.join(document.requestPath, user);
      return { ...access, response: session };
    },
    reconnect: ({ document, user }) => {
      const { session, ...access } = server.join(document.requestPath, user);
      return { ...access, join: session };
    },
    pellixSecretSign: ({ document, user }) => server.pushParametersOf(document, user),
    pollStatus: () => ({}),
    // The snapshot stays at the beginning of the first session, while the bundle number and
    // timeline follow the current one. Any non-empty `includeUsers` counts, even the text `false`.
    // The asking user is listed even without a push channel.
    pollStatusSync: ({ document, user, query }) => ({
      info: {
        mode: modeOf(user),
        // The fake server creates no further snapshots.
        currentSnapshotSessionId: document.sessions[0]!.sessionId,
        currentSnapshotIndex: 0,
        currentBundleId: document.lastBundleId,
        currentSnapshotBundleId: 0,
        currentSnapshotVersion: "1.0.0",
        currentSnapshotSource: "BUNDLES",
        resourceName: document.resourceName,
        files: smallFilesOf(document),
        timeline: document.session.timeline,
        requestedEditor: modeOf(user) === "WOPI_EDIT",
      },
      ...(query.includeUsers && { users: server.usersOf(document, user) }),
    }),
    downloadSnapshotFilePost: ({ document, body }) => {
      const content = document.files[body.fileName];
      if (content === undefined) throw new TestErrorResponse(404);
      // Wrapped in a response because a plain `null` would be sent as an empty object.
      return Response.json(content);
    },
    pollPermissions: () => ({}),
    pollPermissionsSync: ({ user }) => permissionsOf(user),
    getUsers: ({ document }) => ({ users: server.usersOf(document) }),
    ping: () => ({}),
    // Closes the channels of all the user's tabs on this document; the others are notified after
    // the last one.
    closeUser: ({ document, user }) => server.closeSockets(document.requestPath, user.id),
    changeMode: ({ user, body }) => {
      if (body.editor) viewers.delete(user);
      else viewers.add(user);
      return { mode: modeOf(user) };
    },
    rename: ({ document, body }) => {
      document.resourceName = body.name;
    },
  };
}

/**
 * Used for joining as well as polling. It reflects what the user may do, so switching to viewing
 * doesn't change it.
 */
export function permissionsOf({ canEdit, canDownload = true }: TestRequest["user"]): Record<string, boolean> {
  return { edit: canEdit, view: true, download: canDownload };
}

/** Returns the files that are sent with the status. */
function smallFilesOf({ files }: TestRequest["document"]): Record<string, unknown> {
  // Leaves out names such as `chunk0`, but keeps `chunks`. The omitted files are still available
  // through `downloadSnapshotFilePost`.
  return Object.fromEntries(Object.entries(files).filter(([name]) => !/^chunk\d/.test(name)));
}

function sessionOf({ document, body }: Pick<TestRequest, "document" | "body">) {
  // A body without a session id means the current session. The body itself must be present, since
  // reading from `undefined` throws.
  const { sessionId = document.session.sessionId } = body as { sessionId?: string };
  const session = document.sessions.find((other) => other.sessionId === sessionId);
  if (!session) throw new TestErrorResponse(404, LOST_HISTORY);
  return session;
}

/** Omits the edits of compressed bundles, which are requested separately. */
function listed({ bundle, ...record }: StoredBundle) {
  return record.compressed ? record : { ...record, bundle };
}
