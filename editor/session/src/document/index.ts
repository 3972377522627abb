import { appSettings } from "../AppSettings.ts";
import { useDocumentSession, useDocumentViewer } from "./profiles.ts";

/** Makes this a page that shows or edits a document of a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  const chooseServices = appSettings().profile === "viewer" ? useDocumentViewer : useDocumentSession;
  chooseServices();
}
