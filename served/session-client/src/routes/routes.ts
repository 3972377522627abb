/*
 * Declares the server's endpoints as one constant table, where an entry joins an HTTP method and a
 * path template with the ordered inputs of a call and the schema or format of its answer.
 * `describeRequest` pairs arguments with inputs by position, so reordering a list changes what
 * callers must pass: `documentRoute` puts `requestPath` first, whereas `directDownloadExport`
 * takes `token` before it. A placeholder in a path needs an input of the same name, because
 * `fillPath` throws when its value is missing. A JSON input of a GET entry ends up in the query,
 * with nested objects as JSON text. Entries without an answer fall back to "json", which leaves
 * their result typed as `any`.
 */
import type {
  AssetAddress,
  AssetRequest,
  BundlesByIdsRequest,
  BundlesRequest,
  ExchangeBody,
  RelayBody,
  SessionsRequest,
  TimelineRequest,
  UpdatePayload,
} from "./inputs.ts";
import { DOCUMENT_PATH, documentRoute, jsonInput, route } from "./Route.ts";
import {
  assetResponse,
  authResponse,
  bundleRecord,
  bundlesResponse,
  exchangeResponse,
  exportResponse,
  exportStatus,
  exportToken,
  modeResponse,
  pushParameters,
  rangeUpdates,
  reconnectResponse,
  recoveryUpload,
  sessionStatus,
  sessionsResponse,
  timelineHistory,
  updateResponse,
  usersResponse,
  viewerStatus,
} from "./responses.ts";

