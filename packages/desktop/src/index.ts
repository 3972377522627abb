export { startApplication } from "./application/startApplication.ts";
export type { Addresses, Counter } from "./config/Addresses.ts";
export type { AuthConfig } from "./config/AuthConfig.ts";
export type { DesktopConfig } from "./config/desktopConfig.ts";
export { DeveloperTools } from "./DevtoolsManager/DeveloperTools.ts";
// The messages of the print helper.
export type { PrintHelperEvent } from "./printing/PrintProtocol.ts";
