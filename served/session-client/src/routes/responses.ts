import * as v from "valibot";

/**
 * Only checks that it is an array, without copying it. The instructions and events are validated when they are applied.
 */
const bundle = v.custom<unknown[]>(Array.isArray, "Expected a list of edits");

/** The address and credentials for subscribing to the push channel. */
export const pushParameters = v.looseObject({
  url: v.optional(v.string()),
  service: v.string(),
  user: v.string(),
  sign: v.string(),
  ts: v.string(),
  fetchHistory: v.optional(v.boolean()),
});
export type PushParameters = v.InferOutput<typeof pushParameters>;

/** The result of joining a session. */
export const sessionRecord = v.looseObject({
  sessionId: v.string(),
  userId: v.number(),
  sessionIndex: v.optional(v.number()),
  anonymous: v.optional(v.boolean()),
  sessionInitialized: v.optional(v.boolean()),
  wopiUserId: v.optional(v.string()),
  resourceName: v.optional(v.string()),
  permissions: v.optional(v.unknown()),
  pellix: v.optional(pushParameters),
});
export type SessionRecord = v.InferOutput<typeof sessionRecord>;

export const authResponse = v.looseObject({
  token: v.string(),
  ttl: v.optional(v.number()),
  requestPath: v.string(),
  response: sessionRecord,
});

export const reconnectResponse = v.looseObject({
  join: sessionRecord,
  token: v.string(),
  ttl: v.number(),
  requestPath: v.string(),
});

/** A user who has the document open. Invalid properties are ignored. */
export const sessionUser = v.looseObject({
  id: v.fallback(v.number(), 0),
  name: v.fallback(v.optional(v.string()), undefined),
  anonymous: v.fallback(v.optional(v.boolean()), undefined),
  /** The address of the user's picture. */
  avatar: v.fallback(v.optional(v.string()), undefined),
});
export type SessionUser = v.InferOutput<typeof sessionUser>;

export const usersResponse = v.looseObject({ users: v.array(sessionUser) });

/** The state of a session: the snapshot from which a web page loads the document, and the users. */
export const sessionStatus = v.looseObject({
  info: v.optional(
    v.looseObject({
      timeline: v.number(),
      mode: v.optional(v.string()),
      /** The session of the snapshot, if it is another one. */
      currentSnapshotSessionId: v.optional(v.string()),
      currentSnapshotIndex: v.optional(v.number()),
      currentBundleId: v.optional(v.number()),
      currentSnapshotBundleId: v.optional(v.number()),
      currentSnapshotVersion: v.optional(v.string()),
      currentSnapshotSource: v.optional(v.string()),
      resourceName: v.optional(v.string()),
      /** The contents of the snapshot's small files, by name. */
      files: v.optional(v.record(v.string(), v.unknown())),
      requestedEditor: v.optional(v.boolean()),
      /** The reason for the mode. */
      reason: v.fallback(v.optional(v.string()), undefined),
    }),
  ),
  users: v.optional(v.array(sessionUser)),
});
export type SessionStatus = v.InferOutput<typeof sessionStatus>;
export type SessionInfo = NonNullable<SessionStatus["info"]>;

/** The mode is "WOPI_EDIT" if the web page may edit. */
export const modeResponse = v.looseObject({ mode: v.optional(v.string()) });

/** A bundle as the server stores it. A compressed one is returned without its edits. */
export const bundleRecord = v.looseObject({
  id: v.optional(v.number()),
  bundle: v.optional(bundle),
  userId: v.optional(v.number()),
  timeline: v.optional(v.number()),
  nonConflictId: v.optional(v.union([v.string(), v.number()])),
  /** The id that the sender has chosen, by which a web page recognises its own bundles. */
  transmissionId: v.optional(v.string()),
  compressed: v.optional(v.boolean()),
});
export type BundleRecord = v.InferOutput<typeof bundleRecord>;

export const bundlesResponse = v.looseObject({ bundles: v.array(bundleRecord) });

