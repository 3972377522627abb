import { AssetManager, hashOf, toTypedBlob } from "@zorvy/editor-shared";
import type { AssetRecord } from "@zorvy/graphics";
import { loadEmbeddedAssetCollection } from "@zorvy/sdrf";
import { NetworkError, RequestErrorCode } from "@zorvy/session-client";
import { logger, when } from "@zorvy/signals";
import { sleep, VError } from "@zorvy/utils";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { until } from "../session/until.ts";
import { COLLECTION_FILE, COLLECTION_TYPES_FILE, EMBEDDED } from "./embedded.ts";
import { failOnSilence } from "./failOnSilence.ts";

/** What the server has of a picture: its number, and who has added it if it wasn't in the file. */
export type AssetReference = AssetRecord["reference"];

const { e400, e402, e403, e404, e413, e415 } = RequestErrorCode;
/** The statuses of a server that won't take or give a picture, however often it is asked. */
const REFUSALS = new Set<number>([e400, e402, e403, e413, e415]);

/** Between two attempts, in milliseconds. Each pause is twice as long as the one before, up to the longest. */
const [FIRST_PAUSE, LONGEST_PAUSE] = [1000, 60_000];

/**
 * Keeps the pictures of a document that a server has. Those that it can't give yet come by themselves as soon as it
 * can. What the user adds stays in this page.
 */
export abstract class ServedAssetManager extends AssetManager {
  /** What goes on about each picture. */
  readonly #work = new Map<AssetRecord, AbortController>();
  readonly #ending = new AbortController();
  #collection: Promise<void> | undefined;

  /** Asks for one picture. A refusal with 404 means that it may come later. */
  protected abstract requestAsset(reference: AssetReference, signal: AbortSignal): Promise<Blob>;

  /** Asks for a file of the snapshot that the document was loaded from. */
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
        const hash = await hashOf(source);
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

  /** Begins some work about a picture, in the place of what goes on about it. That ends with its signal. */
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
    for (const pause of pauses()) {
      record.status = "DOWNLOADING";
      try {
        const source = await this.#load(record, signal);
        const hash = await hashOf(source);
        signal.throwIfAborted();
        record.receive(source, hash, "DOWNLOADED");
        return;
      } catch (error) {
        signal.throwIfAborted();
        record.status = (error as NetworkError).status === e404 ? "UNTRUSTED" : "ERROR_DOWNLOAD";
        if (!isPassing(error)) {
          logger.error("Asset downloading is rejected", "service", { error, additional: { id: record.id } });
          return;
        }
      }
      await sleep(pause, signal);
      await until(() => !sessionAppStore.isOffline, signal);
    }
  }

  async #load(record: AssetRecord, signal: AbortSignal): Promise<Blob> {
    const { reference } = record;
    if (reference.userId !== EMBEDDED) {
      const source = await this.requestAsset(reference, signal);
      return toTypedBlob(new Uint8Array(await source.arrayBuffer()));
    }
    this.#collection ??= this.#loadCollection().finally(() => (this.#collection = undefined));
    await this.#collection;
    // Storing it has ended this work already.
    signal.throwIfAborted();
    throw new VError("The embedded pictures lack one", { additional: { id: record.id } });
  }

  async #loadCollection(): Promise<void> {
    const { signal } = this.#ending;
    const open = async (fileName: string) => {
      const { body } = await this.openSnapshotFile(fileName, signal);
      if (!body) throw new VError("The embedded pictures are empty");
      return failOnSilence(body);
    };
    const types = await new Response(await open(COLLECTION_TYPES_FILE)).json();
    await loadEmbeddedAssetCollection(await open(COLLECTION_FILE), types, signal, async (id, source) => {
      const record = this.getAsset(id) ?? this.add(id);
      if (record.source) return;
      const hash = await hashOf(source);
      this.stop(record);
      record.receive(source, hash, "SAFE");
    });
  }
}

/** Endless. */
export function* pauses(): Generator<number> {
  for (let pause = FIRST_PAUSE; ; pause = Math.min(pause * 2, LONGEST_PAUSE)) yield pause;
}

/**
 * Whether a request may succeed when it is made again as it is. The page may have lost its place in the session, and
 * gets another.
 */
export function isPassing(error: unknown): boolean {
  return error instanceof NetworkError && !REFUSALS.has(error.status);
}

/** The web needn't know who the user is. */
async function fetchPicture(address: string, signal: AbortSignal): Promise<Blob> {
  const response = await fetch(address, { signal, credentials: "omit" });
  if (!response.ok) throw new VError("The address answers {status}", { additional: { status: response.status } });
  return toTypedBlob(new Uint8Array(await response.arrayBuffer()));
}
