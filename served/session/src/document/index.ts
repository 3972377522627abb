import { appSettings } from "../settings/AppSettings.ts";
import { useDocumentSession, useDocumentViewer } from "./profiles.ts";

/** The build puts its own value here. */
declare const DRAFTS: boolean;

/** Makes this a page that shows or edits a document of a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  const isViewed = appSettings().profile === "viewer";
  const chooseServices = isViewed ? useDocumentViewer : useDocumentSession;
  chooseServices();
  if (DRAFTS && isViewed) (await import("./offerDrafts.ts")).offerDrafts();
}
