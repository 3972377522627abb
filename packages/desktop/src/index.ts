export { startApplication } from "./application/startApplication.ts";
export type { Addresses, Counter } from "./config/Addresses.ts";
export type { AuthConfig } from "./config/AuthConfig.ts";
export type { DesktopConfig } from "./config/desktopConfig.ts";
export { DeveloperTools } from "./DevtoolsManager/DeveloperTools.ts";
// What the print helper tells the application.
export type { PrintHelperEvent } from "./printing/PrintProtocol.ts";
