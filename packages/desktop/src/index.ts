export type { UpdaterConfig } from "@zorvy/updater";
// What a running main process knows and keeps.
export { autoRecoverManager } from "./AutoRecoverManager/AutoRecoverManager.ts";
// The application: its start, its configuration, and what it needs of those who read and write documents.
export { type ApplicationConfig, startApplication } from "./application/startApplication.ts";
export { appSession, type QuitIntent, type QuitState } from "./appSession.ts";
export type { Addresses, Counter } from "./config/Addresses.ts";
export type { AuthConfig } from "./config/AuthConfig.ts";
export { type DesktopConfig, desktopConfig } from "./config/desktopConfig.ts";
export type { FileContext } from "./config/FileContext.ts";
export { DeveloperTools } from "./DevtoolsManager/DeveloperTools.ts";
export { MainLogger } from "./logging/MainLogger.ts";
export { NetworkSystem } from "./network/NetworkSystem.ts";
export type { Measurements } from "./openMetrics/Measurements.ts";
// What the print helper answers.
export type { PrintHelperEvent } from "./printing/PrintProtocol.ts";
export { KeyedOperationQueue, SerialOperationQueue } from "./SerialOperationQueue.ts";
export { featureFlagsSettings } from "./SettingsManager/FeatureFlagsSettings.ts";
export { defaultClientSettings, type KnownFile, type KnownFiles } from "./SettingsManager/FileSettings.ts";
export { SettingsManager } from "./SettingsManager/SettingsManager.ts";
export { type SystemInfo, systemInfo } from "./system/SystemInfoService.ts";
export { updateFeedback } from "./UpdateManager/UpdateFeedback.ts";
export type {
  DocumentFactory,
  EditedDocument,
  EditedDocumentOptions,
  OpenOutcome,
  SaveRefusal,
  SaveTargetGuard,
} from "./WindowManager/EditedDocument.ts";
export { type SaveFilters, ZorvyDialog } from "./ZorvyDialog.ts";
