import { assetIdOfStub } from "@zorvy/core-contracts";
import { hashOf, localSession } from "@zorvy/editor-shared";
import { tellWhyNotInserted } from "@zorvy/editor-shared/pictures";
import { type AssetRecord, assetManager } from "@zorvy/graphics";
import {
  type AssetAnswer,
  type AssetVerdict,
  type NetworkError,
  RequestErrorCode,
  UnsentPictures,
} from "@zorvy/session-client";
import { event, logger, observable, runInAction, when } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { until } from "../session/until.ts";
import { type AssetReference, isPassing, pauses, ServedAssetManager } from "./ServedAssetManager.ts";

type Upload = (index: number, signal: AbortSignal) => Promise<AssetAnswer | undefined>;

/**
 * Shares the pictures of a document with its other users. Each is checked by the server, and shown nowhere before that;
 * without a network, those that the user adds are shown here, and sent when it is back.
 */
export class SessionAssetManager extends ServedAssetManager {
  /**
   * An asset of this user has got another id, as the server knows a different one by the old. The document has to
   * follow.
   */
  readonly onRenamed = event<{ from: string; record: AssetRecord }>();
  /** The server has taken a picture or refused it, after so many milliseconds. */
  readonly onAnswered = event<{ duration: number; succeeded: boolean; isAlone: boolean }>();
  /** The user's pictures that the server doesn't have. */
  readonly #sending = observable.set<AssetRecord>(undefined, { deep: false });
  /** Those that no edit has named to the server yet. */
  readonly #unnamed = new Set<AssetRecord>();
  /** Those that none is to name. */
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

  /** A silent one isn't named to the server with the next edit, unless the user inserts the same picture himself. */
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
    await until(() => sessionAppStore.status !== undefined, signal);
    const { client, requestPath, store } = editingSession;
    const { currentSnapshotIndex: snapshotIndex, currentSnapshotSessionId } = sessionAppStore.status!;
    const request = { sessionId: currentSnapshotSessionId ?? store.sessionId, snapshotIndex, fileName };
    return client.session.downloadSnapshotFilePost(requestPath, request, { format: "raw", signal });
  }

  /** The user may have the document open in several tabs, so numbers in a row would soon be taken. */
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
    // What is only in this page the server can't reach, and it shouldn't look at its own files. A draft isn't for it
    // yet.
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
    for (const pause of pauses()) {
      await this.#untilServed(record, signal);
      const start = performance.now();
      const tell = (succeeded: boolean) =>
        this.onAnswered.fire({ duration: performance.now() - start, succeeded, isAlone });
      try {
        const answer = await upload(record.reference.index, signal);
        tell(true);
        return await this.#awaitVerdict(record, answer?.status, signal);
      } catch (error) {
        signal.throwIfAborted();
        if ((error as NetworkError).status === RequestErrorCode.e409) {
          const stored = await this.#touch(record, signal);
          // An earlier attempt has arrived after all.
          if (stored && stored.hash === record.hash) return this.#awaitVerdict(record, stored.status, signal);
          if (stored) {
            this.#rename(record);
            continue;
          }
        } else if (!isPassing(error)) {
          logger.error("Uploading asset errored with status", "service", { error });
          tell(false);
          this.#refuse(record, "ERROR_UPLOAD");
          return;
        }
      }
      await sleep(pause, signal);
    }
  }

  /** Until the server can be asked, the user goes on with the picture as it is. */
  async #untilServed(record: AssetRecord, signal: AbortSignal): Promise<void> {
    if (!sessionAppStore.restrictions) return;
    if (record.source) record.status = "DOWNLOADED";
    await until(() => !sessionAppStore.restrictions, signal);
  }

  /** The push channel usually brings the verdict, which ends this. It may be lost there. */
  async #awaitVerdict(record: AssetRecord, status: AssetAnswer["status"], signal: AbortSignal): Promise<void> {
    signal.throwIfAborted();
    this.#finishSending(record);
    if (record.status === "UPLOADING") record.status = "VERIFICATION";
    for (const pause of pauses()) {
      if (status && status !== "VERIFICATION") return this.#judge(record, status);
      await sleep(pause, signal);
      status = (await this.#touch(record, signal))?.status;
    }
  }

  async #touch({ reference }: AssetRecord, signal: AbortSignal): Promise<AssetAnswer | undefined> {
    const { client, requestPath } = editingSession;
    return client.session.touchAsset(requestPath, reference.index, { signal }).catch(() => {
      signal.throwIfAborted();
      return undefined;
    });
  }

  #hear({ userId, index, status }: AssetVerdict): void {
    const id = assetIdOfStub({ userId: userId ?? undefined, index });
    // What isn't here yet is asked for when it is needed.
    const record = this.getAsset(id) ?? (status === "SAFE" ? undefined : this.add(id));
    if (record) this.#judge(record, status);
  }

  #judge(record: AssetRecord, status: AssetVerdict["status"]): void {
    if (status !== "SAFE") {
      this.#refuse(record, status);
      return;
    }
    // The verdict may come before the answer to what has sent it, which then isn't waited for.
    this.#finishSending(record);
    if (record.source) {
      this.stop(record);
      record.status = "SAFE";
    } else this.download(record);
  }

  /** The server has it, or never will. */
  #finishSending(record: AssetRecord): void {
    this.#sending.delete(record);
    void this.#kept.delete(record.id);
  }

  /** Nobody is to see it, and this page forgets it. */
  #refuse(record: AssetRecord, status: "UNSAFE" | "DELETED" | "ERROR_UPLOAD"): void {
    this.stop(record);
    this.#finishSending(record);
    if (record.source && status !== "DELETED" && record.reference.userId === localSession.userId) {
      tellWhyNotInserted("refused");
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

  /** Pictures of a page that was closed before the server had them. */
  async #sendLeftOver(): Promise<void> {
    // Whose they are is known once the page has its place.
    await when(() => editingSession.store.sessionId !== undefined);
    for (const [id, source] of await this.#kept.getAll()) {
      const record = this.getAsset(id) ?? this.add(id);
      if (record.source || record.reference.userId !== localSession.userId) continue;
      this.keepOwn(record, source, await hashOf(source));
    }
  }
}

/** The page's pictures, where it edits a document with others. */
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
