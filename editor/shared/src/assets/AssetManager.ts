import { assetIdOfStub } from "@zorvy/core-contracts";
import { AssetManagerBase, AssetRecord, assetManager, toPortablePicture } from "@zorvy/graphics";
import { action, logger, observable, reaction, when } from "@zorvy/signals";
import { assertIsDefined, pictureType, unwrap, VError, withTimeout } from "@zorvy/utils";
import { desktopService } from "../desktop/DesktopService.ts";
import { localSession } from "../host/LocalSession.ts";
import { imageExtensions } from "./imageExtensions.ts";

/** How often the bytes of an asset are asked for, until `retryDownload` begins anew. */
const DOWNLOAD_ATTEMPTS = 3;
/** Longer than a picture from the web is waited for. */
const TRUST_LIMIT_MS = 45_000;

/**
 * Keeps the pictures of the open document, which the model knows only by their ids. Those of the file are fetched from
 * the conversion worker when they are first needed; those that the user inserts are nowhere else until the document is
 * saved.
 */
export class AssetManager extends AssetManagerBase {
  readonly #records = observable.map<string, AssetRecord>(undefined, { deep: false });
  readonly #attempts = new Map<string, number>();
  /** Where the pictures come from that the user has inserted by their addresses. */
  readonly #addresses = new WeakMap<AssetRecord, string>();
  /** Whose addresses the user has typed. */
  readonly #typed = new WeakSet<AssetRecord>();
  #lastIndex = 0;

  get assets(): AssetRecord[] {
    return [...this.#records.values()];
  }

  /** Whether the place where the document is kept has yet to get some picture of the user's. */
  get hasUnsent(): boolean {
    return false;
  }

  override getAsset(id: string): AssetRecord | undefined {
    return this.#records.get(id);
  }

  getAssetByHash(hash: string): AssetRecord | undefined {
    return this.assets.find((record) => record.hash === hash && (record.isTrusted || record.isBusy));
  }

  /** Whether the document has these very bytes already. */
  async isUploadedBlob(source: Blob): Promise<boolean> {
    return this.getAssetByHash(await hashOf(source))?.isTrusted ?? false;
  }

  /** Hears every change of an asset's status. Returns the function that ends the subscription. */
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

  /** Asks anew for the bytes of an asset that have failed to come. */
  @action retryDownload(id: string): Promise<void> {
    this.#attempts.delete(id);
    const record = this.getAsset(id);
    const address = record?.status === "ERROR_UPLOAD" && this.#addresses.get(record);
    if (address) this.#fetchFrom(record, address);
    return this.ensureDownload(id);
  }

  /** Returns the bytes of an asset that may still be on their way, and rejects when they don't come in time. */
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

  /** Takes a picture that the user inserts. The same bytes are kept once. */
  async upload(source: Blob): Promise<AssetRecord> {
    const hash = await hashOf(source);
    return this.getAssetByHash(hash) ?? this.keepOwn(this.#addOwn(), source, hash);
  }

  /**
   * Takes a picture by its address. The record is there at once, and gets its bytes or "ERROR_UPLOAD" later. Only an
   * address that the user has typed may lead to his own machine or network.
   */
  @action uploadByURLSync(address: string, isTyped = false): AssetRecord {
    const record = this.#addOwn();
    if (isTyped) this.#typed.add(record);
    this.#addresses.set(record, address);
    this.#fetchFrom(record, address);
    return record;
  }

  /** Lets go of an asset that neither the document nor its history refers to. */
  @action forgetUnused(id: string): void {
    this.#records.delete(id);
    this.#attempts.delete(id);
  }

  protected add(id: string): AssetRecord {
    const record = new AssetRecord(id);
    this.#records.set(id, record);
    return record;
  }

  /** An id for what this user adds. */
  protected nextId(): string {
    return assetIdOfStub({ userId: localSession.userId, index: ++this.#lastIndex });
  }

  /** Gives what the user has added another id. */
  @action protected renameOwn(record: AssetRecord): void {
    this.#records.delete(record.id);
    record.id = this.nextId();
    this.#records.set(record.id, record);
  }

  /** Takes the bytes of what the user has added. */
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
      const source = toTypedBlob(bytes);
      record.receive(source, await hashOf(source), "DOWNLOADED");
    } catch (error) {
      logger.error("Asset downloading is rejected", "service", { error, additional: { id: record.id } });
      record.status = "ERROR_DOWNLOAD";
    }
  }

  /** Gets what the user has added by its address. */
  protected async fetchOwn(record: AssetRecord, address: string): Promise<void> {
    try {
      // Pages can't reach the web.
      const { FetchImage, FetchPastedImage } = desktopService.api;
      const fetched = await (this.#typed.has(record) ? FetchImage : FetchPastedImage).ask(address);
      const bytes = unwrap(fetched, (why) => new VError(`${why}`));
      const source = await toPortablePicture(toTypedBlob(bytes));
      // Neither this page nor most other programs could show it.
      if (!imageExtensions[source.type]) throw new VError("The picture is of a kind that can't be inserted");
      record.receive(source, await hashOf(source), "SAFE");
    } catch (error) {
      logger.warn("A picture can't be fetched", "assets", { error });
      record.status = "ERROR_UPLOAD";
    }
  }
}

/** The model's asset manager, with all that it can do in a page. */
export const pageAssets = () => assetManager.as(AssetManager);

/** Makes a picture of bytes, whose kind they tell themselves. */
export function toTypedBlob(bytes: Uint8Array): Blob {
  return new Blob([bytes as Uint8Array<ArrayBuffer>], { type: pictureType(bytes) });
}

/** The SHA-256 of a file, in hexadecimal digits. */
export async function hashOf(source: Blob): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", await source.arrayBuffer());
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
