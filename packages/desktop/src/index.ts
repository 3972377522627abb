export { startApplication } from "./application/startApplication.ts";
export type { AuthConfig } from "./config/AuthConfig.ts";
export type { DesktopConfig } from "./config/desktopConfig.ts";
export type { AnalyticsCounter, ProductAddresses } from "./config/ProductAddresses.ts";
export { DeveloperTools } from "./DevtoolsManager/DeveloperTools.ts";
// The messages of the print helper.
export type { PrintHelperEvent } from "./printing/PrintProtocol.ts";
