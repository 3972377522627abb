import * as v from "valibot";

/** Lists of instructions and events are checked by whoever applies them, and not copied here. */
const bundle = v.custom<unknown[]>(Array.isArray, "Expected a list of edits");

/** Where and as whom a page listens for what others do. */
export const pushParameters = v.looseObject({
  url: v.optional(v.string()),
  service: v.string(),
  user: v.string(),
  sign: v.string(),
  ts: v.string(),
  fetchHistory: v.optional(v.boolean()),
});
export type PushParameters = v.InferOutput<typeof pushParameters>;

/** A page's place in a session. */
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

export const authAnswer = v.looseObject({
  token: v.string(),
  ttl: v.optional(v.number()),
  requestPath: v.string(),
  response: sessionRecord,
});

export const reconnectAnswer = v.looseObject({
  join: sessionRecord,
  token: v.string(),
  ttl: v.number(),
  requestPath: v.string(),
});

/** Somebody who has the document open. What isn't as expected counts as not said. */
export const sessionUser = v.looseObject({
  id: v.fallback(v.number(), 0),
  name: v.fallback(v.optional(v.string()), undefined),
  anonymous: v.fallback(v.optional(v.boolean()), undefined),
  /** The address of a picture. */
  avatar: v.fallback(v.optional(v.string()), undefined),
});
export type SessionUser = v.InferOutput<typeof sessionUser>;

export const usersAnswer = v.looseObject({ users: v.array(sessionUser) });

/** The state of a session: the snapshot that a page starts from, and who is there. */
export const sessionStatus = v.looseObject({
  info: v.optional(
    v.looseObject({
      timeline: v.number(),
      mode: v.optional(v.string()),
      /** The session from which the snapshot is, where that isn't the page's own. */
      currentSnapshotSessionId: v.optional(v.string()),
      currentSnapshotIndex: v.optional(v.number()),
      currentBundleId: v.optional(v.number()),
      currentSnapshotBundleId: v.optional(v.number()),
      currentSnapshotVersion: v.optional(v.string()),
      currentSnapshotSource: v.optional(v.string()),
      resourceName: v.optional(v.string()),
      /** The content of the snapshot's small files by their names. */
      files: v.optional(v.record(v.string(), v.unknown())),
      requestedEditor: v.optional(v.boolean()),
      /** Why it has this mode. */
      reason: v.fallback(v.optional(v.string()), undefined),
    }),
  ),
  users: v.optional(v.array(sessionUser)),
});
export type SessionStatus = v.InferOutput<typeof sessionStatus>;
export type SessionInfo = NonNullable<SessionStatus["info"]>;

/** Whether the page may edit now, as the mode "WOPI_EDIT" says. */
export const modeAnswer = v.looseObject({ mode: v.optional(v.string()) });

/** A bundle as the server keeps it. One that is stored compressed comes without its edits. */
export const bundleRecord = v.looseObject({
  id: v.optional(v.number()),
  bundle: v.optional(bundle),
  userId: v.optional(v.number()),
  timeline: v.optional(v.number()),
  nonConflictId: v.optional(v.union([v.string(), v.number()])),
  /** The id that its author gave it, by which a page knows its own. */
  transmissionId: v.optional(v.string()),
  compressed: v.optional(v.boolean()),
});
export type BundleRecord = v.InferOutput<typeof bundleRecord>;

export const bundlesAnswer = v.looseObject({ bundles: v.array(bundleRecord) });

/** What has changed in ranges of other workbooks. */
const rangeUpdate = { url: v.string(), range: v.string(), cells: v.array(v.any()) };
/** The cells of large ones have to be asked for. */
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

export const sessionsAnswer = v.looseObject({
  sessions: v.array(v.looseObject({ sessionId: v.string(), lastBundleId: v.number() })),
});

export const timelineHistory = v.array(
  v.looseObject({ timeline: v.number(), reason: v.string(), bundleId: v.number() }),
);

/** The number that a bundle has got; for one that was sent before, the number from then. */
export const updateAnswer = v.looseObject({ bundleId: v.number(), sessionId: v.optional(v.string()) });

/** `update` tells what became of the bundle, as "SUCCEEDED" or "CONFLICT". */
export const exchangeAnswer = v.looseObject({
  bundleId: v.optional(v.number()),
  sessionId: v.optional(v.string()),
  update: v.string(),
});

/** Pictures are checked before others may see them. Until then they are in "VERIFICATION". */
const verdict = v.picklist(["SAFE", "UNSAFE", "DELETED"]);

/** What the server has of a picture that the page has sent. */
export const assetAnswer = v.looseObject({
  status: v.optional(v.union([verdict, v.literal("VERIFICATION")])),
  /** The SHA-256 of its bytes, in hexadecimal digits. */
  hash: v.optional(v.string()),
});
export type AssetAnswer = v.InferOutput<typeof assetAnswer>;

export const exportAnswer = v.looseObject({ exportId: v.optional(v.string()) });

export const exportToken = v.looseObject({ token: v.optional(v.string()) });

export const exportStatus = v.looseObject({ status: v.optional(v.string()) });

/** Names what a page has saved of its document, to which further parts can be added. */
export const recoveryUpload = v.looseObject({ uploadToken: v.string() });

/** How far the viewer's server has come with a file. */
export const viewerStatus = v.looseObject({
  status: v.looseObject({
    /** The snapshot: "IN_PROGRESS", "READY", "FORBIDDEN", or whatever else has become of it. */
    transformator: v.string(),
    source: v.optional(v.string()),
    /** The file to print. */
    print: v.optional(v.string()),
  }),
});
export type ViewerStatus = v.InferOutput<typeof viewerStatus>["status"];

/** What the push channel says of the others and their work. */
export const pushContent = v.variant("type", [
  v.looseObject({
    type: v.literal("update"),
    sessionId: v.optional(v.string()),
    bundleId: v.number(),
    bundle: v.optional(bundle),
    userId: v.number(),
    timeline: v.number(),
    transmissionId: v.optional(v.string()),
    /** Too large for the channel: the bundle has to be fetched. */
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

/** The word of the service that checks pictures. */
export const assetVerdict = v.looseObject({
  /** Who has added it. Those of the opened file have nobody. */
  userId: v.nullish(v.number()),
  index: v.number(),
  status: verdict,
});
export type AssetVerdict = v.InferOutput<typeof assetVerdict>;

/** The word of the services that make files of a document: "exportReady", or "snapshotException" when they can't. */
export const workerNotice = v.looseObject({ type: v.string(), exportId: v.optional(v.string()) });
export type WorkerNotice = v.InferOutput<typeof workerNotice>;
