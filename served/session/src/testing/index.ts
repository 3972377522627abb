export { isStored, killWindow, switchNetwork } from "./network.ts";
export { FramedDocument, FramedWorkbook, TestHost } from "./TestHost.ts";
export { openWindow, type SharedFile, TestSite } from "./TestSite.ts";
