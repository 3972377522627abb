import { keepEventHistory } from "@zorvy/document-crdt";
import { documentHost, frameStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { appSettings } from "../AppSettings.ts";
import { selectionSharing } from "../presence/SelectionSharing.ts";
import { TextSelectionSharing } from "../presence/text/TextSelectionSharing.ts";
import { textPresenceFeature } from "../presence/text/textPresenceFeature.ts";
import { SessionFrameStore } from "../session/SessionFrameStore.ts";
import { useSessionServices } from "../session/useSessionServices.ts";
import { DocumentSessionHost } from "./DocumentSessionHost.ts";

class DocumentFrameStore extends SessionFrameStore {
  protected override readonly ownFeatures = [textPresenceFeature];
}

/** Makes this a page that edits a document with others, on a server. No service may be in use yet. */
export async function useSession(): Promise<void> {
  if (appSettings().editing === "crdt") keepEventHistory();
  useSessionServices();
  service.override(frameStore, DocumentFrameStore);
  service.override(selectionSharing, TextSelectionSharing);
  service.override(documentHost, DocumentSessionHost);
}
