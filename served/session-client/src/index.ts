/**
 * What an editor needs to talk with the server of an editing session: requests, their pace, the session's status and
 * the push channel. It knows neither documents nor pages; what it needs of them comes in through small interfaces.
 */

// Requests: one operation for each route.

export { catchStatus } from "./errors/catchStatus.ts";
export {
  ClientNetworkError,
  NetworkError,
  PersistentNetworkError,
  RequestErrorCode,
  TransientNetworkError,
} from "./errors/NetworkError.ts";
export { gzipJsonBody } from "./http/gzipJsonBody.ts";
export { sessionAddress } from "./requests/addressOf.ts";
export { createSessionApiClient, type SessionApiClient, sessionClientOptions } from "./requests/SessionApiClient.ts";

// What the server is asked, and what it answers.

export type {
  AssetAnswer,
  AssetVerdict,
  PushContent,
  SessionInfo,
  SessionStatus,
  SessionUser,
  ViewerStatus,
} from "./routes/answers.ts";
export type { ExportFormat, SessionsRequest, UpdatePayload } from "./routes/inputs.ts";

// When requests go out.

export { type LifecyclePhase, type PageState, Restriction } from "./pacing/PageState.ts";
export { pollingIntervals } from "./pacing/pollingIntervals.ts";
export { queuedRequest } from "./pacing/queuedRequest.ts";
export { RequestQueue } from "./pacing/RequestQueue.ts";
export { defaultSendPace, SendScheduler } from "./pacing/SendScheduler.ts";

// What comes back: the session's status and the push channel.

export { PushSocket } from "./push/PushSocket.ts";
export { StatusPoll } from "./status/StatusPoll.ts";
export { StatusPrefetch } from "./status/StatusPrefetch.ts";

// The session that a page belongs to, and where its users are in the document.

export { accessRenewal } from "./session/accessRenewal.ts";
export { runtimeSessionInitialization } from "./session/RuntimeSessionInitialization.ts";
export {
  readSessionStartParameters,
  type SessionStartParameters,
  sessionStartQuery,
  startParametersOf,
} from "./session/readSessionStartParameters.ts";
export { type RemoteSelection, SelectionRelay, type SharedSelection } from "./session/SelectionRelay.ts";
export { SessionStore } from "./session/SessionStore.ts";

// Keeping a document equal with those of the others.

export { NumberedExchange } from "./sync/NumberedExchange.ts";
export { type SendReceipt, type ServerSession, SessionRequester, type SyncRequester } from "./sync/SessionRequester.ts";
export type { IncomingEdit, SharedDocument, Transmission } from "./sync/SharedDocument.ts";
export { SyncClient, type SyncCursor, type SyncDeadlock, type SyncPage } from "./sync/SyncClient.ts";

// What outlives a page that is closed without a network.

export { OfflineBaseUnrecoverableError } from "./offline/OfflineBaseUnrecoverableError.ts";
export { OfflineCoordinator } from "./offline/OfflineCoordinator.ts";
export { OfflineDb } from "./offline/OfflineDb.ts";
export type { OfflinePage, UnsentEdits } from "./offline/OfflinePage.ts";
export { OfflineQueueDumper } from "./offline/OfflineQueueDumper.ts";
export { countOfflineEdits, type OfflineQueue, type OfflineRecord } from "./offline/OfflineRecord.ts";
export { StableTabIdService } from "./offline/StableTabIdService.ts";
export { TabLivenessService } from "./offline/TabLivenessService.ts";
export { UnsentPictures } from "./offline/UnsentPictures.ts";
export type { OfflineDocument } from "./sync/OfflineDocument.ts";
