import type { DocumentKind } from "@zorvy/constants";
import type {
  AssetReference,
  CapturedSnapshot,
  ConversionCommands,
  ConversionMethod,
  ConversionResult,
  EncodedValue,
  OpenInput,
  SavedFile,
  SaveInput,
} from "@zorvy/desktop-ipc";
import { type AtomicWriteOptions, FileOperationError, type FileResult, FileSystem } from "@zorvy/files";
import { Destroyable } from "@zorvy/signals";
import { err, withResolvers } from "@zorvy/utils";
import { appSession } from "../../appSession.ts";
import { SerialOperationQueue } from "../../SerialOperationQueue.ts";
import { featureFlagsSettings } from "../../SettingsManager/FeatureFlagsSettings.ts";
import {
  type ConversionListeners,
  FileConverterHost,
  type ServedWindow,
  WORKER_LOST_REASON,
} from "./FileConverterHost.ts";

/** The contents of a file at some time, or a new document. */
interface DocumentSource {
  path: string;
  digest?: string;
  /** Kept in the main process, so that they survive the loss of the worker, and changes to the file. */
  bytes?: Uint8Array;
}

/**
 * The document of a window in its conversion worker.
 *
 * Worker and renderer can both be lost at any time. A new worker gets the same bytes that the renderer has loaded,
 * because the renderer refers to assets by their position in them. A reloaded renderer gets the last saved version.
 */
export class ConvertedDocument extends Destroyable {
  readonly #kind: DocumentKind;
  readonly #host: FileConverterHost;
  readonly #operations = new SerialOperationQueue();
  #documentId: string | undefined;
  /** The version that the renderer has loaded. */
  #source: DocumentSource | undefined;
  /** The version that the renderer has saved since. */
  #saved: DocumentSource | undefined;
  /** The worker that has the document open. Any request can start another worker, which has no document. */
  #holder: object | undefined;
  readonly #beginning = withResolvers<EncodedValue<unknown> | undefined>();
  #isAsOpened = true;
  #hasPictures = false;
  #firstSavedAt: number | undefined;

  constructor(served: ServedWindow, listeners: ConversionListeners) {
    super();
    this.#kind = served.kind;
    this.#host = new FileConverterHost(served, listeners);
    this.onDestroy(this.#host);
  }

  /** How many milliseconds the worker took to start. */
  get startupMs(): number | undefined {
    return this.#host.startupMs;
  }

  /** Opens the window's file, or a new document if there is none. */
  async open(input: Omit<OpenInput, "kind">): Promise<FileResult<ConversionResult>> {
    const { path, data } = input;
    const { flags } = featureFlagsSettings;
    // Requested first, because the worker sends nothing while it converts the whole document.
    const beginning = path ? await this.#host.request("beginning", { path, flags }) : undefined;
    this.#beginning.resolve(beginning?.ok ? beginning.payload : undefined);
    const conversion = await this.#host.request("open", { ...input, kind: this.#kind, flags });
    if (conversion.ok && conversion.payload.type === "opened") {
      const { documentId, contents, hasPictures } = conversion.payload;
      this.#documentId = documentId;
      this.#hasPictures = hasPictures;
      this.#source = { path, digest: contents?.digest, bytes: data };
      this.#holder = this.#host.worker;
    }
    return conversion;
  }

  /**
   * Copies the bytes of the opened file from the worker. Done after the renderer has its document, which is more
   * urgent.
   */
  keepSource(): Promise<void> {
    return this.#operations.run(async () => {
      const source = this.#source;
      if (!source?.path || source.bytes || !this.#isOpen) return;
      source.bytes = await this.#takeBytes();
    });
  }

  /**
   * Returns what a renderer shows while the document is being opened. `undefined` for short documents, and after a
   * save.
   */
  async readBeginning(): Promise<EncodedValue<unknown> | undefined> {
    return this.#isAsOpened ? this.#beginning.promise : undefined;
  }