/** The routes of the session's server, by the name of the client's method. */
export const routes = {
  session: {
    // Snapshots and exports:
    downloadSnapshotFile: documentRoute("GET", "/snapshot/download", [jsonInput()]),
    downloadSnapshotFilePost: documentRoute("POST", "/snapshot/download", [jsonInput()]),
    downloadSnapshotFilesBulk: documentRoute("GET", "/snapshot/download/bulk", [jsonInput()]),
    downloadSnapshotFilesBulkPost: documentRoute("POST", "/snapshot/download/bulk", [jsonInput()]),
    downloadRangeSnapshotFile: documentRoute("GET", "/range/snapshot/download", [jsonInput()]),
    downloadRangeSnapshotFilePost: documentRoute("POST", "/range/snapshot/download", [jsonInput()]),
    downloadExport: documentRoute("GET", "/export/download", [jsonInput()], "blob"),
    downloadExportPost: documentRoute("POST", "/export/download", [jsonInput()], "blob"),
    directDownloadExport: route(
      "GET",
      `${DOCUMENT_PATH}/export/download/{token}`,
      ["token", "requestPath", "query"],
      "blob",
    ),
    export: documentRoute("POST", "/export", ["query", jsonInput()], exportResponse),
    downloadExportToken: documentRoute("POST", "/export/token", [jsonInput<{ exportId: string }>()], exportToken),
    pollExport: documentRoute("POST", "/export/status", [jsonInput<{ exportId: string }>()], exportStatus),
    cancelExport: documentRoute("POST", "/export/cancel", [jsonInput()]),

    // Settings and users:
    getUserSettings: documentRoute("GET", "/user/settings/{key}", ["key"]),
    putUserSettings: documentRoute("PUT", "/user/settings/{key}", ["key", jsonInput()]),
    getResourceSettings: documentRoute("GET", "/resource/settings/{key}", ["key"]),
    putResourceSettings: documentRoute("PUT", "/resource/settings/{key}", ["key", jsonInput()]),
    getAllUserSettings: documentRoute("GET", "/user/settings"),
    getAllResourceSettings: documentRoute("GET", "/resource/settings"),
    getUsers: documentRoute("POST", "/users", [], usersResponse),

    // Bundles, and messages to other users:
    update: documentRoute("POST", "/update", [jsonInput<UpdatePayload>()], updateResponse),
    updateNonConflict: documentRoute("POST", "/update/nc", [jsonInput<UpdatePayload>()], updateResponse),
    updateCompressed: documentRoute("POST", "/update/compressed", ["form"], updateResponse),
    updateNonConflictCompressed: documentRoute("POST", "/update/nc/compressed", ["form"], updateResponse),
    exchange: documentRoute("POST", "/exchange", [jsonInput<ExchangeBody>()], exchangeResponse),
    exchangeNonConflict: documentRoute("POST", "/exchange/nc", [jsonInput<ExchangeBody>()], exchangeResponse),
    relay: documentRoute("POST", "/relay", [jsonInput<RelayBody>()]),
    getTimelineHistory: documentRoute("POST", "/timeline", [jsonInput<TimelineRequest>()], timelineHistory),
    getSessions: documentRoute("POST", "/sessions", [jsonInput<SessionsRequest>()], sessionsResponse),
    getBundles: documentRoute("POST", "/bundles", [jsonInput<BundlesRequest>()], bundlesResponse),
    getBundlesByIds: documentRoute("POST", "/bundles/ids", [jsonInput<BundlesByIdsRequest>()], bundlesResponse),
    getCompressedBundle: documentRoute("POST", "/bundle/compressed", [jsonInput()], bundleRecord),
    markBundleInvalid: documentRoute("POST", "/bundle/invalid", [jsonInput()]),

    // Ranges that workbooks import from each other:
    rangeStatus: documentRoute("POST", "/range/status", [jsonInput()]),
    getRangeToken: documentRoute("POST", "/range/token", [jsonInput()]),
    removeRange: documentRoute("POST", "/range/remove", [jsonInput()]),
    incomingRange: documentRoute("POST", "/range/incoming"),
    getRangeBundles: documentRoute("POST", "/range/bundles", [jsonInput()], rangeUpdates),
    getCompressedRangeBundle: documentRoute("POST", "/range/bundle/compressed", [jsonInput()]),

    // Joining a session, and its state:
    initialAuth: route("POST", "/session/main/auth/initial", ["query"]),
    retryAuth: documentRoute("POST", "/auth/retry", ["query"], authResponse),
    /** Fails with the `reason` "TOGGLE_EDITOR" if the document was opened in another editor. */
    reconnect: documentRoute("POST", "/auth/reconnect", ["query"], reconnectResponse),
    reconnectOptions: documentRoute("OPTIONS", "/auth/reconnect"),
    switchAuthenticate: route("POST", "/session/main/auth/switch", ["query"]),
    switchAuthenticateOptions: route("OPTIONS", "/session/main/auth/switch", []),
    pellixSecretSign: documentRoute("POST", "/pellix/sign", [], pushParameters),
    pollStatus: documentRoute("POST", "/poll/status", ["query"]),
    pollStatusSync: documentRoute("POST", "/poll/status/sync", ["query"], sessionStatus),
    pollPermissions: documentRoute("POST", "/poll/permissions"),
    pollPermissionsSync: documentRoute("POST", "/poll/permissions/sync"),
    ping: documentRoute("POST", "/ping"),
    changeMode: documentRoute("POST", "/mode", [jsonInput<{ editor: boolean }>()], modeResponse),
    closeUser: documentRoute("POST", "/close"),
    rename: documentRoute("POST", "/rename", [jsonInput<{ name: string }>()]),
    getStaticSettings: route("GET", "/session/main/static-settings", []),

    // Pictures, and uploaded copies of a document:
    /**
     * The form has an `index` and the data in `asset`. Fails with 409 if the user has another picture with the same
     * index.
     */
    uploadAsset: documentRoute("POST", "/asset/upload", ["form"], assetResponse),
    uploadUrlAsset: documentRoute("POST", "/asset/upload/url", [jsonInput<AssetAddress>()], assetResponse),
    /** Returns the status of a picture that the user has added. */
    touchAsset: documentRoute("POST", "/asset/touch/{index}", ["index"], assetResponse),
    /** Fails with 404 if the picture is missing or still being checked, and with 403 if it isn't safe. */
    downloadAsset: documentRoute("POST", "/asset/download", [jsonInput<AssetRequest>()], "blob"),
    uploadSnapshotRecovery: documentRoute("POST", "/recovery/upload", ["form"], recoveryUpload),
    downloadSnapshotRecovery: documentRoute("GET", "/recovery/download", ["query"], "blob"),
    downloadSnapshotRecoveryHead: documentRoute("HEAD", "/recovery/download", ["query"], "raw"),

    // Text and formulas written by the server's AI:
    aiTextSend: documentRoute("POST", "/ai/text/send", [jsonInput(), "query"]),
    aiTextPoll: documentRoute("POST", "/ai/text/poll", [jsonInput(), "query"]),
    aiTextCancel: documentRoute("POST", "/ai/text/cancel", [jsonInput(), "query"]),
    aiTextLimits: documentRoute("GET", "/ai/text/limits", ["query"]),
    aiSend: documentRoute("POST", "/ai/send", [jsonInput(), "query"]),
    aiPoll: documentRoute("POST", "/ai/poll", [jsonInput(), "query"]),
    aiFormulaSend2: documentRoute("POST", "/ai/formula/v2/send", [jsonInput(), "query"]),
    aiFormulaPoll2: documentRoute("POST", "/ai/formula/v2/poll", [jsonInput(), "query"]),
    aiFormulaCancel2: documentRoute("POST", "/ai/formula/v2/cancel", [jsonInput(), "query"]),
    aiFormulaLimits: documentRoute("GET", "/ai/formula/limits", ["query"]),
    aiFormulaRate: documentRoute("POST", "/ai/formula/rate", [jsonInput()]),

    // Documents in the viewer:
    pollStatusPost: route("POST", "/session/pgr/status", ["query"], viewerStatus),
    downloadSource: route("GET", "/session/pgr/download/source/{token}", ["token", "query"], "blob"),
    downloadFile: route("GET", "/session/pgr/download/snapshot", ["query"], "blob"),
    downloadPrint: route("GET", "/session/pgr/download/print/{token}", ["token", "query"], "blob"),
    downloadFileGet: route("GET", "/session/pgr/download/asset", ["query"], "blob"),
  },
  readiness: { readiness: route("GET", "/readiness", []) },
  admin: { version: route("GET", "/admin/session/version", []) },
} as const;

/**
 * Derived from the table, so adding or renaming a session entry changes the accepted names with
 * it, and a call of `sessionAddress` with an unknown name doesn't compile. The keys under
 * `readiness` and `admin` are left out, since `sessionAddress` looks names up in `routes.session`
 * alone. The type covers just the name: the arguments after it are `unknown` there and must follow
 * the entry's `inputs`. For example, "downloadSnapshotRecovery" with "a/b" and `{ uploadToken: "t"
 * }` fills `requestPath` and `query`, which gives
 * `/session/main/a/b/recovery/download?uploadToken=t` on the page's origin.
 */
export type SessionRouteName = keyof typeof routes.session;
