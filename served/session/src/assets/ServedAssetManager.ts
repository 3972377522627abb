import { AssetManager, sha256Of, toPictureBlob } from "@zorvy/editor-shared";
import type { AssetRecord } from "@zorvy/graphics";
import { loadEmbeddedAssetCollection } from "@zorvy/sdrf";
import { NetworkError, RequestErrorCode } from "@zorvy/session-client";
import { logger, when } from "@zorvy/signals";
import { sleep, VError } from "@zorvy/utils";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { waitUntil } from "../session/waitUntil.ts";
import { COLLECTION_FILE, COLLECTION_TYPES_FILE, EMBEDDED_USER_ID } from "./embedded.ts";
import { failWhenStalled } from "./failWhenStalled.ts";

/** How the server identifies a picture: a number, and the user who has added it unless it is part of the file. */
export type AssetReference = AssetRecord["reference"];

const { e400, e402, e403, e404, e413, e415 } = RequestErrorCode;
/** Statuses after which a retry is pointless. */
const REFUSALS = new Set<number>([e400, e402, e403, e413, e415]);

/** The delay before the first retry, in milliseconds. It doubles with each retry, up to the second value. */
const [MIN_RETRY_DELAY, MAX_RETRY_DELAY] = [1000, 60_000];

/**
 * The pictures of a document that is stored on a server. Downloads are retried until the server has the picture.
 * Pictures that the user adds stay in the web page.
 */
export abstract class ServedAssetManager extends AssetManager {
  /** The current download or upload of each picture. */
  readonly #work = new Map<AssetRecord, AbortController>();
  readonly #ending = new AbortController();
  #collection: Promise<void> | undefined;

  /** Downloads one picture. A failure with status 404 means that the server may get it later. */
  protected abstract requestAsset(reference: AssetReference, signal: AbortSignal): Promise<Blob>;

  /** Downloads a file of the snapshot from which the document was loaded. */
  protected abstract openSnapshotFile(fileName: string, signal: AbortSignal): Promise<Response>;

  init(): () => void {
    return () => {
      this.#ending.abort();
      for (const controller of this.#work.values()) controller.abort();
    };
  }

  override async ensureDownload(id: string): Promise<void> {
    const record = this.getAsset(id) ?? this.add(id);
    const isMissing = record.status === "NONE" || record.status === "ERROR_DOWNLOAD";
    if (isMissing && !this.#work.has(record)) this.download(record);
    await when(() => record.source !== undefined || !record.isBusy);
  }

  override forgetUnused(id: string): void {
    const record = this.getAsset(id);
    if (record) this.stop(record);
    super.forgetUnused(id);
  }

  protected override async fetchOwn(record: AssetRecord, address: string): Promise<void> {
    this.start(record, async (signal) => {
      try {
        const source = await fetchPicture(address, signal);
        const hash = await sha256Of(source);
        signal.throwIfAborted();
        this.keepOwn(record, source, hash);
      } catch (error) {
        signal.throwIfAborted();
        logger.warn("A picture can't be fetched", "assets", { error });
        record.status = "ERROR_UPLOAD";
      }
    });
  }

  protected download(record: AssetRecord): void {
    this.start(record, (signal) => this.#download(record, signal));
  }

  /**
   * Starts a download or upload of a picture and aborts the current one, if any. `signal` is aborted when the next one
   * replaces it.
   */
  protected start(record: AssetRecord, work: (signal: AbortSignal) => Promise<void>): void {
    this.stop(record);
    const controller = new AbortController();
    const { signal } = controller;
    this.#work.set(record, controller);
    work(signal)
      .catch((error) => {
        if (!signal.aborted) logger.error("Unable to keep a picture", "assets", { error });
      })
      .finally(() => {
        if (this.#work.get(record) === controller) this.#work.delete(record);
      });
  }

  protected stop(record: AssetRecord): void {
    this.#work.get(record)?.abort();
    this.#work.delete(record);
  }

  async #download(record: AssetRecord, signal: AbortSignal): Promise<void> {
    for (const pause of retryDelays()) {
      record.status = "DOWNLOADING";
      try {
        const source = await this.#load(record, signal);
        const hash = await sha256Of(source);
        signal.throwIfAborted();
        record.receive(source, hash, "DOWNLOADED");
        return;
      } catch (error) {
        signal.throwIfAborted();
        record.status = (error as NetworkError).status === e404 ? "UNTRUSTED" : "ERROR_DOWNLOAD";
        if (!isRetryable(error)) {
          logger.error("Asset downloading is rejected", "service", { error, additional: { id: record.id } });
          return;
        }
      }
      await sleep(pause, signal);
      await waitUntil(() => !sessionAppStore.isOffline, signal);
    }
  }

  async #load(record: AssetRecord, signal: AbortSignal): Promise<Blob> {
    const { reference } = record;
    if (reference.userId !== EMBEDDED_USER_ID) {
      const source = await this.requestAsset(reference, signal);
      return toPictureBlob(new Uint8Array(await source.arrayBuffer()));
    }
    this.#collection ??= this.#loadCollection().finally(() => (this.#collection = undefined));
    await this.#collection;
    // If the collection contains the picture, `#loadCollection` has stored it and aborted this download.
    signal.throwIfAborted();
    throw new VError("The embedded pictures lack one", { additional: { id: record.id } });
  }

  async #loadCollection(): Promise<void> {
    const { signal } = this.#ending;
    const open = async (fileName: string) => {
      const { body } = await this.openSnapshotFile(fileName, signal);
      if (!body) throw new VError("The embedded pictures are empty");
      return failWhenStalled(body);
    };
    const types = await new Response(await open(COLLECTION_TYPES_FILE)).json();
    await loadEmbeddedAssetCollection(await open(COLLECTION_FILE), types, signal, async (id, source) => {
      const record = this.getAsset(id) ?? this.add(id);
      if (record.source) return;
      const hash = await sha256Of(source);
      this.stop(record);
      record.receive(source, hash, "SAFE");
    });
  }
}

/** Yields the delays between retries, without end. */
export function* retryDelays(): Generator<number> {
  for (let pause = MIN_RETRY_DELAY; ; pause = Math.min(pause * 2, MAX_RETRY_DELAY)) yield pause;
}

/**
 * Whether the same request may succeed later. Includes errors because the web page is no longer part of the session,
 * since it will rejoin.
 */
export function isRetryable(error: unknown): boolean {
  return error instanceof NetworkError && !REFUSALS.has(error.status);
}

/** Don't send the user's cookies to other sites. */
async function fetchPicture(address: string, signal: AbortSignal): Promise<Blob> {
  const response = await fetch(address, { signal, credentials: "omit" });
  if (!response.ok) throw new VError("The address answers {status}", { additional: { status: response.status } });
  return toPictureBlob(new Uint8Array(await response.arrayBuffer()));
}