  /** Ensures that the worker has the version that the renderer needs. Returns `false` if that is impossible. */
  prepareForPage({ isReloaded }: { isReloaded: boolean }): Promise<boolean> {
    return this.#operations.run(() => {
      if (isReloaded && this.#saved) {
        this.#source = this.#saved;
        this.#saved = undefined;
        this.#holder = undefined;
      }
      return this.#reopen();
    });
  }

  /**
   * Ends the worker of an unchanged document until it is needed again: it takes more memory than the bytes of the file,
   * which the main process keeps. With pictures, the worker stays, as the renderer requests them when they become
   * visible.
   */
  releaseWorker(): Promise<void> {
    return this.#operations.run(async () => {
      if (this.#hasPictures || !this.#isAsOpened || this.destroyed) return;
      if (!this.#source?.path || this.#source.bytes) this.#host.stopWorker();
    });
  }

  /** Ensures that the worker has what a save needs. */
  async prepareToSave(): Promise<void> {
    await this.#operations.run(() => this.#reopen());
  }

  /** Writes a captured document to `path`, after writing its digest to `digestPath`. */
  save(path: string, document: CapturedSnapshot, digestPath?: string): Promise<FileResult<SavedFile>> {
    return this.#operations.run(async () => {
      const origin = this.#origin();
      const saved = await this.#ask("save", { path, document, digestPath, ...origin });
      if (!saved.ok) return saved;
      this.#firstSavedAt = origin.firstSavedAt;
      this.#takeAsSaved({ path, digest: saved.payload.contents.digest, bytes: await this.#takeBytes() });
      return saved;
    });
  }

  /** Makes a recovery copy the version that a reloaded renderer gets. */
  async takeCopyAsSaved(path: string): Promise<void> {
    const contents = await FileSystem.readBuffer(path);
    this.#takeAsSaved({ path, bytes: contents.ok ? contents.payload : undefined });
  }

  /**
   * Like `save`, but writes to a file that isn't the document's own. Fails soon after `stop` is aborted, unless the
   * file is already complete.
   */
  writeCopy(
    path: string,
    document: CapturedSnapshot,
    options: AtomicWriteOptions,
    stop?: AbortSignal,
  ): Promise<FileResult<SavedFile>> {
    return this.#operations.run(() => this.#ask("save", { path, document, options, ...this.#origin() }, stop));
  }

  /** Whether a file holds a valid document of this kind. A failure means that this is unknown. */
  checkCopy(path: string): Promise<FileResult<boolean>> {
    return this.#operations.run(async () => {
      const checked = await this.#ask("check", { path, kind: this.#kind });
      if (checked.ok || checked.error.code !== "FILE_CORRUPTED") return checked;
      // A disk reports temporary read failures in the same way.
      return err(new FileOperationError("READ_ERROR", checked.error.context));
    });
  }

  /** Returns the bytes of an asset of the opened file. */
  readAsset(reference: AssetReference): Promise<Uint8Array | undefined> {
    return this.#operations.run(async () => {
      const bytes = await this.#ask("asset", reference);
      return bytes.ok ? bytes.payload : undefined;
    });
  }

  /**
   * Sends a request to a worker that has the document open. If the worker is lost during the request, repeats it once.
   */
  async #ask<Method extends ConversionMethod>(
    method: Method,
    input: ConversionCommands[Method]["input"],
    stop?: AbortSignal,
  ): Promise<FileResult<ConversionCommands[Method]["payload"]>> {
    const ask = async () => {
      // Only the document's assets need the opened file. Without assets, it can be saved anyway.
      await this.#reopen();
      return this.#host.request(method, input, stop);
    };
    const answer = await ask();
    const isLost = !answer.ok && answer.error.context.metadata?.reason === WORKER_LOST_REASON;
    return isLost ? ask() : answer;
  }

  #takeAsSaved(source: DocumentSource): void {
    this.#isAsOpened = false;
    this.#saved = source;
  }

  async #takeBytes(): Promise<Uint8Array | undefined> {
    const bytes = await this.#host.request("bytes", {});
    return bytes.ok ? bytes.payload : undefined;
  }

  /**
   * The renderer keeps the properties that the document had when it was opened, so every save of a new document needs
   * these.
   */
  #origin(): Pick<SaveInput, "author" | "firstSavedAt"> {
    return { author: appSession.userName, firstSavedAt: this.#firstSavedAt ?? Date.now() };
  }

  async #reopen(): Promise<boolean> {
    const source = this.#source;
    if (!source || this.#isOpen) return !!source;
    this.#holder = undefined;
    const { path, digest, bytes } = source;
    const conversion = await this.#host.request("open", {
      kind: this.#kind,
      path,
      data: bytes,
      expectedDigest: digest,
      replaceId: this.#documentId,
      isLoaded: true,
      flags: featureFlagsSettings.flags,
    });
    if (!conversion.ok || conversion.payload.type !== "opened") return false;
    this.#holder = this.#host.worker;
    return true;
  }

  get #isOpen(): boolean {
    return this.#holder !== undefined && this.#holder === this.#host.worker;
  }
}
