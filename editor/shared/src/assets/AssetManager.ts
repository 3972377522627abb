import { assetIdOfStub } from "@zorvy/core-contracts";
import { AssetManagerBase, AssetRecord, assetManager, toPortablePicture } from "@zorvy/graphics";
import { action, logger, observable, reaction, when } from "@zorvy/signals";
import { assertIsDefined, pictureType, unwrap, VError, withTimeout } from "@zorvy/utils";
import { desktopService } from "../desktop/DesktopService.ts";
import { localSession } from "../host/LocalSession.ts";
import { imageExtensions } from "./imageExtensions.ts";

/** The number of attempts to load an asset, until `retryDownload` resets it. */
const DOWNLOAD_ATTEMPTS = 3;
/** In milliseconds: longer than the time limit for downloads from the web. */
const TRUST_LIMIT_MS = 45_000;

/**
 * The pictures of the open document, which the model refers to by id. Those of the file are loaded from the conversion
 * worker when they are first needed. Those inserted by the user exist only here until the document is saved.
 */
export class AssetManager extends AssetManagerBase {
  readonly #records = observable.map<string, AssetRecord>(undefined, { deep: false });
  readonly #attempts = new Map<string, number>();
  /** The addresses of pictures that the user has inserted from the web. */
  readonly #addresses = new WeakMap<AssetRecord, string>();
  /** The pictures whose addresses the user has typed. */
  readonly #typed = new WeakSet<AssetRecord>();
  #lastIndex = 0;

