import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { bytes, packedPart } from "../payloads/capturedSnapshot.ts";
import { devtoolsChange, devtoolsState } from "./devtoolsSettings.ts";
import { desktopStatus, diagnostics } from "./diagnostics.ts";

/** What the developer tools of a page ask of the main process, which answers only in the developers' configuration. */
export const devtoolsChannels = () => ({
  Connect: defineEndpoint("devtools:connect", "main", { response: devtoolsState }),
  Changed: defineEndpoint("devtools:changed", "renderer", { request: devtoolsState }),
  Change: defineEndpoint("devtools:change", "main", {
    request: devtoolsChange,
    response: devtoolsState,
    refusal: "Invalid DevTools change",
  }),
  /** Gives all settings their first values, but leaves the tools on. */
  Reset: defineEndpoint("devtools:reset", "main", { response: devtoolsState }),
  /** Switches the tools on or off in all windows. */
  SetEnabled: defineEndpoint("devtools:set-enabled", "main", { request: v.boolean(), response: devtoolsState }),
  /** Shows or hides the tools of the browser itself. */
  ToggleConsole: defineEndpoint("devtools:toggle-console", "main"),
  /** Makes a package file of its parts. */
  PackParts: defineEndpoint("devtools:pack-parts", "main", {
    request: v.record(v.string(), v.union([bytes, packedPart])),
    response: bytes,
  }),
  /** Shows a package as a new document in a window of its own. */
  OpenPackage: defineEndpoint("devtools:open-package", "main", { request: bytes }),

  // The others answer only while the tools are on.
  /** Asks for the lines of the log after the one with this number. */
  ReadDiagnostics: defineEndpoint("devtools:read-diagnostics", "main", { request: v.number(), response: diagnostics }),
  /** Empties the log for all windows. */
  ClearDiagnostics: defineEndpoint("devtools:clear-diagnostics", "main", { response: diagnostics }),
  GetDesktopStatus: defineEndpoint("devtools:get-status", "main", { response: desktopStatus }),
  /** Answers the path of the folder that it has shown. */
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
