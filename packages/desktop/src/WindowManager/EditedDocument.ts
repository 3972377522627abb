import type { DocumentKind } from "@zorvy/constants";
import type { UIActionMessage } from "@zorvy/desktop-ipc";
import type { LocatedFile, Window } from "@zorvy/desktop-shell";
import type { FileOperationError, FileResult } from "@zorvy/files";
import type { RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import type { OpenMetricsSnapshot } from "../openMetrics/OpenMetrics.ts";
import type { OpenStages } from "../openMetrics/OpenStages.ts";

/** The result of opening a document. */
export type OpenOutcome =
  | { type: "opened" }
  | { type: "failed"; error: FileOperationError }
  /** The file holds another kind of document than its extension says. `data` are its bytes. */
  | { type: "kind-mismatch"; actual: DocumentKind; data: Uint8Array };

/** Why a document wasn't written. */
export type SaveRefusal = { type: "cancelled" } | { type: "failed"; error: FileOperationError };

/** Runs `write` while no other window can open or save the same file. */
export type SaveTargetGuard = <Outcome>(path: string, write: () => Promise<Outcome>) => Promise<Outcome | SaveRefusal>;

/** The document of an editor window, as the window manager uses it. */
export interface EditedDocument {
  readonly kind: DocumentKind;
  /** `EMPTY_PATH` while the document has no file. */
  readonly path: string;
  readonly isDirty: boolean;
  /** Whether closing the window takes time: there are unsaved changes, or a save is running. */
  readonly needsCloseResolution: boolean;
  /** The recovery copy that the document was opened from, until it is saved. */
  readonly restored: RecoveryCopy | undefined;
  /** Whether the user's choice between the file and its recovery copy is being applied. */
  readonly isResolvingRecovery: boolean;
  /** The measurements of the opening, for developers. */
  readonly openMetrics?: OpenMetricsSnapshot;
  /** Resolves when the file is open, or has failed to open. */
  readonly opened: Promise<OpenOutcome>;

  /**
   * Starts opening the file and handling the renderer's requests. Actions that need the application are passed to
   * `handleAction`.
   */
  init(handleAction: (action: UIActionMessage) => Promise<void>): void;
  /** Whether this is the document's file. Doesn't access the document's folder, which may not respond. */
  isSameFile(file: LocatedFile): Promise<boolean>;
  /** Updates the path after the file was renamed. */
  followRename(path: string): void;
  save(): Promise<void>;
  saveAs(): Promise<void>;
  /** Types text at the caret. Returns whether the renderer has received it. */
  typeText(text: string): Promise<boolean>;
  /** Writes a recovery copy of unsaved changes now, if possible. */
  writeRecoveryCopy(): Promise<void>;
  /** Waits for a running save and asks about unsaved changes. Returns whether the window may close. */
  prepareClose(): Promise<boolean>;
  /** Ends all work for a closed window. */
  close(): Promise<void>;
}

export interface EditedDocumentOptions {
  window: Window;
  /** The address of the page that may load the document. */
  pageAddress: string;
  path: string;
  kind: DocumentKind;
  /** The name of a new document until it has a file. */
  newName?: string;
  /** The bytes of the file, if they have already been read. */
  data?: Uint8Array;
  /**
   * The times at which each stage of opening was reached, from `performance.now()`. Stages are added until the page has
   * loaded.
   */
  stages: OpenStages;
  /** Whether a window for another kind of document has already tried to open the file. */
  reopenedAfterKindMismatch?: boolean;
  /** The recovery copy to open, if there is no path. */
  restored?: RecoveryCopy;
  /** The recovery copy of the file, which the user is offered. */
  pendingRecovery?: RecoveryCopy;
  guardSaveTarget: SaveTargetGuard;
  /** Opens a recovery copy in a window of its own. Returns whether it is open. */
  openRecoveryCopy(key: string): Promise<boolean>;
  /** Types text into the window that shows a recovery copy. Returns whether that window has received it. */
  typeIntoRecoveryCopy(key: string, text: string): Promise<boolean>;
}

/** Plans the opening of files, and creates their documents. */
export interface DocumentFactory {
  /**
   * Determines from the first bytes of a file whether it can be opened, and as which kind. Adds the times to `stages`.
   */
  plan(path: string, stages: OpenStages): Promise<FileResult<{ kind: DocumentKind; data?: Uint8Array }>>;
  createDocument(options: EditedDocumentOptions): EditedDocument;
}
