import { enableCommandHistory, enableEventHistory } from "@zorvy/document-crdt";
import { documentHost, frameStore } from "@zorvy/editor-shared";
import { assetManager } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { ServedFrameStore } from "../page/ServedFrameStore.ts";
import { SessionFrameStore } from "../page/SessionFrameStore.ts";
import { setUpSessionServices } from "../page/setUpSessionServices.ts";
import { setUpWebPage } from "../page/setUpWebPage.ts";
import { selectionSharing } from "../presence/SelectionSharing.ts";
import { TextSelectionSharing } from "../presence/text/TextSelectionSharing.ts";
import { textPresenceFeature } from "../presence/text/textPresenceFeature.ts";
import { appSettings } from "../settings/AppSettings.ts";
import { setUpViewerServices } from "../viewer/setUpViewerServices.ts";
import { DocumentSessionHost } from "./DocumentSessionHost.ts";
import { DocumentViewerHost } from "./DocumentViewerHost.ts";
import { StandaloneAssetManager, StandaloneHost } from "./StandaloneHost.ts";

class DocumentFrameStore extends SessionFrameStore {
  protected override readonly ownFeatures = [textPresenceFeature];
}

/** Sets up the services of a web page that edits a shared document. */
export function setUpDocumentSession(): void {
  if (appSettings().editing === "crdt") enableEventHistory();
  else enableCommandHistory();
  setUpSessionServices();
  service.override(frameStore, DocumentFrameStore);
  service.override(selectionSharing, TextSelectionSharing);
  service.override(documentHost, DocumentSessionHost);
}

/** Sets up the services of a web page without a server. */
export function setUpStandaloneDocument(): void {
  if (appSettings().editing === "crdt") enableEventHistory();
  setUpWebPage();
  service.override(frameStore, ServedFrameStore);
  service.override(assetManager, StandaloneAssetManager);
  service.override(documentHost, StandaloneHost);
}

/** Sets up the services of a web page that shows a document in the viewer. */
export function setUpDocumentViewer(): void {
  setUpViewerServices();
  service.override(documentHost, DocumentViewerHost);
}
