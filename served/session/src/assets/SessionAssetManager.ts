import { assetIdOfStub } from "@zorvy/core-contracts";
import { localSession, sha256Of } from "@zorvy/editor-shared";
import { showPictureFailure } from "@zorvy/editor-shared/pictures";
import { type AssetRecord, assetManager } from "@zorvy/graphics";
import {
  type AssetCheckResult,
  type AssetResponse,
  type NetworkError,
  RequestErrorCode,
  UnsentPictures,
} from "@zorvy/session-client";
import { event, logger, observable, runInAction, when } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { waitUntil } from "../session/waitUntil.ts";
import { type AssetReference, isRetryable, retryDelays, ServedAssetManager } from "./ServedAssetManager.ts";

type Upload = (index: number, signal: AbortSignal) => Promise<AssetResponse | undefined>;

/**
 * Shares the pictures of a document with its other users. The server checks each picture before it is shown to anyone.
 * Offline, pictures that the user adds are shown immediately, and sent when the network is back.
 */
export class SessionAssetManager extends ServedAssetManager {
  /**
   * Fired when a picture of this user gets another id, because the server has a different picture under the old one.
   * References in the document have to be updated.
   */
  readonly onRenamed = event<{ from: string; record: AssetRecord }>();
  /** Fired when the server has accepted or refused a picture, with the duration in milliseconds. */
  readonly onAnswered = event<{ duration: number; succeeded: boolean; isAlone: boolean }>();
  /** The user's pictures that the server doesn't have yet. */
  readonly #sending = observable.set<AssetRecord>(undefined, { deep: false });
  /** The user's pictures whose indexes haven't been sent with an edit yet. */
  readonly #unnamed = new Set<AssetRecord>();
  /** The user's pictures whose indexes are never sent with an edit. */
  readonly #silent = new WeakSet<AssetRecord>();
  readonly #kept = new UnsentPictures(() => editingSession.unsentKey || editingSession.requestPath);

  override init(): () => void {
    const end = super.init();
    const stopListening = editingSession.push.onNotification((notification) => {
      if (notification.operation === "ASSET_VERIFIER") this.#hear(notification.content);
    });
    void this.#sendLeftOver();
    return () => {
      stopListening();
      end();
    };
  }

  override get hasUnsent(): boolean {
    return this.#sending.size > 0;
  }

  getUnsentAssetIndexes(): readonly number[] {
    const named = [...this.#unnamed].filter((record) => !this.#silent.has(record));
    return named.map(({ reference }) => reference.index);
  }

  markIndexesAsSent(indexes: readonly number[]): void {
    for (const record of this.#unnamed) if (indexes.includes(record.reference.index)) this.#unnamed.delete(record);
  }

  /**
   * The index of a `silent` picture isn't sent with the next edit, unless the user inserts the same picture as well.
   */
  override async upload(source: Blob, { silent = false } = {}): Promise<AssetRecord> {
    const known = this.assets;
    const record = await super.upload(source);
    if (!silent) this.#silent.delete(record);
    else if (!known.includes(record)) this.#silent.add(record);
    return record;
  }

  override forgetUnused(id: string): void {
    const record = this.getAsset(id);
    if (record) {
      this.#finishSending(record);
      this.#unnamed.delete(record);
    }
    super.forgetUnused(id);
  }

  protected override requestAsset(reference: AssetReference, signal: AbortSignal): Promise<Blob> {
    const { client, requestPath } = editingSession;
    return client.session.downloadAsset(requestPath, reference, { signal });
  }

  protected override async openSnapshotFile(fileName: string, signal: AbortSignal): Promise<Response> {
    await waitUntil(() => sessionAppStore.status !== undefined, signal);
    const { client, requestPath, store } = editingSession;
    const { currentSnapshotIndex: snapshotIndex, currentSnapshotSessionId } = sessionAppStore.status!;
    const request = { sessionId: currentSnapshotSessionId ?? store.sessionId, snapshotIndex, fileName };
    return client.session.downloadSnapshotFilePost(requestPath, request, { format: "raw", signal });
  }

  /** Random, because consecutive numbers would collide if the user has the document open in several tabs. */
  protected override nextId(): string {
    const index = crypto.getRandomValues(new Uint32Array(1))[0]! >>> 1;
    return assetIdOfStub({ userId: localSession.userId, index });
  }

  protected override keepOwn(record: AssetRecord, source: Blob, hash: string): AssetRecord {
    void this.#kept.put(record.id, source);
    record.source = source;
    record.hash = hash;
    record.status = "UPLOADING";
    this.#upload(record, sendBytes(source));
    return record;
  }

  protected override async fetchOwn(record: AssetRecord, address: string): Promise<void> {
    // The server can't access addresses that only exist in the web page, and must not read its own files. Pictures of a
    // draft aren't sent yet.
    if (!/^https?:/i.test(address) || sessionAppStore.isDraftMode) return super.fetchOwn(record, address);
    this.#upload(record, (index, signal) => {
      const { client, requestPath } = editingSession;
      return client.session.uploadUrlAsset(requestPath, { index, url: address }, { signal });
    });
  }

