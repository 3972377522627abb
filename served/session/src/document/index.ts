import { appSettings } from "../settings/AppSettings.ts";
import { useDocumentSession, useDocumentViewer, useStandaloneDocument } from "./profiles.ts";

/** Replaced by the build. */
declare const DRAFTS: boolean;

/** Sets up a web page that shows or edits a document on a server. Call it before any service is used. */
export async function useSession(): Promise<void> {
  const { profile } = appSettings();
  const isViewed = profile === "viewer";
  const chooseServices = { web: useDocumentSession, viewer: useDocumentViewer, standalone: useStandaloneDocument };
  chooseServices[profile]();
  if (DRAFTS && isViewed) (await import("./offerDrafts.ts")).offerDrafts();
}
