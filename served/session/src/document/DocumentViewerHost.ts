/*
 * Shows a document for reading: the downloaded chunks are joined into one list, built into a
 * document and painted, and no exchange for edits is created. `load` ends only after painting.
 */
import { DocumentKind } from "@zorvy/constants";
import { documentView, fileStore, renderDocument } from "@zorvy/document-editor/view";
import type { Chunk } from "@zorvy/zizove";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { loadingStatistics } from "../statistics/LoadingStatistics.ts";
import { ViewerHost } from "../viewer/ViewerHost.ts";
import { copyDocument } from "./copyDocument.ts";

export class DocumentViewerHost extends ViewerHost {
  constructor() {
    super(DocumentKind.DOC);
  }

  protected override async load(): Promise<void> {
    const chunks: Chunk[] = [];
    for await (const chunk of this.downloadChunks()) chunks.push(chunk as Chunk);
    await documentView.show(await loadingStatistics.measureBuild(() => fileStore.load(chunks.flat())));
    await documentView.whenPainted();
  }

  protected override copy(): Promise<DocumentCopy> {
    return copyDocument();
  }

  /** Prefers the server's PDF file, because it also contains what this web page can't show. */
  protected override async makePdf(signal?: AbortSignal): Promise<Blob | undefined> {
    // The page's own rendering is used only when the download gives null or undefined. If the
    // download throws, the error reaches the caller instead, and `signal` reaches only the
    // rendering.
    return (await this.downloadPrint()) ?? renderDocument(this.resourceName, signal);
  }
}
