import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { byteArray, packedPart } from "../payloads/capturedSnapshot.ts";
import { devtoolsChange, devtoolsState } from "./devtoolsSettings.ts";
import { desktopStatus, diagnostics } from "./diagnostics.ts";

/** The endpoints of the developer tools. The main process only handles them in the developers' build. */
export const devtoolsChannels = () => ({
  Connect: defineEndpoint("devtools:connect", "main", { response: devtoolsState }),
  Changed: defineEndpoint("devtools:changed", "renderer", { request: devtoolsState }),
  Change: defineEndpoint("devtools:change", "main", {
    request: devtoolsChange,
    response: devtoolsState,
    refusal: "Invalid DevTools change",
  }),
  /** Restores the defaults of all settings, but leaves the tools enabled. */
  Reset: defineEndpoint("devtools:reset", "main", { response: devtoolsState }),
  /** Enables or disables the tools in all windows. */
  SetEnabled: defineEndpoint("devtools:set-enabled", "main", { request: v.boolean(), response: devtoolsState }),
  /** Shows or hides the browser's own developer tools. */
  ToggleConsole: defineEndpoint("devtools:toggle-console", "main"),
  /** Builds a package file from its parts. */
  PackParts: defineEndpoint("devtools:pack-parts", "main", {
    request: v.record(v.string(), v.union([byteArray, packedPart])),
    response: byteArray,
  }),
  /** Opens a package as a new document. */
  OpenPackage: defineEndpoint("devtools:open-package", "main", { request: byteArray }),

  // The following endpoints fail while the tools are disabled.
  /** Returns the log lines after this sequence number. */
  ReadDiagnostics: defineEndpoint("devtools:read-diagnostics", "main", { request: v.number(), response: diagnostics }),
  /** Clears the log for all windows. */
  ClearDiagnostics: defineEndpoint("devtools:clear-diagnostics", "main", { response: diagnostics }),
  GetDesktopStatus: defineEndpoint("devtools:get-status", "main", { response: desktopStatus }),
  /** Returns the path of the opened folder. */
  OpenDesktopDirectory: defineEndpoint("devtools:open-directory", "main", {
    request: v.picklist(["settings", "logs", "installation-logs", "updater"]),
    response: v.string(),
  }),
  MaintainDesktop: defineEndpoint("devtools:maintain", "main", {
    request: v.picklist(["reset-intro", "reset-updater", "reset-desktop"]),
    response: v.picklist(["done", "cancelled", "quitting"]),
  }),
});

export type DevtoolsChannels = ReturnType<typeof devtoolsChannels>;
