import {
  assetAnswer,
  authAnswer,
  bundleRecord,
  bundlesAnswer,
  exchangeAnswer,
  exportAnswer,
  exportStatus,
  exportToken,
  modeAnswer,
  pushParameters,
  rangeUpdates,
  reconnectAnswer,
  recoveryUpload,
  sessionStatus,
  sessionsAnswer,
  timelineHistory,
  updateAnswer,
  usersAnswer,
  viewerStatus,
} from "./answers.ts";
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
import { DOCUMENT_PATH, documentRoute, json, route } from "./Route.ts";

/** The routes of the session's server, by the name of the client's method. */
export const routes = {
  session: {
    // Snapshots and exports:
    downloadSnapshotFile: documentRoute("GET", "/snapshot/download", [json()]),
    downloadSnapshotFilePost: documentRoute("POST", "/snapshot/download", [json()]),
    downloadSnapshotFilesBulk: documentRoute("GET", "/snapshot/download/bulk", [json()]),
    downloadSnapshotFilesBulkPost: documentRoute("POST", "/snapshot/download/bulk", [json()]),
    downloadRangeSnapshotFile: documentRoute("GET", "/range/snapshot/download", [json()]),
    downloadRangeSnapshotFilePost: documentRoute("POST", "/range/snapshot/download", [json()]),
    downloadExport: documentRoute("GET", "/export/download", [json()], "blob"),
    downloadExportPost: documentRoute("POST", "/export/download", [json()], "blob"),
    directDownloadExport: route(
      "GET",
      `${DOCUMENT_PATH}/export/download/{token}`,
      ["token", "requestPath", "query"],
      "blob",
    ),
    export: documentRoute("POST", "/export", ["query", json()], exportAnswer),
    downloadExportToken: documentRoute("POST", "/export/token", [json<{ exportId: string }>()], exportToken),
    pollExport: documentRoute("POST", "/export/status", [json<{ exportId: string }>()], exportStatus),
    cancelExport: documentRoute("POST", "/export/cancel", [json()]),

    // Settings and users:
    getUserSettings: documentRoute("GET", "/user/settings/{key}", ["key"]),
    putUserSettings: documentRoute("PUT", "/user/settings/{key}", ["key", json()]),
    getResourceSettings: documentRoute("GET", "/resource/settings/{key}", ["key"]),
    putResourceSettings: documentRoute("PUT", "/resource/settings/{key}", ["key", json()]),
    getAllUserSettings: documentRoute("GET", "/user/settings"),
    getAllResourceSettings: documentRoute("GET", "/resource/settings"),
    getUsers: documentRoute("POST", "/users", [], usersAnswer),

    // Bundles, and messages to other users:
    update: documentRoute("POST", "/update", [json<UpdatePayload>()], updateAnswer),
    updateNonConflict: documentRoute("POST", "/update/nc", [json<UpdatePayload>()], updateAnswer),
    updateCompressed: documentRoute("POST", "/update/compressed", ["form"], updateAnswer),
    updateNonConflictCompressed: documentRoute("POST", "/update/nc/compressed", ["form"], updateAnswer),
    exchange: documentRoute("POST", "/exchange", [json<ExchangeBody>()], exchangeAnswer),
    exchangeNonConflict: documentRoute("POST", "/exchange/nc", [json<ExchangeBody>()], exchangeAnswer),
    relay: documentRoute("POST", "/relay", [json<RelayBody>()]),
    getTimelineHistory: documentRoute("POST", "/timeline", [json<TimelineRequest>()], timelineHistory),
    getSessions: documentRoute("POST", "/sessions", [json<SessionsRequest>()], sessionsAnswer),
    getBundles: documentRoute("POST", "/bundles", [json<BundlesRequest>()], bundlesAnswer),
    getBundlesByIds: documentRoute("POST", "/bundles/ids", [json<BundlesByIdsRequest>()], bundlesAnswer),
    getCompressedBundle: documentRoute("POST", "/bundle/compressed", [json()], bundleRecord),
    markBundleInvalid: documentRoute("POST", "/bundle/invalid", [json()]),

    // Ranges that workbooks import from each other:
    rangeStatus: documentRoute("POST", "/range/status", [json()]),
    getRangeToken: documentRoute("POST", "/range/token", [json()]),
    removeRange: documentRoute("POST", "/range/remove", [json()]),
    incomingRange: documentRoute("POST", "/range/incoming"),
    getRangeBundles: documentRoute("POST", "/range/bundles", [json()], rangeUpdates),
    getCompressedRangeBundle: documentRoute("POST", "/range/bundle/compressed", [json()]),

    // Joining a session, and its state:
    initialAuth: route("POST", "/session/main/auth/initial", ["query"]),
    retryAuth: documentRoute("POST", "/auth/retry", ["query"], authAnswer),
    /** Fails with the `reason` "TOGGLE_EDITOR" if the document was opened in another editor. */
    reconnect: documentRoute("POST", "/auth/reconnect", ["query"], reconnectAnswer),
    reconnectOptions: documentRoute("OPTIONS", "/auth/reconnect"),
    switchAuthenticate: route("POST", "/session/main/auth/switch", ["query"]),
    switchAuthenticateOptions: route("OPTIONS", "/session/main/auth/switch", []),
    pellixSecretSign: documentRoute("POST", "/pellix/sign", [], pushParameters),
    pollStatus: documentRoute("POST", "/poll/status", ["query"]),
    pollStatusSync: documentRoute("POST", "/poll/status/sync", ["query"], sessionStatus),
    pollPermissions: documentRoute("POST", "/poll/permissions"),
    pollPermissionsSync: documentRoute("POST", "/poll/permissions/sync"),
    ping: documentRoute("POST", "/ping"),
    changeMode: documentRoute("POST", "/mode", [json<{ editor: boolean }>()], modeAnswer),
    closeUser: documentRoute("POST", "/close"),
    rename: documentRoute("POST", "/rename", [json<{ name: string }>()]),
    getStaticSettings: route("GET", "/session/main/static-settings", []),

    // Pictures, and uploaded copies of a document:
    /**
     * The form has an `index` and the data in `asset`. Fails with 409 if the user has another picture with the same
     * index.
     */
    uploadAsset: documentRoute("POST", "/asset/upload", ["form"], assetAnswer),
    uploadUrlAsset: documentRoute("POST", "/asset/upload/url", [json<AssetAddress>()], assetAnswer),
    /** Returns the status of a picture that the user has added. */
    touchAsset: documentRoute("POST", "/asset/touch/{index}", ["index"], assetAnswer),
    /** Fails with 404 if the picture is missing or still being checked, and with 403 if it isn't safe. */
    downloadAsset: documentRoute("POST", "/asset/download", [json<AssetRequest>()], "blob"),
    uploadSnapshotRecovery: documentRoute("POST", "/recovery/upload", ["form"], recoveryUpload),
    downloadSnapshotRecovery: documentRoute("GET", "/recovery/download", ["query"], "blob"),
    downloadSnapshotRecoveryHead: documentRoute("HEAD", "/recovery/download", ["query"], "raw"),

    // Text and formulas written by the server's AI:
    aiTextSend: documentRoute("POST", "/ai/text/send", [json(), "query"]),
    aiTextPoll: documentRoute("POST", "/ai/text/poll", [json(), "query"]),
    aiTextCancel: documentRoute("POST", "/ai/text/cancel", [json(), "query"]),
    aiTextLimits: documentRoute("GET", "/ai/text/limits", ["query"]),
    aiSend: documentRoute("POST", "/ai/send", [json(), "query"]),
    aiPoll: documentRoute("POST", "/ai/poll", [json(), "query"]),
    aiFormulaSend2: documentRoute("POST", "/ai/formula/v2/send", [json(), "query"]),
    aiFormulaPoll2: documentRoute("POST", "/ai/formula/v2/poll", [json(), "query"]),
    aiFormulaCancel2: documentRoute("POST", "/ai/formula/v2/cancel", [json(), "query"]),
    aiFormulaLimits: documentRoute("GET", "/ai/formula/limits", ["query"]),
    aiFormulaRate: documentRoute("POST", "/ai/formula/rate", [json()]),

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

export type SessionRouteName = keyof typeof routes.session;
