/*
 * Shows a document that is fetched as a single chunk, and renders it as a PDF on request.
 */
import { DocumentKind } from "@zorvy/constants";
import { documentView, fileStore, renderDocument } from "@zorvy/document-editor/view";
import type { Chunk } from "@zorvy/zizove";
import { ViewerHost } from "../viewer/ViewerHost.ts";

/** Shows text documents in the viewer. */
export class DocumentViewerHost extends ViewerHost {
  constructor() {
    super(DocumentKind.DOC);
  }

  protected override async load(): Promise<void> {
    // One file has to hold the whole document here, whereas the session host joins as many chunks
    // as it is sent.
    const chunk: Chunk = await (await this.requester.downloadFile("chunk0.json")).json();
    await documentView.show(await fileStore.load(chunk));
    await documentView.whenSeen();
  }

  protected override renderPdf(signal?: AbortSignal): Promise<Blob | undefined> {
    return renderDocument(this.resourceName, signal);
  }
}