  #upload(record: AssetRecord, upload: Upload): void {
    this.#sending.add(record);
    this.#unnamed.add(record);
    this.start(record, (signal) => this.#send(record, upload, signal));
  }

  async #send(record: AssetRecord, upload: Upload, signal: AbortSignal): Promise<void> {
    const isAlone = this.#sending.size === 1;
    for (const pause of retryDelays()) {
      await this.#untilServed(record, signal);
      const start = performance.now();
      const tell = (succeeded: boolean) =>
        this.onAnswered.fire({ duration: performance.now() - start, succeeded, isAlone });
      try {
        const answer = await upload(record.reference.index, signal);
        tell(true);
        return await this.#waitForCheckResult(record, answer?.status, signal);
      } catch (error) {
        signal.throwIfAborted();
        if ((error as NetworkError).status === RequestErrorCode.e409) {
          const stored = await this.#touch(record, signal);
          // An earlier attempt has succeeded, although it seemed to fail.
          if (stored && stored.hash === record.hash) return this.#waitForCheckResult(record, stored.status, signal);
          if (stored) {
            this.#rename(record);
            continue;
          }
        } else if (!isRetryable(error)) {
          logger.error("Uploading asset errored with status", "service", { error });
          tell(false);
          this.#refuse(record, "ERROR_UPLOAD");
          return;
        }
      }
      await sleep(pause, signal);
    }
  }

  /** While the server can't be reached, the picture is shown as it is. */
  async #untilServed(record: AssetRecord, signal: AbortSignal): Promise<void> {
    if (!sessionAppStore.restrictions) return;
    if (record.source) record.status = "DOWNLOADED";
    await waitUntil(() => !sessionAppStore.restrictions, signal);
  }

  /**
   * Usually the push channel brings the result of the check and thereby aborts this. The polling is for lost messages.
   */
  async #waitForCheckResult(record: AssetRecord, status: AssetResponse["status"], signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    this.#finishSending(record);
    if (record.status === "UPLOADING") record.status = "VERIFICATION";
    for (const pause of retryDelays()) {
      if (status && status !== "VERIFICATION") return this.#judge(record, status);
      await sleep(pause, signal);
      status = (await this.#touch(record, signal))?.status;
    }
  }

  async #touch({ reference }: AssetRecord, signal: AbortSignal): Promise<AssetResponse | undefined> {
    const { client, requestPath } = editingSession;
    return client.session.touchAsset(requestPath, reference.index, { signal }).catch(() => {
      signal.throwIfAborted();
      return undefined;
    });
  }

  #hear({ userId, index, status }: AssetCheckResult): void {
    const id = assetIdOfStub({ userId: userId ?? undefined, index });
    // A safe picture that the document doesn't use yet is downloaded when it is needed.
    const record = this.getAsset(id) ?? (status === "SAFE" ? undefined : this.add(id));
    if (record) this.#judge(record, status);
  }

  #judge(record: AssetRecord, status: AssetCheckResult["status"]): void {
    if (status !== "SAFE") {
      this.#refuse(record, status);
      return;
    }
    // The result may arrive before the response to the upload, which is then no longer needed.
    this.#finishSending(record);
    if (record.source) {
      this.stop(record);
      record.status = "SAFE";
    } else this.download(record);
  }

  /** Called when the server has the picture, or has refused it for good. */
  #finishSending(record: AssetRecord): void {
    this.#sending.delete(record);
    void this.#kept.delete(record.id);
  }

  /** Removes a refused picture from the web page. */
  #refuse(record: AssetRecord, status: "UNSAFE" | "DELETED" | "ERROR_UPLOAD"): void {
    this.stop(record);
    this.#finishSending(record);
    if (record.source && status !== "DELETED" && record.reference.userId === localSession.userId) {
      showPictureFailure("refused");
    }
    runInAction(() => {
      record.source = undefined;
      record.status = status;
    });
  }

  #rename(record: AssetRecord): void {
    const from = record.id;
    this.renameOwn(record);
    this.#unnamed.add(record);
    void this.#kept.delete(from);
    if (record.source) void this.#kept.put(record.id, record.source);
    this.onRenamed.fire({ from, record });
  }

  /** Sends pictures that remained when an earlier web page was closed. */
  async #sendLeftOver(): Promise<void> {
    // The user is known only after the web page has joined the session.
    await when(() => editingSession.store.sessionId !== undefined);
    for (const [id, source] of await this.#kept.getAll()) {
      const record = this.getAsset(id) ?? this.add(id);
      if (record.source || record.reference.userId !== localSession.userId) continue;
      this.keepOwn(record, source, await sha256Of(source));
    }
  }
}

/** The pictures of a web page that is part of an editing session. */
export const sessionAssets = assetManager.as(SessionAssetManager);

function sendBytes(source: Blob): Upload {
  return (index, signal) => {
    const form = new FormData();
    form.set("index", String(index));
    form.set("asset", source);
    const { client, requestPath } = editingSession;
    return client.session.uploadAsset(requestPath, form, { signal });
  };
}
