import { keepEventHistory } from "@zorvy/document-crdt";
import { documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { appSettings } from "../AppSettings.ts";
import { useSessionServices } from "../session/useSessionServices.ts";
import { DocumentSessionHost } from "./DocumentSessionHost.ts";

/** Makes this a page that edits a document with others, on a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  if (appSettings().editing === "crdt") keepEventHistory();
  useSessionServices();
  service.override(documentHost, DocumentSessionHost);
}
