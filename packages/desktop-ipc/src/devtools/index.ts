// The shared code of the developer tools. Released windows never load it.

export { portConfirmation, WINDOW_PORT_CHANNEL } from "../window/windowPortChannel.ts";
export { devtoolsAPI } from "./devtoolsAPI.ts";
export { type DevtoolsChannels, devtoolsChannels } from "./devtoolsChannels.ts";
export {
  applySurfaceChanges,
  type DevtoolsChange,
  type DevtoolsSettingsData,
  type DevtoolsState,
  type DevtoolsSurface,
  defaultDevtoolsSettings,
  devtoolsSettings,
  isDevtoolsChange,
  migrateDevtoolsSettings,
  type UpdateSimulation,
} from "./devtoolsSettings.ts";
export type { CapturedLog, CapturedLogEntry, DesktopStatus, Diagnostics } from "./diagnostics.ts";
export type { OpenMetricStage, OpenMetricsAnalysis, OpenMetricsReport } from "./openMetricsReport.ts";
