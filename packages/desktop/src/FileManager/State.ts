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

/** What the main process knows of an open document. */
export class State {
  readonly kind: DocumentKind;
  readonly context: FileContext;
  readonly #newName: string;
  /** Empty until the document is open. */
  documentId = "";
  /** Marks its lines with the document's short name. */
  logger = new MainLogger(uniqId());
  /** `EMPTY_PATH` as long as the document has no file. */
  @observable.ref accessor path: string;
  #located: { path: string; key: Promise<string> } | undefined;
  /** Whether the page has changes that aren't in the file. */
  @observable.ref accessor #hasChanges: boolean;
  /** Whether the document's file isn't in its place any longer, so that this window may have the last copy. */
  @observable.ref accessor isFileGone = false;
  /**
   * Whether another program has changed the file since it was last read or written here, as far as anybody has looked.
   */
  isModifiedExternally = false;
  /** The comments that the user has typed and not sent. No save has them, but the recovery copies do. */
  @observable.ref accessor unsentComments: readonly string[];
  /** Whether the window waits for the user's leave to close. */
  isClosing = false;
  /** Counts what the page has said about its changes. */
  @observable.ref accessor changeVersion = 0;
  /** The file that the user has chosen for a save which then failed. The next choice begins there. */
  refusedTarget: string | undefined;
  /** What the file held when it was last read or written here. */
  contents: FileContents | undefined;
  /** The recovery copy that the document was opened from, until it is saved. */
  @observable.ref accessor restored: RecoveryCopy | undefined;
  /** The recovery copy of this document about which the user has yet to decide. */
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

  /** Whether the file lacks something that would be lost with the window. */
  get isDirty(): boolean {
    return this.#hasChanges || this.isFileGone;
  }

  get hasUnsentComment(): boolean {
    return this.unsentComments.length > 0;
  }

  /** The unsent comments that the page has to begin with. */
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

  /** Whether the document is just what its recovery copy holds. */
  get isUnchangedRecovery(): boolean {
    const hasSameComments = compareShallow(this.unsentComments, this.restoredComments);
    return !!this.restored && this.changeVersion === 0 && hasSameComments;
  }

  /** What the page is told about the document's recovery copy. */
  get recoveryDocument(): RecoveryDocument {
    const copy = this.pendingRecovery ?? this.restored;
    if (!copy) return null;
    const { displayName, createdAt } = copy.metadata;
    const kind = this.pendingRecovery ? "pending" : "restored";
    const { digest, version } = this.contents ?? {};
    const isFileChanged = digest !== undefined && digest !== copy.metadata.fileDigest;
    const savedAt = version && Number(version.mtimeNs / 1_000_000n);
    // The date of an unchanged file can be later, if it was only touched. It would mislead then.
    const isPlausible = savedAt !== undefined && (savedAt <= createdAt || isFileChanged);
    return { kind, displayName, createdAt, hasFile: !this.isBlank, isFileChanged, ...(isPlausible && { savedAt }) };
  }

  /** Notes what was opened. A new document has no contents yet. */
  commitOpen(documentId: string, contents: FileContents | undefined): void {
    this.documentId = documentId;
    this.contents = contents;
    this.logger = new MainLogger(uniqId(documentId));
  }

  /** Looks whether the file is still where it was, and as it was. */
  async checkFile(): Promise<void> {
    const { path, contents } = this;
    if (this.isBlank) return;
    const status = await userFiles.ask("findStatus", path);
    // A save or a new name may have come between.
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
   * The one path that all paths of its file lead to. It was found when the document got the file, which may hang by
   * now.
   */
  get fileKey(): Promise<string> {
    const { path } = this;
    if (this.#located?.path !== path) this.#located = { path, key: userFiles.findKey(path) };
    return this.#located.key;
  }

  /** Notes what the page says, and returns the number that a save names for a document in this state. */
  reportChanges(isDirty: boolean): number {
    // The page takes what it was given for saved, but no file has a restored document yet.
    if (!isDirty && this.restored) return this.changeVersion;
    this.#hasChanges = isDirty;
    return ++this.changeVersion;
  }

  /** Notes a save of the document as it was at `version`. If the page has spoken since, there may be new changes. */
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
