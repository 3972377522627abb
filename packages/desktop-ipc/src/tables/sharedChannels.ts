import * as v from "valibot";
import { defineEndpoint } from "../endpoints/Endpoint.ts";
import { bytes } from "../payloads/capturedSnapshot.ts";
import { desktopSession } from "../payloads/desktopSession.ts";
import { desktopUpdate } from "../payloads/desktopUpdate.ts";
import { supportReport } from "../payloads/supportReport.ts";

/** Pictures of the web, which pages can't reach by themselves. */
export const imageChannels = () => ({
  /** Answers the picture at a web or data address that the user or the account service has named. */
  FetchImage: defineEndpoint("image:fetch", "main", { request: v.string(), response: bytes }),
});

/** Who is signed in. */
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

/** Each change of state in these groups, with the endpoint that answers the whole state. */
export const sharedStateSnapshotRequests = {
  "desktop-session:changed": "desktop-session:get-snapshot",
  "desktop-update:changed": "desktop-update:get-snapshot",
  "support-report:changed": "support-report:get-snapshot",
};
