import type { DocumentKind } from "@zorvy/constants";
import type { UIActionMessage } from "@zorvy/desktop-ipc";
import type { LocatedFile, Window } from "@zorvy/desktop-shell";
import type { FileOperationError, FileResult } from "@zorvy/files";
import type { RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import type { OpenMetricsSnapshot } from "../openMetrics/OpenMetrics.ts";
import type { OpenStages } from "../openMetrics/OpenStages.ts";

/** How opening a document ended. */
export type OpenOutcome =
  | { type: "opened" }
  | { type: "failed"; error: FileOperationError }
  /** The file holds another kind of document than its name says; `data` are its bytes. */
  | { type: "kind-mismatch"; actual: DocumentKind; data: Uint8Array };

/** How writing a document ended, when it wasn't even begun. */
export type SaveRefusal = { type: "cancelled" } | { type: "failed"; error: FileOperationError };

/** Runs a write while no other window opens or saves the same file. */
export type SaveTargetGuard = <Outcome>(path: string, write: () => Promise<Outcome>) => Promise<Outcome | SaveRefusal>;

/** The document of an editor window, as far as the window manager deals with it. */
export interface EditedDocument {
  readonly kind: DocumentKind;
  /** `EMPTY_PATH` as long as the document has no file. */
  readonly path: string;
  readonly isDirty: boolean;
  /** Whether closing the window takes more than closing it: there are changes, or a save is under way. */
  readonly needsCloseResolution: boolean;
  /** The recovery copy that the document was opened from, until it is saved. */
  readonly restored: RecoveryCopy | undefined;
  /** Whether the user's choice between the file and its recovery copy is being carried out. */
  readonly isResolvingRecovery: boolean;
  /** What the opening has taken, for developers. */
  readonly openMetrics?: OpenMetricsSnapshot;
  /** Settles once the file is open, or can't be opened. */
  readonly opened: Promise<OpenOutcome>;

  /** Begins to open the file and to answer the page, whose wishes for the application go to `handleAction`. */
  init(handleAction: (action: UIActionMessage) => Promise<void>): void;
  /** Whether this is the document's file. The document's own folder isn't asked, which may not respond. */
  isSameFile(file: LocatedFile): Promise<boolean>;
  /** The file has another path now. */
  followRename(path: string): void;
  save(): Promise<void>;
  saveAs(): Promise<void>;
  /** Types a text where the user is. Returns whether the page has taken it. */
  type(text: string): Promise<boolean>;
  /** Copies unsaved changes aside at once, as far as that is possible. */
  copyChanges(): Promise<void>;
  /** Waits for a save and asks about changes. Returns whether the window may go. */
  prepareClose(options: CloseOptions): Promise<boolean>;
  /** Ends all work for a window that has gone. */
  close(): Promise<void>;
}

export interface CloseOptions {
  /** Whether the copy of a restored document goes too when the user hasn't touched it. */
  discardsUnchangedCopy?: boolean;
}

export interface EditedDocumentOptions {
  window: Window;
  /** The address of the page that may have the document. */
  pageAddress: string;
  path: string;
  kind: DocumentKind;
  /** What a new document is called until it has a file. */
  newName?: string;
  /** The file's bytes, where they have been read already. */
  data?: Uint8Array;
  /**
   * When each stage of the opening was reached, on the clock of `performance.now()`. More are added until the page has
   * loaded.
   */
  stages: OpenStages;
  /** Whether a window for another kind of document has tried the file before. */
  reopenedAfterKindMismatch?: boolean;
  /** The recovery copy to show, in a window without a path. */
  restored?: RecoveryCopy;
  /** The recovery copy of the file, to be offered. */
  pendingRecovery?: RecoveryCopy;
  guardSaveTarget: SaveTargetGuard;
  /** Shows a recovery copy in a window of its own. Returns whether there is one now. */
  openRecoveryCopy(key: string): Promise<boolean>;
  /** Types into the window that shows a recovery copy. Returns whether there is one that has taken the text. */
  typeIntoRecoveryCopy(key: string, text: string): Promise<boolean>;
  /** Closes the window that shows a recovery copy, if there is one. Returns false when the user keeps it. */
  closeRecoveryCopy(key: string): Promise<boolean>;
}

/** What the window manager needs of those who read and write documents. */
export interface DocumentFactory {
  /** Finds out from a file's first bytes whether it can be opened, and as what. Adds to `stages` when that was. */
  plan(path: string, stages: OpenStages): Promise<FileResult<{ kind: DocumentKind; data?: Uint8Array }>>;
  createDocument(options: EditedDocumentOptions): EditedDocument;
}
