/*
 * Downloads a snapshot, builds the document from it and prepares the exchange through which edits
 * are sent and received. `load` fills the file store that `show` reads, so it has to finish first.
 * With an event history, `#begin` also restores the events that came with the snapshot before the
 * exchange is handed back, while a `CommandExchange` skips that step. What must end with the host
 * is registered through `onDestroy` on the way.
 */
import { DocumentKind } from "@zorvy/constants";
import { EventCommandManager, EventExchange } from "@zorvy/document-crdt";
import { commandManager, editorSelection, replaceAssetId } from "@zorvy/document-editor/editing";
import { commentStore, documentView, editorTextInput, fileStore } from "@zorvy/document-editor/view";
import { apdex, DeadlockReason } from "@zorvy/editor-shared";
import type { OfflineDocument, SessionInfo } from "@zorvy/session-client";
import { when } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import type { Chunk } from "@zorvy/zizove";
import { sessionAssets } from "../assets/SessionAssetManager.ts";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { SessionHost, snapshotCursorOf } from "../host/SessionHost.ts";
import { editingSession } from "../session/EditingSession.ts";
import { lockedService } from "../session/LockedService.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { loadingStatistics } from "../statistics/LoadingStatistics.ts";
import { copyDocument } from "./copyDocument.ts";
import { createExchange } from "./createExchange.ts";
import { fillEmptySections } from "./fillEmptySections.ts";
import { readSnapshotMetadata } from "./readSnapshotMetadata.ts";

/** Opens text documents from the server of their editing session. */
export class DocumentSessionHost extends SessionHost {
  constructor() {
    super(DocumentKind.DOC);
  }

  protected override async load(info: SessionInfo): Promise<OfflineDocument> {
    const chunks: Chunk[] = [];
    for await (const chunk of this.downloadChunks(info)) chunks.push(chunk as Chunk);
    const document = await loadingStatistics.measureBuild(() => fileStore.load(chunks.flat()));
    // Every web page derives the same missing nodes from the snapshot by itself, so this happens
    // before there is an exchange.
    fillEmptySections(document);
    // `sync` is looked up at each change, not once here: a change made while there is none
    // schedules nothing.
    const exchange = createExchange(() => editingSession.sync?.scheduleSending());
    this.onDestroy(exchange);
    const manager = commandManager.as(EventCommandManager);
    // Both conditions must hold at once. In a page that stays readonly the paragraphs are never
    // added, and the watcher waits until the host is destroyed.
    this.onDestroy(
      when(
        () => !sessionAppStore.isInitializing && !sessionAppStore.isReadonly,
        () => manager.addLastParagraphs(),
      ),
    );
    // Awaited before returning, so that the caller never gets an event exchange without its
    // starting point.
    if (exchange instanceof EventExchange) await this.#begin(exchange, info);
    this.onDestroy(
      sessionAssets.onAnswered(({ duration, succeeded, isAlone }) =>
        apdex.report(isAlone ? "content.upload-image" : "content.upload-image-parallel", duration, { succeeded }),
      ),
    );
    this.onDestroy(sessionAssets.onRenamed(({ from, record }) => replaceAssetId(from, record)));
    return exchange;
  }

  protected override async show(): Promise<void> {
    // Edits of other users may have moved the selection, but the user starts at the top.
    editorSelection.follow([]);
    // Relies on `load` having stored the document.
    await documentView.show(fileStore.document!);
    await documentView.whenPainted();
  }

  /** Gives the replica all events that later ones may depend on. */
  async #begin(exchange: EventExchange, info: SessionInfo): Promise<void> {
    // Metadata that already came with the session info saves the download.
    const metadata = readSnapshotMetadata(
      info.files?.["metadata.json"] ?? (await this.download(info, "metadata.json")),
    );
    if (!metadata) {
      // The app is locked first, then the error ends `load`, so no exchange is returned.
      lockedService.deadlockApp(DeadlockReason.VERSION);
      throw new VError("DeadlockError: metadata is undefined (snapshot without CRDT)");
    }
    const { criticalFrontier, requiredBundleIds, undoStackSize, hasUnsupportedNodes = false } = metadata;
    fileStore.hasUnsupportedNodes = hasUnsupportedNodes;
    const bundles = await editingSession.requester.bundlesByIds(snapshotCursorOf(info).sessionId, requiredBundleIds);
    // The order comes from the requested ids, not from the answer: for ids 7, 9 and an answer that
    // lists 9 first, the events of 7 still go first.
    const inOrder = requiredBundleIds.flatMap((id) => bundles.find((bundle) => bundle.id === id)?.bundle ?? []);
    exchange.begin(criticalFrontier, inOrder, undoStackSize);
  }

  /** Edits of other users must not disturb the input method while it composes text. */
  protected override get isUserBusy(): boolean {
    return super.isUserBusy || editorTextInput.isComposing;
  }

  protected override get isWriting(): boolean {
    // One comment that has been started but not sent is enough.
    return commentStore.unsentKeys.length > 0;
  }

  protected override copy(): Promise<DocumentCopy> {
    return copyDocument();
  }
}
