/**
 * What an editor needs to talk with the server of an editing session: requests, their pace, the session's status and the
 * push channel. It knows neither documents nor pages; what it needs of them comes in through small interfaces.
 */

// Requests: one operation for each route.

export {
  AbortError,
  ClientNetworkError,
  NetworkError,
  type NetworkErrorOptions,
  PersistentNetworkError,
  RequestErrorCode,
  TransientNetworkError,
} from "./errors/NetworkError.ts";
export { gzipJsonBody } from "./http/gzipJsonBody.ts";
export { recoveryCopyAddress } from "./requests/addressOf.ts";
export type { SessionClientOptions } from "./requests/RequestSender.ts";
export { createSessionApiClient, type SessionApiClient, sessionClientOptions } from "./requests/SessionApiClient.ts";
export type { RequestOptions } from "./requests/SessionRequest.ts";
export { type ResponseMiddleware, tokenExpiryMiddleware } from "./requests/tokenExpiryMiddleware.ts";

// What the server is asked, and what it answers.

export type {
  AssetAnswer,
  AssetVerdict,
  BundleRecord,
  PushContent,
  PushParameters,
  SessionInfo,
  SessionRecord,
  SessionStatus,
  SessionUser,
  ViewerStatus,
} from "./routes/answers.ts";
export type {
  BundlesByIdsRequest,
  BundlesRequest,
  ExchangeBody,
  ExportFormat,
  RelayBody,
  SessionsRequest,
  TimelineRequest,
  UpdatePayload,
} from "./routes/inputs.ts";

// When requests go out.

export { type LifecyclePhase, type PageState, type RequestAccess, Restriction } from "./pacing/PageState.ts";
export { pollingIntervals } from "./pacing/pollingIntervals.ts";
export { type QueuedRequestOptions, queuedRequest } from "./pacing/queuedRequest.ts";
export { RequestQueue } from "./pacing/RequestQueue.ts";
export {
  defaultSendPace,
  type SendChannel,
  type SendObservation,
  SendOverflowError,
  type SendPace,
  SendScheduler,
} from "./pacing/SendScheduler.ts";

// What comes back: the session's status and the push channel.

export { type PushConnection, type PushCursor, PushSocket, type PushSource } from "./push/PushSocket.ts";
export type { PushSubscription } from "./push/pushSubscribeUrl.ts";
export type { PushNotification } from "./push/readPushFrame.ts";
export { StatusPoll, type StatusPollPage } from "./status/StatusPoll.ts";
export { type PrefetchSession, StatusPrefetch } from "./status/StatusPrefetch.ts";

// The session that a page belongs to, and where its users are in the document.

export { accessRenewal } from "./session/accessRenewal.ts";
export {
  RuntimeSessionInitialization,
  RuntimeSessionInitializationError,
  runtimeSessionInitialization,
} from "./session/RuntimeSessionInitialization.ts";
export {
  readSessionStartParameters,
  type SessionStartParameters,
  sessionStartQuery,
  startParametersOf,
} from "./session/readSessionStartParameters.ts";
export {
  type RemoteSelection,
  type SelectionPage,
  SelectionRelay,
  type SharedSelection,
} from "./session/SelectionRelay.ts";
export { type SessionAccess, SessionStore } from "./session/SessionStore.ts";

// Keeping a document equal with those of the others.

export { NumberedExchange, type OwnBundle } from "./sync/NumberedExchange.ts";
export {
  type LoadedBundle,
  type SendReceipt,
  type ServerSession,
  SessionRequester,
  type SyncRequester,
} from "./sync/SessionRequester.ts";
export type { IncomingEdit, SharedDocument, Transmission } from "./sync/SharedDocument.ts";
export { SyncClient, type SyncCursor, type SyncDeadlock, type SyncPage } from "./sync/SyncClient.ts";

// What outlives a page that is closed without a network.

export { OfflineBaseUnrecoverableError } from "./offline/OfflineBaseUnrecoverableError.ts";
export { OfflineCoordinator } from "./offline/OfflineCoordinator.ts";
export { OfflineDb, OfflineStorageLostError } from "./offline/OfflineDb.ts";
export type { OfflinePage, UnsentEdits } from "./offline/OfflinePage.ts";
export { OfflineQueueDumper, OfflineQueuePublicationError } from "./offline/OfflineQueueDumper.ts";
export { countOfflineEdits, type OfflineQueue, type OfflineRecord } from "./offline/OfflineRecord.ts";
export type { RecordStore } from "./offline/RecordStore.ts";
export { StableTabIdService } from "./offline/StableTabIdService.ts";
export { TabLivenessService } from "./offline/TabLivenessService.ts";
export { UnsentPictures } from "./offline/UnsentPictures.ts";
export type { OfflineDocument } from "./sync/OfflineDocument.ts";
