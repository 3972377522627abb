// Ports, and requests over them.

export { bindTable, type EndpointHandlers, registerHandlers, releaseChannelTable } from "./endpoints/endpointTable.ts";
export type { Answer } from "./peer/ChannelAdapter.ts";
export { ChannelTimeoutError } from "./peer/ChannelTimeoutError.ts";
export { ChannelClosedError, PortPeer } from "./peer/PortPeer.ts";
export { MessageChannelPort } from "./ports/MessageChannelPort.ts";
export type { Port } from "./ports/Port.ts";
export { BinaryTransfer, type TransferStage } from "./transfer/BinaryTransfer.ts";

// The requests between windows and the main process.

export { type EditorWindowChannels, editorWindowChannels, SAVE_HAS_PRIORITY } from "./tables/editorWindowChannels.ts";
export { featureFlagsChannels } from "./tables/featureFlagsChannels.ts";
export { type LandingWindowChannels, landingWindowChannels } from "./tables/landingWindowChannels.ts";
export { MAX_COPIES, type PrintChoice, type PrintOffer, printDialogChannels } from "./tables/printDialogChannels.ts";

// Their payloads.

export { rendererStateBootstrap } from "./bootstrap/rendererStateBootstrap.ts";
export { LOG_PATH, type LogLine, toLogJson, toLogLine } from "./logLine.ts";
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
export { DirtyState, FileInfoKind, type OpeningMeasurements, type PageMark } from "./payloads/fileState.ts";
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
export { type ClientSettings, pickClientSettings } from "./settings/clientSettings.ts";
export { pickUserSettings, type UserSettings } from "./settings/userSettings.ts";

// The requests of the main process and of renderers to the conversion worker.

export type {
  CheckInput,
  ConversionCommands,
  ConversionFailure,
  ConversionMethod,
  ConversionResult,
  FileContents,
  OpenInput,
  OpeningEncoding,
  SavedFile,
  SaveInput,
  WorkerReport,
  WorkerRequest,
} from "./conversion/ConversionCommands.ts";
export {
  type ConversionMethods,
  type ConversionReply,
  decodeValue,
  type EncodedValue,
  encodeValue,
  type FirstRows,
  type OpenedDocument,
  type OpenedPackage,
  type OpenedSpreadsheet,
} from "./conversion/ConversionMethods.ts";

// The renderer's side, and the bridge script.

export type { BridgeHost } from "./bridge/BridgeHost.ts";
export { bridgeScript, conversionChannels } from "./bridge/bridgeScript.ts";
export { Analytics, analytics } from "./page/Analytics.ts";
export { bindPageTable, pageConnection } from "./page/bindPageTable.ts";
export { DesktopLogger } from "./page/DesktopLogger.ts";
export { desktopSessionStore } from "./page/DesktopSessionStore.ts";
export { desktopUpdateNoticeStore } from "./page/DesktopUpdateNoticeStore.ts";
export { type InitialState, initialState } from "./page/initialState.ts";
export { LoadTimingMarks, reportOpeningMeasurements } from "./page/LoadTimingMarks.ts";
export { supportReportStore } from "./page/SupportReportStore.ts";

// The main process's side.

export type { ChannelListener, FrameHost, NavigationStart, PageHost } from "./window/PageHost.ts";
export { PortIntake } from "./window/PortIntake.ts";
export type { PageWindow } from "./window/WindowPorts.ts";
export {
  editorWindowAPI,
  featureFlagsAPI,
  landingWindowAPI,
  tallyoAPI,
  windowPorts,
} from "./window/windowAPI.ts";