  get assets(): AssetRecord[] {
    return [...this.#records.values()];
  }

  /** Whether a picture inserted by the user still has to be uploaded to the server of the document. */
  get hasUnsent(): boolean {
    return false;
  }

  override getAsset(id: string): AssetRecord | undefined {
    return this.#records.get(id);
  }

  getAssetByHash(hash: string): AssetRecord | undefined {
    return this.assets.find((record) => record.hash === hash && (record.isTrusted || record.isBusy));
  }

  /** Whether the document already has a picture with the same contents. */
  async isUploadedBlob(source: Blob): Promise<boolean> {
    return this.getAssetByHash(await sha256Of(source))?.isTrusted ?? false;
  }

  /** Calls `listener` when the status of an asset changes. Returns a function that unsubscribes. */
  subscribeAsset(id: string, listener: (record: AssetRecord) => void): () => void {
    const record = this.getAsset(id);
    assertIsDefined(record, "Cannot subscribe to an unknown asset");
    return reaction(
      () => record.status,
      () => listener(record),
    );
  }

  override async ensureDownload(id: string): Promise<void> {
    const record = this.getAsset(id) ?? this.add(id);
    const attempts = this.#attempts.get(id) ?? 0;
    if ((record.status === "NONE" || record.status === "ERROR_DOWNLOAD") && attempts < DOWNLOAD_ATTEMPTS) {
      this.#attempts.set(id, attempts + 1);
      void this.#download(record);
    }
    await when(() => record.source !== undefined || !record.isBusy);
  }

  /** Tries again to load an asset after a failure. */
  @action retryDownload(id: string): Promise<void> {
    this.#attempts.delete(id);
    const record = this.getAsset(id);
    const address = record?.status === "ERROR_UPLOAD" && this.#addresses.get(record);
    if (address) this.#fetchFrom(record, address);
    return this.ensureDownload(id);
  }

  /** Returns the contents of an asset that may still be loading. Rejects if that takes too long. */
  async waitForTrusted(id: string, signal?: AbortSignal): Promise<Blob> {
    signal?.throwIfAborted();
    const settled = when(() => !this.getAsset(id)?.isBusy);
    signal?.addEventListener("abort", settled.cancel);
    try {
      await withTimeout(settled, TRUST_LIMIT_MS, () => new VError("Asset verification timed out"));
    } catch (error) {
      settled.cancel();
      throw signal?.aborted ? signal.reason : error;
    } finally {
      signal?.removeEventListener("abort", settled.cancel);
    }
    const record = this.getAsset(id);
    if (!record?.isTrusted) throw new VError("Asset is unavailable or failed verification");
    return record.source!;
  }

  /** Adds a picture inserted by the user. Identical contents are stored once. */
  async upload(source: Blob): Promise<AssetRecord> {
    const hash = await sha256Of(source);
    return this.getAssetByHash(hash) ?? this.keepOwn(this.#addOwn(), source, hash);
  }

  /**
   * Adds a picture by its address. Returns the record at once; its contents, or the status "ERROR_UPLOAD", follow
   * later. Only addresses that the user has typed may refer to their own machine or network.
   */
  @action uploadByURLSync(address: string, isTyped = false): AssetRecord {
    const record = this.#addOwn();
    if (isTyped) this.#typed.add(record);
    this.#addresses.set(record, address);
    this.#fetchFrom(record, address);
    return record;
  }

  /** Removes an asset that neither the document nor its history refers to. */
  @action forgetUnused(id: string): void {
    this.#records.delete(id);
    this.#attempts.delete(id);
  }

  protected add(id: string): AssetRecord {
    const record = new AssetRecord(id);
    this.#records.set(id, record);
    return record;
  }

  /** Returns a new id for an asset of this user. */
  protected nextId(): string {
    return assetIdOfStub({ userId: localSession.userId, index: ++this.#lastIndex });
  }

  /** Gives an asset of this user a new id. */
  @action protected renameOwn(record: AssetRecord): void {
    this.#records.delete(record.id);
    record.id = this.nextId();
    this.#records.set(record.id, record);
  }

  /** Stores the contents of an asset of this user. */
  protected keepOwn(record: AssetRecord, source: Blob, hash: string): AssetRecord {
    return record.receive(source, hash, "SAFE");
  }

  #addOwn(): AssetRecord {
    return this.add(this.nextId());
  }

  #fetchFrom(record: AssetRecord, address: string): void {
    record.status = "UPLOADING";
    void this.fetchOwn(record, address);
  }

  async #download(record: AssetRecord): Promise<void> {
    record.status = "DOWNLOADING";
    try {
      const bytes = await desktopService.getAsset(record.reference);
      if (!bytes) throw new VError("Asset download promise returns null");
      const source = toPictureBlob(bytes);
      record.receive(source, await sha256Of(source), "DOWNLOADED");
    } catch (error) {
      logger.error("Asset downloading is rejected", "service", { error, additional: { id: record.id } });
      record.status = "ERROR_DOWNLOAD";
    }
  }

  /** Downloads an asset of this user from its address. */
  protected async fetchOwn(record: AssetRecord, address: string): Promise<void> {
    try {
      // The renderer has no network access, so the main process downloads the picture.
      const { FetchImage, FetchPastedImage } = desktopService.api;
      const fetched = await (this.#typed.has(record) ? FetchImage : FetchPastedImage).ask(address);
      const bytes = unwrap(fetched, (why) => new VError(`${why}`));
      const source = await toPortablePicture(toPictureBlob(bytes));
      // Neither this editor nor most other programs can show pictures of other types.
      if (!imageExtensions[source.type]) throw new VError("The picture is of a kind that can't be inserted");
      record.receive(source, await sha256Of(source), "SAFE");
    } catch (error) {
      logger.warn("A picture can't be fetched", "assets", { error });
      record.status = "ERROR_UPLOAD";
    }
  }
}

/** Returns the asset manager of the model, with the methods that are only available in the renderer. */
export const documentAssets = () => assetManager.as(AssetManager);

/** Creates a blob whose type is detected from its contents. */
export function toPictureBlob(bytes: Uint8Array): Blob {
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: pictureType(bytes) });
}

/** Returns the SHA-256 hash of a file as hexadecimal digits. */
export async function sha256Of(source: Blob): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", await source.arrayBuffer());
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
