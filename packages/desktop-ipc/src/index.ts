export type { BridgeHost } from "./BridgeHost.ts";
// What a window starts with, and settings.
export { readRendererStateBootstrap, rendererStateBootstrap } from "./bootstrap/rendererStateBootstrap.ts";
// The page's end, and the bridge script between the two.
export { bridgeScript, conversionChannels } from "./bridge/bridgeScript.ts";
export type {
  CheckInput,
  Conversion,
  ConversionCommands,
  ConversionFailure,
  ConversionMethod,
  FileContents,
  OpenInput,
  SavedFile,
  SaveInput,
  WorkerReport,
  WorkerRequest,
} from "./conversion/ConversionCommands.ts";
export {
  type ConversionMethods,
  type ConversionReply,
  type ConversionRequest,
  decodeValue,
  type EncodedValue,
  encodeValue,
  type FirstRows,
  type OpenedDocument,
  type OpenedPackage,
  type OpenedSpreadsheet,
} from "./conversion/ConversionMethods.ts";
// Endpoints and their tables.
export { defineEndpoint, type Endpoint, type EndpointHandler, type EndpointSide } from "./endpoints/Endpoint.ts";
export {
  bindTable,
  type EndpointHandlers,
  type EndpointTable,
  registerHandlers,
  releaseChannelTable,
} from "./endpoints/endpointTable.ts";
export { LOG_PATH, type LogLine, toLogJson, toLogLine } from "./logLine.ts";
// Binary transfer over one port.
export { type ChannelEnd, MessageChannelPort } from "./MessageChannelPort.ts";
export type { ChannelEvent, ChannelListener, FrameHost, NavigationStart, PageHost } from "./PageHost.ts";
export type { Port } from "./Port.ts";
export { Analytics, analytics } from "./page/Analytics.ts";
export { bindPageTable, pageConnection } from "./page/bindPageTable.ts";
export { DesktopLogger } from "./page/DesktopLogger.ts";
export { type DesktopSessionStore, desktopSessionStore } from "./page/DesktopSessionStore.ts";
export { desktopUpdateNoticeStore, type SimulatedUpdate } from "./page/DesktopUpdateNoticeStore.ts";
export { type FirstState, firstState } from "./page/firstState.ts";
export { LoadTimingMarks, reportOpeningMeasurements } from "./page/LoadTimingMarks.ts";
export { supportReportStore } from "./page/SupportReportStore.ts";
// What travels through them.
export {
  type AssetReference,
  type CapturedAsset,
  type CapturedSnapshot,
  type PrintSnapshot,
  type SaveRequest,
  SaveType,
} from "./payloads/capturedSnapshot.ts";
export type { AccountProfile, AuthState, DesktopSession } from "./payloads/desktopSession.ts";
export type { DesktopUpdate } from "./payloads/desktopUpdate.ts";
export { type FeatureFlags, isFeatureFlags } from "./payloads/featureFlags.ts";
export {
  DirtyState,
  type FileInfo,
  FileInfoKind,
  type OpeningMeasurements,
  type PageMark,
} from "./payloads/fileState.ts";
export type { HelpPages } from "./payloads/helpPages.ts";
export type {
  DeleteOutcome,
  FilePresence,
  QuickFolder,
  QuickFolderRole,
  RecentFileEntry,
  RecentFileFailure,
  RecentLocation,
} from "./payloads/recentFile.ts";
export type { RecoverableDraft, RecoveryChoice, RecoveryDocument, RecoveryStatus } from "./payloads/recovery.ts";
export type { SupportReport } from "./payloads/supportReport.ts";
export { UIAction, type UIActionMessage } from "./payloads/uiAction.ts";
// Requests and answers.
export type { AdapterOptions, Answer, ChannelAdapter, ChannelHandler } from "./peer/ChannelAdapter.ts";
export { ChannelClosedError } from "./peer/ChannelClosedError.ts";
export { ChannelTimeoutError } from "./peer/ChannelTimeoutError.ts";
export { type DisconnectReason, PortPeer } from "./peer/PortPeer.ts";
export { type ClientSettings, pickClientSettings } from "./settings/clientSettings.ts";
export { isBoundedJson } from "./settings/isBoundedJson.ts";
export { pickUserSettings, type UserSettings } from "./settings/userSettings.ts";
export { type EditorWindowChannels, editorWindowChannels } from "./tables/editorWindowChannels.ts";
export { type FeatureFlagsChannels, featureFlagsChannels } from "./tables/featureFlagsChannels.ts";
export { type LandingWindowChannels, landingWindowChannels } from "./tables/landingWindowChannels.ts";
export {
  MOST_COPIES,
  type PrintChoice,
  type PrintDialogChannels,
  type PrintOffer,
  printDialogChannels,
} from "./tables/printDialogChannels.ts";
export { type TallyoChannels, tallyoChannels } from "./tables/tallyoChannels.ts";
export { BinaryTransfer, type TransferFrame, type TransferStage } from "./transfer/BinaryTransfer.ts";
export { encodeBinaryMessage, type TransferKind } from "./transfer/binaryMessage.ts";
// The main process's end of a window.
export { isTrustedPage } from "./window/isTrustedPage.ts";
export { PortIntake, type PortReceiver } from "./window/PortIntake.ts";
export { type PageWindow, WindowPorts } from "./window/WindowPorts.ts";
export {
  editorWindowAPI,
  featureFlagsAPI,
  landingWindowAPI,
  tallyoAPI,
  windowPorts,
} from "./window/windowAPI.ts";
