/** Exports for tests and scripts that run the application and inspect its data. */
export { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
export type { ApplicationConfig } from "../application/startApplication.ts";
export { MainLogger } from "../logging/MainLogger.ts";
export { featureFlagsSettings } from "../SettingsManager/FeatureFlagsSettings.ts";
export { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";
