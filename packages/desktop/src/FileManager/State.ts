import type { DocumentKind } from "@zorvy/constants";
import type { FileContents, RecoveryDocument } from "@zorvy/desktop-ipc";
import { userFiles } from "@zorvy/desktop-shell";
import { EMPTY_PATH, FileSystem, isSameVersion } from "@zorvy/files";
import { action, compareShallow, observable } from "@zorvy/signals";
import type { RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import { recoveredFileName } from "../AutoRecoverManager/recoveredFileName.ts";
import { desktopConfig } from "../config/desktopConfig.ts";
import type { FileContext } from "../config/FileContext.ts";
import { MainLogger } from "../logging/MainLogger.ts";
import type { EditedDocumentOptions } from "../WindowManager/EditedDocument.ts";
import { uniqId } from "./uniqId.ts";

/** The state of an open document in the main process. */
export class State {
  readonly kind: DocumentKind;
  readonly context: FileContext;
  readonly #newName: string;
  /** An empty string until the document is open. */
  documentId = "";
  /** Prefixes its messages with the document's short name. */
  logger = new MainLogger(uniqId());
  /** `EMPTY_PATH` while the document has no file. */
  @observable.ref accessor path: string;
  #located: { path: string; key: Promise<string> } | undefined;
  /** Whether the renderer has changes that aren't in the file. */
  @observable.ref accessor #hasChanges: boolean;
  /** Whether the file is missing, so that this window may have the only version of the document. */
  @observable.ref accessor isFileGone = false;
  /** Whether another program is known to have changed the file since it was last read or written here. */
  isModifiedExternally = false;
  /** Comments that the user has typed, but not sent. They are included in recovery copies, but not in saves. */
  @observable.ref accessor unsentComments: readonly string[];
  /** Whether the window is asking the user whether it may close. */
  isClosing = false;
  /** Incremented whenever the renderer reports changes. */
  @observable.ref accessor changeVersion = 0;
  /** The path that the user chose for a save that failed. The next save dialog starts there. */
  refusedTarget: string | undefined;
  /** The contents of the file when it was last read or written here. */
  contents: FileContents | undefined;
  /** The recovery copy that the document was opened from, until it is saved. */
  @observable.ref accessor restored: RecoveryCopy | undefined;
  /** The recovery copy of this document that the user hasn't decided about yet. */
  @observable.ref accessor pendingRecovery: RecoveryCopy | undefined;

  constructor({
    path,
    kind,
    newName,
    restored,
    pendingRecovery,
  }: Pick<EditedDocumentOptions, "path" | "kind" | "newName" | "restored" | "pendingRecovery">) {
    this.kind = kind;
    this.context = desktopConfig().fileContexts[kind];
    this.#newName = newName ?? this.context.emptyFileName;
    this.path = path;
    this.restored = restored;
    this.pendingRecovery = pendingRecovery;
    this.#hasChanges = !!restored;
    this.unsentComments = this.restoredComments;
  }

  /** Whether something would be lost if the window closed. */
  get isDirty(): boolean {
    return this.#hasChanges || this.isFileGone;
  }

  get hasUnsentComment(): boolean {
    return this.unsentComments.length > 0;
  }

  /** The unsent comments that the renderer starts with. */
  get restoredComments(): readonly string[] {
    return this.restored?.metadata.unsentComments ?? [];
  }

  get isBlank(): boolean {
    return this.path === EMPTY_PATH;
  }

  get filename(): string {
    if (!this.isBlank) return FileSystem.pathInfo(this.path).name;
    return this.restored ? recoveredFileName(this.restored.metadata.displayName) : this.#newName;
  }

  /** Whether the document is unchanged since it was opened from its recovery copy. */
  get isUnchangedRecovery(): boolean {
    const hasSameComments = compareShallow(this.unsentComments, this.restoredComments);
    return !!this.restored && this.changeVersion === 0 && hasSameComments;
  }

  /** The state of the recovery copy that is sent to the renderer. */
  get recoveryDocument(): RecoveryDocument {
    const copy = this.pendingRecovery ?? this.restored;
    if (!copy) return null;
    const { displayName, createdAt } = copy.metadata;
    const kind = this.pendingRecovery ? "pending" : "restored";
    const { digest, version } = this.contents ?? {};
    const isFileChanged = digest !== undefined && digest !== copy.metadata.fileDigest;
    const savedAt = version && Number(version.mtimeNs / 1_000_000n);
    // A file that was only touched has a later date than the copy, but the same contents. The date would be misleading.
    const isPlausible = savedAt !== undefined && (savedAt <= createdAt || isFileChanged);
    return { kind, displayName, createdAt, hasFile: !this.isBlank, isFileChanged, ...(isPlausible && { savedAt }) };
  }

  /** Stores the result of opening. A new document has no contents yet. */
  commitOpen(documentId: string, contents: FileContents | undefined): void {
    this.documentId = documentId;
    this.contents = contents;
    this.logger = new MainLogger(uniqId(documentId));
  }

  /** Checks whether the file still exists and is unchanged. */
  async checkFile(): Promise<void> {
    const { path, contents } = this;
    if (this.isBlank) return;
    const status = await userFiles.ask("findStatus", path);
    // The document may have been saved or renamed in the meantime.
    if (path !== this.path || contents !== this.contents) return;
    if (status.ok) {
      this.isFileGone = false;
      const known = contents?.version;
      if (known && !isSameVersion(known, status.payload.version)) this.noteExternalChange();
    } else if (status.error.code === "FILE_NOT_FOUND") {
      this.isFileGone = this.isModifiedExternally = true;
    }
  }

  noteExternalChange(): void {
    if (!this.isModifiedExternally) this.logger.info("External file change detected", "desktop");
    this.isModifiedExternally = true;
  }

  /**
   * The canonical path of the file. Resolved when the document gets the file, because the folder may not respond later.
   */
  get fileKey(): Promise<string> {
    const { path } = this;
    if (this.#located?.path !== path) this.#located = { path, key: userFiles.findKey(path) };
    return this.#located.key;
  }

  /** Stores whether the renderer has changes. Returns the version that a save of this state refers to. */
  reportChanges(isDirty: boolean): number {
    // The renderer considers the loaded document saved, but a restored one isn't in any file yet.
    if (!isDirty && this.restored) return this.changeVersion;
    this.#hasChanges = isDirty;
    return ++this.changeVersion;
  }

  /**
   * Stores the result of a save of the document at `version`. If the renderer has reported changes since, there
   * may be new ones.
   */
  @action commitSave(path: string, contents: FileContents, version: number): void {
    this.path = path;
    this.contents = contents;
    this.restored = undefined;
    this.refusedTarget = undefined;
    this.isFileGone = false;
    this.isModifiedExternally = false;
    this.#hasChanges = this.changeVersion !== version;
  }
}
