import type { DocumentKind } from "@zorvy/constants";
import type {
  AssetReference,
  CapturedSnapshot,
  Conversion,
  ConversionCommands,
  ConversionMethod,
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
import { type ConversionListeners, FileConverterHost, type ServedWindow, WORKER_LOST } from "./FileConverterHost.ts";

/** The contents of a file at some moment, or a new document. */
interface DocumentSource {
  path: string;
  digest?: string;
  /**
   * They are kept here, where neither a lost worker nor whoever replaces, moves or deletes the file can take them away.
   */
  bytes?: Uint8Array;
}

/**
 * The document of a window, in its conversion worker.
 *
 * Worker and page can both be lost at any time. A new worker gets the very bytes that the page works on, for the page
 * names assets by their places among them. A page that is loaded again gets the document as it was last saved.
 */
export class ConvertedDocument extends Destroyable {
  readonly #kind: DocumentKind;
  readonly #host: FileConverterHost;
  readonly #operations = new SerialOperationQueue();
  #documentId: string | undefined;
  /** What the page works on. */
  #source: DocumentSource | undefined;
  /** What it has saved since. */
  #saved: DocumentSource | undefined;
  /** The worker that has it open. Another one, which any request may have started, has nothing. */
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

  /** How many milliseconds the worker needed until it ran. */
  get startupMs(): number | undefined {
    return this.#host.startupMs;
  }

  /** Opens the window's file, or a new document without one. */
  async open(input: Omit<OpenInput, "kind">): Promise<FileResult<Conversion>> {
    const { path, data } = input;
    const { flags } = featureFlagsSettings;
    // It comes first, for the worker sends nothing while it is busy with the whole.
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
   * Takes the opened file's bytes from the worker, which has more urgent things to do before the page has its document.
   */
  keepSource(): Promise<void> {
    return this.#operations.run(async () => {
      const source = this.#source;
      if (!source?.path || source.bytes || !this.#isOpen) return;
      source.bytes = await this.#takeBytes();
    });
  }

  /** What a page shows while the document is opened. Nothing for a short one, and once it has been saved. */
  async readBeginning(): Promise<EncodedValue<unknown> | undefined> {
    return this.#isAsOpened ? this.#beginning.promise : undefined;
  }

  /** Sees to it that the worker has what the page needs. Returns false when that is out of reach. */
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
   * Ends the worker of a document that its page has and nobody has changed, until it is needed again. It takes more
   * memory than the file, which this process keeps meanwhile. With pictures it stays: the page asks for them when they
   * come into sight.
   */
  rest(): Promise<void> {
    return this.#operations.run(async () => {
      if (this.#hasPictures || !this.#isAsOpened || this.destroyed) return;
      if (!this.#source?.path || this.#source.bytes) this.#host.rest();
    });
  }

  /** Sees to it that the worker has what a save needs. */
  async prepareToSave(): Promise<void> {
    await this.#operations.run(() => this.#reopen());
  }

  /** Writes what the page has captured, and before that its digest into `digestPath`. */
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

  /** Makes a recovery copy the document that a page gets when it is loaded again. */
  async takeCopyAsSaved(path: string): Promise<void> {
    const contents = await FileSystem.readBuffer(path);
    this.#takeAsSaved({ path, bytes: contents.ok ? contents.payload : undefined });
  }

  /**
   * Writes what the page has captured as a save does, but into a file that isn't the document's. Fails soon after it
   * was told to stop, unless the file is there by then.
   */
  writeCopy(
    path: string,
    document: CapturedSnapshot,
    options: AtomicWriteOptions,
    stop?: AbortSignal,
  ): Promise<FileResult<SavedFile>> {
    return this.#operations.run(() => this.#ask("save", { path, document, options, ...this.#origin() }, stop));
  }

  /** Whether a file holds a whole document of this kind. A failure says nothing about the file. */
  checkCopy(path: string): Promise<FileResult<boolean>> {
    return this.#operations.run(async () => {
      const checked = await this.#ask("check", { path, kind: this.#kind });
      if (checked.ok || checked.error.code !== "FILE_CORRUPTED") return checked;
      // That is how a disk fails to read, which it may not do the next time.
      return err(new FileOperationError("READ_ERROR", checked.error.context));
    });
  }

  /** The bytes of an asset that came with the opened file. */
  readAsset(reference: AssetReference): Promise<Uint8Array | undefined> {
    return this.#operations.run(async () => {
      const bytes = await this.#ask("asset", reference);
      return bytes.ok ? bytes.payload : undefined;
    });
  }

  /** Asks a worker that has the opened file. When it is lost in the middle, the next one is asked the same. */
  async #ask<Method extends ConversionMethod>(
    method: Method,
    input: ConversionCommands[Method]["input"],
    stop?: AbortSignal,
  ): Promise<FileResult<ConversionCommands[Method]["payload"]>> {
    const ask = async () => {
      // Only its assets need it. Without any, a document can be saved all the same.
      await this.#reopen();
      return this.#host.request(method, input, stop);
    };
    const answer = await ask();
    const isLost = !answer.ok && answer.error.context.metadata?.reason === WORKER_LOST;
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
   * The page goes on with the properties that the document had when it was opened, so a new one needs this at each
   * save.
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
