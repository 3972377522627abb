import { appSettings } from "../settings/AppSettings.ts";
import { useDocumentSession, useDocumentViewer, useStandaloneDocument } from "./profiles.ts";

/** The build puts its own value here. */
declare const DRAFTS: boolean;

/** Makes this a page that shows or edits a document of a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  const { profile } = appSettings();
  const isViewed = profile === "viewer";
  const chooseServices = { web: useDocumentSession, viewer: useDocumentViewer, standalone: useStandaloneDocument };
  chooseServices[profile]();
  if (DRAFTS && isViewed) (await import("./offerDrafts.ts")).offerDrafts();
}
