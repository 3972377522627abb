import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { byteArray } from "../payloads/capturedSnapshot.ts";
import { desktopSession } from "../payloads/desktopSession.ts";
import { desktopUpdate } from "../payloads/desktopUpdate.ts";
import { supportReport } from "../payloads/supportReport.ts";

/** Pictures from the web, which renderers can't access themselves. */
export const imageChannels = () => ({
  /** Returns the picture at a web or data address that comes from the user or the account service. */
  FetchImage: defineEndpoint("image:fetch", "main", { request: v.string(), response: byteArray }),
});

/** The signed-in account. */
export const desktopSessionChannels = () => ({
  GetDesktopSessionSnapshot: defineEndpoint("desktop-session:get-snapshot", "main", { response: desktopSession }),
  DesktopSessionChanged: defineEndpoint("desktop-session:changed", "renderer", { request: desktopSession }),
});

/** Updates of the application. */
export const desktopUpdateChannels = () => ({
  GetDesktopUpdateSnapshot: defineEndpoint("desktop-update:get-snapshot", "main", { response: desktopUpdate }),
  InstallDesktopUpdate: defineEndpoint("desktop-update:install", "main"),
  AcknowledgeDesktopUpdateOutcome: defineEndpoint("desktop-update:acknowledge-outcome", "main", {
    request: v.string(),
  }),
  DesktopUpdateChanged: defineEndpoint("desktop-update:changed", "renderer", { request: desktopUpdate }),
});

/** The progress of a support report. */
export const supportReportChannels = () => ({
  GetSupportReportSnapshot: defineEndpoint("support-report:get-snapshot", "main", { response: supportReport }),
  SupportReportChanged: defineEndpoint("support-report:changed", "renderer", { request: supportReport }),
});

/** The channels that announce state changes, each with the endpoint that returns the whole state. */
export const sharedStateSnapshotRequests = {
  "desktop-session:changed": "desktop-session:get-snapshot",
  "desktop-update:changed": "desktop-update:get-snapshot",
  "support-report:changed": "support-report:get-snapshot",
};
