/*
 * Loads a session's document from its chunks, sets up the exchange that records the user's
 * changes, and shows the document. The exchange is returned once the view has been seen, for the
 * base class to work with.
 */
import { DocumentKind } from "@zorvy/constants";
import { followAsset } from "@zorvy/document-editor/editing";
import { documentView, editorTextInput, fileStore } from "@zorvy/document-editor/view";
import type { OfflineDocument, SessionInfo } from "@zorvy/session-client";
import { when } from "@zorvy/signals";
import type { Chunk } from "@zorvy/zizove";
import { sessionAssets } from "../assets/SessionAssetManager.ts";
import { SessionHost } from "../host/SessionHost.ts";
import { editingSession } from "../session/EditingSession.ts";
import { createExchange } from "./createExchange.ts";

/** Opens text documents that a session's server keeps. */
export class DocumentSessionHost extends SessionHost {
  constructor() {
    super(DocumentKind.DOC);
  }

  protected override async load(info: SessionInfo): Promise<OfflineDocument> {
    const chunks: Chunk[] = [];
    for await (const chunk of this.downloadChunks(info)) chunks.push(chunk as Chunk);
    // Each chunk is itself a list, so they are joined into one, in the order of their arrival.
    const document = await fileStore.load(chunks.flat());
    // A command exchange hears only of changes made after its creation, so it is there before the
    // document shows. While there is no `sync`, a change is kept but schedules nothing.
    const exchange = createExchange(() => editingSession.sync?.scheduleSending());
    this.onDestroy(exchange);
    this.onDestroy(sessionAssets.onRenamed(({ from, record }) => followAsset(from, record)));
    await documentView.show(document);
    await documentView.whenSeen();
    return exchange;
  }

  /** What an input method is about to write has its place. */
  protected override async whenIdle(): Promise<void> {
    // Resolves at once when nothing is being composed.
    await when(() => !editorTextInput.isComposing);
  }
}
