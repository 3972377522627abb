export type { UpdaterConfig } from "@zorvy/updater";
// The application: its start, its configuration, and what it needs of those who read and write documents.
export { startApplication } from "./main/components/application/startApplication.ts";
export type { Addresses, Counter } from "./main/components/config/Addresses.ts";
export type { AuthConfig } from "./main/components/config/AuthConfig.ts";
export { type DesktopConfig, desktopConfig } from "./main/components/config/desktopConfig.ts";
export type { FileContext } from "./main/components/config/FileContext.ts";
export { type SaveFilters, ZorvyDialog } from "./main/components/dialog/ZorvyDialog.ts";
// What a running main process knows and keeps.
export { autoRecoverManager } from "./main/manager/AutoRecoverManager/AutoRecoverManager.ts";
export { DeveloperTools } from "./main/manager/DevtoolsManager/DeveloperTools.ts";
export type { Measurements } from "./main/manager/FileManager/metrics/Measurements.ts";
export { featureFlagsSettings } from "./main/manager/SettingsManager/FeatureFlagsSettings.ts";
export { defaultClientSettings, type KnownFile, type KnownFiles } from "./main/manager/SettingsManager/FileSettings.ts";
export { SettingsManager } from "./main/manager/SettingsManager/SettingsManager.ts";
export { updateFeedback } from "./main/manager/UpdateManager/UpdateFeedback.ts";
export type {
  DocumentRoad,
  EditedDocument,
  EditedDocumentOptions,
  OpenOutcome,
  OpenStages,
  SaveRefusal,
  SaveTargetGuard,
} from "./main/manager/WindowManager/EditedDocument.ts";
// What the print helper answers.
export type { PrintHelperEvent } from "./main/printing/PrintProtocol.ts";
export { appSession, type QuitIntent, type QuitState } from "./main/services/appSession.ts";
export { MainLogger } from "./main/services/logging/MainLogger.ts";
export { NetworkSystem } from "./main/services/NetworkSystem.ts";
export { type SystemInfo, systemInfo } from "./main/services/SystemInfoService.ts";
export { KeyedOperationQueue, SerialOperationQueue } from "./main/utils/SerialOperationQueue.ts";