/** The changes in imported ranges of other workbooks. */
const rangeUpdate = { url: v.string(), range: v.string(), cells: v.array(v.any()) };
/** The cells of compressed updates have to be requested separately. */
export const rangeUpdates = v.looseObject({
  bundles: v.array(
    v.looseObject({
      ...rangeUpdate,
      cells: v.optional(rangeUpdate.cells, []),
      compressed: v.optional(v.boolean(), false),
      connectionIndex: v.optional(v.number()),
      bundleId: v.optional(v.union([v.number(), v.string()])),
    }),
  ),
});

export const sessionsResponse = v.looseObject({
  sessions: v.array(v.looseObject({ sessionId: v.string(), lastBundleId: v.number() })),
});

export const timelineHistory = v.array(
  v.looseObject({ timeline: v.number(), reason: v.string(), bundleId: v.number() }),
);

/** The number that the server has given to the bundle. For a repeated transmission, the original number. */
export const updateResponse = v.looseObject({ bundleId: v.number(), sessionId: v.optional(v.string()) });

/** `update` is the result, such as "SUCCEEDED" or "CONFLICT". */
export const exchangeResponse = v.looseObject({
  bundleId: v.optional(v.number()),
  sessionId: v.optional(v.string()),
  update: v.string(),
});

/** The result of checking a picture. Until then, its status is "VERIFICATION". */
const checkStatus = v.picklist(["SAFE", "UNSAFE", "DELETED"]);

/** The server's response about a picture that the web page has uploaded. */
export const assetResponse = v.looseObject({
  status: v.optional(v.union([checkStatus, v.literal("VERIFICATION")])),
  /** The SHA-256 hash of the data, in hexadecimal. */
  hash: v.optional(v.string()),
});
export type AssetResponse = v.InferOutput<typeof assetResponse>;

export const exportResponse = v.looseObject({ exportId: v.optional(v.string()) });

export const exportToken = v.looseObject({ token: v.optional(v.string()) });

export const exportStatus = v.looseObject({ status: v.optional(v.string()) });

/** `uploadToken` identifies the uploaded copy of a document, so that further parts can be added. */
export const recoveryUpload = v.looseObject({ uploadToken: v.string() });

/** The progress of preparing a file for the viewer. */
export const viewerStatus = v.looseObject({
  status: v.looseObject({
    /** The state of the snapshot: "IN_PROGRESS", "READY", "FORBIDDEN", or another value after a failure. */
    transformator: v.string(),
    source: v.optional(v.string()),
    /** The state of the PDF file for printing. */
    print: v.optional(v.string()),
  }),
});
export type ViewerStatus = v.InferOutput<typeof viewerStatus>["status"];

/** Messages of the push channel about other users and their edits. */
export const pushContent = v.variant("type", [
  v.looseObject({
    type: v.literal("update"),
    sessionId: v.optional(v.string()),
    bundleId: v.number(),
    bundle: v.optional(bundle),
    userId: v.number(),
    timeline: v.number(),
    transmissionId: v.optional(v.string()),
    /** Whether the bundle was too large for the message, and has to be requested. */
    compressed: v.optional(v.boolean()),
  }),
  v.looseObject({ type: v.literal("relay"), userId: v.number(), message: v.looseObject({}) }),
  v.looseObject({
    type: v.literal("exchange"),
    userId: v.number(),
    bundle: v.optional(
      v.looseObject({
        sessionId: v.optional(v.string()),
        bundleId: v.number(),
        bundle: v.optional(bundle),
        timeline: v.number(),
        transmissionId: v.optional(v.string()),
      }),
    ),
    relay: v.optional(v.looseObject({ message: v.looseObject({}) })),
  }),
  v.looseObject({ type: v.literal("userAdded"), user: sessionUser }),
  v.looseObject({ type: v.literal("userRemoved"), userId: v.number() }),
]);
export type PushContent = v.InferOutput<typeof pushContent>;

/** A message from the service that checks pictures. */
export const assetCheckResult = v.looseObject({
  /** The user who has added the picture. Missing for pictures of the original file. */
  userId: v.nullish(v.number()),
  index: v.number(),
  status: checkStatus,
});
export type AssetCheckResult = v.InferOutput<typeof assetCheckResult>;

/**
 * A message from the service that creates files from a document: "exportReady", or "snapshotException" after a failure.
 */
export const exportNotification = v.looseObject({ type: v.string(), exportId: v.optional(v.string()) });
export type ExportNotification = v.InferOutput<typeof exportNotification>;
