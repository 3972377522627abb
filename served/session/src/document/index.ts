import { appSettings } from "../settings/AppSettings.ts";
import { setUpDocumentSession, setUpDocumentViewer, setUpStandaloneDocument } from "./profiles.ts";

/** Replaced by the build. */
declare const DRAFTS: boolean;

/** Sets up a web page that shows or edits a document on a server. Call it before any service is used. */
export async function setUpSession(): Promise<void> {
  const { profile } = appSettings();
  const isViewed = profile === "viewer";
  const chooseServices = {
    web: setUpDocumentSession,
    viewer: setUpDocumentViewer,
    standalone: setUpStandaloneDocument,
  };
  chooseServices[profile]();
  if (DRAFTS && isViewed) (await import("./offerDrafts.ts")).offerDrafts();
}
