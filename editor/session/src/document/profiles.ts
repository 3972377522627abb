import { keepEventHistory } from "@zorvy/document-crdt";
import { documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { appSettings } from "../AppSettings.ts";
import { useSessionServices } from "../session/useSessionServices.ts";
import { useViewerServices } from "../viewer/useViewerServices.ts";
import { DocumentSessionHost } from "./DocumentSessionHost.ts";
import { DocumentViewerHost } from "./DocumentViewerHost.ts";

/** Chooses what a page needs that edits a document with others. */
export function useDocumentSession(): void {
  if (appSettings().editing === "crdt") keepEventHistory();
  useSessionServices();
  service.override(documentHost, DocumentSessionHost);
}

/** Chooses what a page needs that shows a document in the frame of the viewer. */
export function useDocumentViewer(): void {
  useViewerServices();
  service.override(documentHost, DocumentViewerHost);
}
