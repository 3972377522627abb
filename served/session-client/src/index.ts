/**
 * The client for the server of an editing session: requests and their rate limits, the status of the session, and the
 * push channel. Independent of documents and web pages, which provide what it needs through small interfaces.
 */

// Requests, with one method for each route.

export { handleStatus } from "./errors/handleStatus.ts";
export {
  ClientNetworkError,
  NetworkError,
  PersistentNetworkError,
  RequestErrorCode,
  TransientNetworkError,
} from "./errors/NetworkError.ts";
export { gzipJsonBody } from "./http/gzipJsonBody.ts";
export { sessionAddress } from "./requests/requestUrl.ts";
export { createSessionApiClient, type SessionApiClient, sessionClientOptions } from "./requests/SessionApiClient.ts";

// The data of requests and responses.

export type { ExportFormat, SessionsRequest, UpdatePayload } from "./routes/inputs.ts";
export type {
  AssetCheckResult,
  AssetResponse,
  PushContent,
  SessionInfo,
  SessionStatus,
  SessionUser,
  ViewerStatus,
} from "./routes/responses.ts";

// Scheduling of requests.

export { type LifecyclePhase, type PageState, Restriction } from "./pacing/PageState.ts";
export { pollingIntervals } from "./pacing/pollingIntervals.ts";
export { queuedRequest } from "./pacing/queuedRequest.ts";
export { RequestQueue } from "./pacing/RequestQueue.ts";
export { defaultSendPace, SendScheduler } from "./pacing/SendScheduler.ts";

// The session's status and the push channel.

export { PushSocket } from "./push/PushSocket.ts";
export { StatusPoll } from "./status/StatusPoll.ts";
export { StatusPrefetch } from "./status/StatusPrefetch.ts";

// The web page's session, and the selections of its users.

export { createAccessRenewal } from "./session/createAccessRenewal.ts";
export { runtimeSessionInitialization } from "./session/RuntimeSessionInitialization.ts";
export {
  formatSessionStartQuery,
  parseSwitchResponse,
  readSessionStartParameters,
  type SessionStartParameters,
} from "./session/readSessionStartParameters.ts";
export { type RemoteSelection, SelectionRelay, type SharedSelection } from "./session/SelectionRelay.ts";
export { SessionStore } from "./session/SessionStore.ts";

// Keeping a document in sync with other users.

export { NumberedExchange } from "./sync/NumberedExchange.ts";
export { type SendReceipt, type ServerSession, SessionRequester, type SyncRequester } from "./sync/SessionRequester.ts";
export type { IncomingEdit, SharedDocument, Transmission } from "./sync/SharedDocument.ts";
export { SyncClient, type SyncCursor, type SyncDeadlock, type SyncPageApi } from "./sync/SyncClient.ts";

// Storage for unsent edits of web pages that are closed while offline.

export { OfflineBaseUnrecoverableError } from "./offline/OfflineBaseUnrecoverableError.ts";
export { OfflineCoordinator } from "./offline/OfflineCoordinator.ts";
export { OfflineDb } from "./offline/OfflineDb.ts";
export type { OfflinePageState, UnsentEdits } from "./offline/OfflinePageState.ts";
export { OfflineQueueDumper } from "./offline/OfflineQueueDumper.ts";
export { countOfflineEdits, type OfflineQueue, type OfflineRecord } from "./offline/OfflineRecord.ts";
export { StableTabIdService } from "./offline/StableTabIdService.ts";
export { TabLivenessService } from "./offline/TabLivenessService.ts";
export { UnsentPictures } from "./offline/UnsentPictures.ts";
export type { OfflineDocument } from "./sync/OfflineDocument.ts";
