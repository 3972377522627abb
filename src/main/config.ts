/*
 * Gathers what distinguishes this application from others on the same desktop code: its identity,
 * the page and bridge script for each kind of window, and the files it opens. An entry point
 * passes the object on, with build values merged in.
 */
import { DocumentKind, product } from "@zorvy/constants";
import type { DesktopConfig } from "@zorvy/desktop";
import documentBridge from "./documentBridge.ts?script";
import { fileContexts, openFileFilters } from "./fileContexts.ts";
import landingBridge from "./landingBridge.ts?script";
import { version } from "./package.json";
import spreadsheetBridge from "./spreadsheetBridge.ts?script";

/** The configuration that makes the shared main process this application. The build adds its own values. */
export const config: DesktopConfig = {
  identity: product,
  version,
  authProtocol: "zorvy",
  deployment: { kind: "off" },
  defaultWindow: "landing",
  openFileFilters,
  windows: {
    landing: { page: "landing_window/index.html", bridgeScript: landingBridge },
    [DocumentKind.DOC]: { page: "document_window/index.html", bridgeScript: documentBridge },
    [DocumentKind.XLS]: { page: "spreadsheet_window/index.html", bridgeScript: spreadsheetBridge },
  },
  fileContexts,
  // The import runs inside the function, so the conversion module is loaded only when this is
  // called.
  loadConversion: async () => (await import("@zorvy/conversion")).serveConversion,
};
