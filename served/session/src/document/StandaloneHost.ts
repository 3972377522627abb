/*
 * Runs the whole life of a page without a server: it reads a snapshot from browser storage or
 * falls back to the empty document, then builds and paints it. `init` starts `#open`, which moves
 * the loading state forward step by step and ends in a deadlock screen if a step fails. Printing
 * and PDF export render in the page, whereas whatever would need a server fails with the error
 * from `noServer`.
 */
import { DocumentKind } from "@zorvy/constants";
import { packageSnapshot } from "@zorvy/core-contracts";
import { documentView, fileStore, renderDocument } from "@zorvy/document-editor/view";
import {
  AppLoadingState,
  DeadlockReason,
  exportService,
  HeldInput,
  localSession,
  printExecutor,
} from "@zorvy/editor-shared";
import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { type Chunk, importDocument } from "@zorvy/zizove";
import { ServedAssetManager } from "../assets/ServedAssetManager.ts";
import { fileNameOf } from "../export/fileNameOf.ts";
import type { DocumentCopy } from "../export/uploadRecoveryCopy.ts";
import { ServedHost } from "../host/ServedHost.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { UNEDITED_STATUS } from "../session/uneditedStatus.ts";
import { loadingStatistics } from "../statistics/LoadingStatistics.ts";
import { copyDocument } from "./copyDocument.ts";

/**
 * Opens a text document in a web page without a server: the snapshot that developers have stored in this browser, or
 * else an empty document. Edits are lost when the web page is closed.
 */
export class StandaloneHost extends ServedHost {
  constructor() {
    super(DocumentKind.DOC);
  }

  override init(): void {
    super.init();
    sessionAppStore.status = UNEDITED_STATUS;
    // Not awaited: `init` returns while the document is still loading, and `#open` handles loading
    // errors itself.
    void this.#open();
  }

  protected override copy(): Promise<DocumentCopy> {
    return copyDocument();
  }

  override async uploadCopy(): Promise<string> {
    // As the method is async, callers get a rejected promise and not an immediate exception.
    throw noServer();
  }

  override print(): Promise<void> {
    return printExecutor.execute(() => renderDocument(this.resourceName));
  }

  override exportPDF(): Promise<boolean> {
    return exportService.execute(fileNameOf("PDF"), (signal) => renderDocument(this.resourceName, signal));
  }

  async #open(): Promise<void> {
    sessionAppStore.appLoadingState = AppLoadingState.Start;
    // Created before the first await, so that it covers the whole time of loading.
    const heldInput = new HeldInput();
    heldInput.runInit();
    try {
      localSession.start();
      // A stored snapshot that is absent or can't be read gives null, and then the empty document
      // opens.
      const chunk = (await readStored()) ?? (await readEmpty());
      const document = await loadingStatistics.measureBuild(() => fileStore.load(chunk));
      sessionAppStore.appLoadingState = AppLoadingState.Chunks;
      await documentView.show(document);
      await documentView.whenPainted();
      sessionAppStore.appLoadingState = AppLoadingState.Complete;
      localSession.finishLoading();
      // Comes after painting and `finishLoading`, so the input meets a document that is complete
      // and visible.
      await heldInput.release();
      // Set last, so whoever waits for this mark finds the input already released.
      performance.mark("zorvy:editorReady");
    } catch (error) {
      logger.error("Can not load the document", "common", { error });
      // After a failure the held input has no document to go to, so it is dropped and not
      // released.
      heldInput.destroy();
      sessionAppStore.enterDeadlocked(DeadlockReason.CAN_NOT_LOAD);
    }
  }
}

/** Keeps the pictures that the user inserts. Those of a snapshot are stored in the document itself. */
export class StandaloneAssetManager extends ServedAssetManager {
  protected override async requestAsset(): Promise<Blob> {
    throw noServer();
  }

  protected override async openSnapshotFile(): Promise<Response> {
    throw noServer();
  }
}

function noServer(): VError {
  return new VError("This page has no server");
}

async function readStored(): Promise<Chunk | null> {
  // Outside the `try`: if this import fails, the error reaches `#open` and locks the page, while
  // an unreadable snapshot merely leads to the empty document.
  const { documentSnapshotKeys: keys, SnapshotStorage } = await import("@zorvy/editor-shared/snapshots");
  try {
    const stored = await new SnapshotStorage(keys.snapshotStorageKey, keys.oldSnapshotLocalStorageKey).getItem();
    // A missing item passes through as null without being logged as an error.
    return stored && importDocument(packageSnapshot(Object.entries(stored["main.json"] as object))).chunk;
  } catch (error) {
    logger.error("Failed to parse main.json from the snapshotStorage", "common", { error });
    return null;
  }
}

async function readEmpty(): Promise<Chunk> {
  const { readEmptyDocument } = await import("@zorvy/conversion/empty-document");
  return importDocument((await readEmptyDocument()).snapshot).chunk;
}
