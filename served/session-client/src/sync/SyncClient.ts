import { bound, devTraceStyled, event, Initable, logger, observable, reaction, when } from "@zorvy/signals";
import { exclusiveRunner, startTimer, toError, VError, withResolvers } from "@zorvy/utils";
import { handleStatus } from "../errors/handleStatus.ts";
import { type NetworkError, PersistentNetworkError, RequestErrorCode } from "../errors/NetworkError.ts";
import type { PushContent } from "../routes/responses.ts";
import type { SendReceipt, SyncRequester } from "./SessionRequester.ts";
import type { IncomingEdit, SharedDocument, Transmission } from "./SharedDocument.ts";
import { InvalidBundleIdError, validateBundleId } from "./validateBundleId.ts";

/** The last bundle that the document includes. */
export interface SyncCursor {
  readonly sessionId: string;
  readonly timeline: number;
  readonly lastBundleId: number;
}

export type SyncDeadlock = "INCONSISTENT_HISTORY" | "VERSION" | "PENDING_MISMATCHED";

/** The state and methods of the web page that the exchange needs. The first two properties are observable. */
export interface SyncPageApi {
  /** Whether the web page applies edits of other users. */
  readonly canApplyBundles: boolean;
  /** Whether the web page sends its own edits. */
  readonly canSendBundles: boolean;
  /** Resolves when edits of other users wouldn't disturb the user's current action. */
  whenIdle?(): Promise<void>;
  /** Called when the document is up to date. */
  finishActualize(): void;
  /** Returns a message for other users that is sent together with the latest edits, such as the selection. */
  takeMessage?(): object | undefined;
  /** The indexes of pictures that were added since the last transmission. They are sent with the next one. */
  getUnsentAssetIndexes?(): readonly number[];
  /** Called when the server has received a transmission with these indexes. */
  markIndexesAsSent?(indexes: readonly number[]): void;
  /** Called when the document can't be kept in sync any longer. */
  deadlock(reason: SyncDeadlock): void;
  /** Called when missing edits couldn't be loaded, because the web page may no longer be part of the session. */
  tryToUnlockApp?(): void;
  /** Called when the server refuses an edit permanently. The edit stays unconfirmed. */
  refuse(error: NetworkError): void;
  /**
   * Stores the unsent edits, so that the web page recognises a transmission as its own even if it was closed before the
   * response arrived.
   */
  keepUnsent?(): Promise<void>;
}

const TRACE_TAG = "BundlesManager";
/** Bundles that are received within this time are applied together. */
const APPLY_INTERVAL = 500;
/**
 * A pause after a numbered bundle was accepted, which lets other users send theirs. Without it, users with a slower
 * network would get no chance while others are writing, because only one user can get the next number.
 */
const TURN_MS = 300;
const PAGE_SIZE = 100;
const RETRY_DELAY = 1000;
const RETRY_LIMIT = 5;
const MAX_RETRY_DELAY = RETRY_DELAY * 2 ** (RETRY_LIMIT - 1);
/** The reason of a timeline that starts with a different file. */
const UNRECOVERABLE_REASON = "EXTERNAL_SNAPSHOT";

/**
 * Keeps a document in sync with the other users of its session.
 *
 * Bundles are applied strictly in the order of their numbers, wherever they come from: the push channel, a catch-up, or
 * the response to a bundle of this web page, which is confirmed at that position. A gap starts a catch-up, and repeated
 * bundles are ignored. Therefore messages may be lost, repeated or late.
 */
export class SyncClient extends Initable {
  /** Whether missing bundles are being loaded. */
  @observable.ref accessor isCatchingUp = false;
  /** The error of the last catch-up, if it failed. */
  @observable.ref accessor lastFailure: Error | undefined;
  /** Whether the server has refused the next edits. They are sent again when `canSendBundles` becomes true. */
  @observable.ref accessor isRefused = false;
  /** How long edits are collected before they go out, in milliseconds. */
  sendingDelay = 100;
  /** Fired when the unsent edits have changed, or are based on another bundle. */
  readonly onUnsentChange = event();
  readonly #document: SharedDocument;
  readonly #page: SyncPageApi;
  readonly #requester: SyncRequester;
  @observable.ref accessor #cursor: SyncCursor | undefined;
  /** Incremented by `stop`, so that pending work for an earlier document or session has no effect. */
  #generation = 0;
  readonly #exclusively = exclusiveRunner();
  #pushed = new Map<number, IncomingEdit>();
  #lastPassAt = Number.NEGATIVE_INFINITY;
  /** The number of the bundle that was missing in the last pass. */
  #missingId: number | undefined;
  #stopApplyTimer: (() => void) | undefined;
  #running: Promise<void> | undefined;
  #next: Promise<void> | undefined;
  #catchUpFailures = 0;
  #stopRetryTimer: (() => void) | undefined;
  /**
   * The transmission that the server has stored, but that can't be confirmed yet because earlier bundles are missing.
   */
  #storedId: string | undefined;
  /** The transmission that is being sent, until the server is known to have it. */
  #awaitedId: string | undefined;
  /** The data that is sent with all attempts of a transmission. */
  #companion:
    | {
        readonly transmissionId: string;
        readonly message: object | undefined;
        readonly assetIndexes: readonly number[];
      }
    | undefined;
  #sendFailures = 0;
  #stopSendTimer: (() => void) | undefined;
  /**
   * Whether the web page may be closed and still has unsent edits. They are then sent without waiting until they are
   * stored.
   */
  #isHurried = false;
  /** Stops waiting until the transmission is stored. */
  #stopStoring: (() => void) | undefined;
  /** The time for which the send timer is set. */
  #sendAt = Number.POSITIVE_INFINITY;
  /** The earliest time for the next attempt after a failure, however much the user writes. */
  #sendNotBefore = 0;
  /** The last known bundle when the previous conflict occurred. */
  #conflictId: number | undefined;

  constructor(document: SharedDocument, page: SyncPageApi, requester: SyncRequester) {
    super();
    this.#document = document;
    this.#page = page;
    this.#requester = requester;
  }

  override init(): void {
    super.init();
    reaction(
      () => this.#page.canApplyBundles,
      (canApply) => {
        if (canApply && this.#cursor) void this.catchUp();
      },
    );
    reaction(
      () => this.#page.canSendBundles,
      (canSend) => {
        if (!canSend) return;
        this.isRefused = false;
        this.#sendNotBefore = 0;
        this.scheduleSending(0);
      },
    );
    this.onDestroy(() => this.stop());
  }

  get isSending(): boolean {
    return this.#awaitedId !== undefined;
  }

  /** The number of unconfirmed edits. Observable. */
  get unconfirmedSize(): number {
    return this.#document.unconfirmedSize;
  }

  /** Observable. */
  get cursor(): SyncCursor | undefined {
    return this.#cursor;
  }

  /**
   * Starts with a document that includes all edits up to `cursor`. Resolves when it is up to date, or the first
   * catch-up has failed.
   */
  start(cursor: SyncCursor): Promise<void> {
    this.stop();
    this.#cursor = cursor;
    return this.catchUp();
  }

  stop(): void {
    devTraceStyled(TRACE_TAG, "stop", this.#cursor);
    this.#generation++;
    this.#cursor = this.#running = this.#next = this.#storedId = this.#awaitedId = this.#missingId = undefined;
    this.#pushed.clear();
    this.#catchUpFailures = this.#sendFailures = this.#sendNotBefore = 0;
    this.#sendAt = Number.POSITIVE_INFINITY;
    this.isCatchingUp = this.isRefused = false;
    this.lastFailure = undefined;
    for (const stop of [this.#stopApplyTimer, this.#stopRetryTimer, this.#stopSendTimer]) stop?.();
  }

  /** Handles a message of the push channel. Ignores messages that aren't edits. */
  @bound receive(content: PushContent): void {
    if (content.type === "update") this.#take(content);
    if (content.type === "exchange" && content.bundle) this.#take({ ...content.bundle, userId: content.userId });
  }

  /** Resolves when all edits that have been received so far are applied. */
  async whenApplied(): Promise<void> {
    // Other listeners may be called before this client has received the same message.
    await Promise.resolve();
    const sessionId = this.#cursor?.sessionId;
    const lastId = Math.max(0, ...this.#pushed.keys());
    await when(() => this.#cursor?.sessionId !== sessionId || (this.#cursor?.lastBundleId ?? lastId) >= lastId);
  }

  /**
   * Loads and applies missing bundles. A call during a catch-up starts another one afterwards, because the first may
   * have been too early.
   */
  @bound catchUp(): Promise<void> {
    if (!this.#cursor || !this.#page.canApplyBundles) return Promise.resolve();
    const generation = this.#generation;
    if (!this.#running) return this.#startCatchUp(generation);
    this.#next ??= this.#running.then(() => {
      if (generation !== this.#generation) return;
      this.#next = undefined;
      return this.catchUp();
    });
    return this.#next;
  }

  /** Call this after each change of the document. Calls within `delay` cause a single transmission. */
  @bound scheduleSending(delay = this.sendingDelay): void {
    this.onUnsentChange.fire();
    const at = Math.max(Date.now() + delay, this.#sendNotBefore);
    if (this.#sendAt <= at) return;
    this.#stopSendTimer?.();
    this.#sendAt = at;
    this.#stopSendTimer = startTimer(() => {
      this.#sendAt = Number.POSITIVE_INFINITY;
      // The pause may have started after the timer was set.
      if (Date.now() < this.#sendNotBefore) this.scheduleSending(0);
      else void this.#send();
    }, at - Date.now());
  }

  /** Sends all unsent edits immediately, because the web page may be closed. Doesn't wait until they are stored. */
  @bound hurry(): void {
    this.#isHurried = this.unconfirmedSize > 0;
    void this.#send();
    this.#stopStoring?.();
    if (!this.isRefused && this.#page.canSendBundles) void this.#sendEverything();
  }

  /**
   * Includes the edits that are already being sent: if that request is lost, the later edits would be useless without
   * them.
   */
  async #sendEverything(): Promise<void> {
    const everything = this.#cursor && this.#document.takeEverything?.();
    if (!everything) return;
    const assetIndexes = this.#page.getUnsentAssetIndexes?.() ?? [];
    const payload = { ...everything, timeline: this.#cursor!.timeline, ...(assetIndexes.length && { assetIndexes }) };
    // If the web page stays open, the edits are sent again as usual.
    await this.#requester.send(payload).catch((error) => {
      logger.warn("The last edits couldn't be sent ahead", "network", { error });
    });
  }

  #take(edit: Partial<IncomingEdit> & Pick<IncomingEdit, "bundleId">): void {
    const cursor = this.#cursor;
    if (!cursor || !this.#page.canApplyBundles) return;
    const { sessionId = cursor.sessionId, bundleId, bundle } = edit;
    if (sessionId !== cursor.sessionId || !bundle) void this.catchUp();
    else if (bundleId > cursor.lastBundleId) {
      devTraceStyled(TRACE_TAG, "queue", bundleId);
      this.#pushed.set(bundleId, { ...edit, sessionId, bundle } as IncomingEdit);
      this.#scheduleApplying();
    }
  }

  #scheduleApplying(): void {
    this.#stopApplyTimer?.();
    const delay = Math.max(this.#lastPassAt + APPLY_INTERVAL - Date.now(), 0);
    this.#stopApplyTimer = startTimer(() => void this.#applyPushed(this.#generation), delay);
  }

  async #applyPushed(generation: number): Promise<void> {
    this.#stopApplyTimer?.();
    this.#lastPassAt = Date.now();
    try {
      await this.#apply([...this.#pushed.values()], generation);
      if (generation === this.#generation && this.#pushed.size) this.#awaitMissing();
    } catch (error) {
      logger.error("Failed to apply queued websocket bundles", "network", { error });
      if (generation !== this.#generation) return;
      this.lastFailure = toError(error);
      void this.catchUp();
    }
  }

  /**
   * The remaining bundles don't follow the last one. Since messages can overtake each other, the missing one may still
   * arrive before the next pass.
   */
  #awaitMissing(): void {
    const missingId = this.#cursor!.lastBundleId + 1;
    if (this.#missingId === missingId) void this.catchUp();
    else this.#scheduleApplying();
    this.#missingId = missingId;
  }

  /** Applies the edits that follow the last bundle without a gap. */
  #apply(edits: readonly IncomingEdit[], generation: number): Promise<void> {
    return this.#exclusively(async () => {
      if (generation !== this.#generation) return;
      const byId = new Map(edits.map((edit) => [edit.bundleId, edit]));
      let others: IncomingEdit[] = [];
      for (let id = this.#cursor!.lastBundleId + 1; byId.has(id); id++) {
        const edit = byId.get(id)!;
        // A new timeline may start with another file, which a catch-up finds out.
        if (edit.sessionId !== this.#cursor!.sessionId || edit.timeline > this.#cursor!.timeline) break;
        if (edit.transmissionId === undefined || !this.#document.isUnconfirmed(edit.transmissionId)) {
          others.push(edit);
          continue;
        }
        await this.#applyOthers(others, generation);
        if (generation !== this.#generation) return;
        others = [];
        this.#confirm(edit);
      }
      await this.#applyOthers(others, generation);
    });
  }

  async #applyOthers(edits: readonly IncomingEdit[], generation: number): Promise<void> {
    if (!edits.length) return;
    await this.#page.whenIdle?.();
    if (generation !== this.#generation) return;
    if (!edits.every((edit) => this.#document.isValidBundle(edit))) {
      throw this.#deadlock("VERSION", "bundles invalidated by command manager");
    }
    await this.#document.receiveBundles(edits, () => {
      if (generation === this.#generation) this.#advance(edits.at(-1)!);
    });
  }

  #confirm(edit: IncomingEdit): void {
    this.#document.confirm(edit.transmissionId!, edit.bundle);
    if (this.#awaitedId === edit.transmissionId) this.#noteArrival();
    this.#storedId = undefined;
    this.#isHurried &&= this.unconfirmedSize > 0;
    this.#advance(edit);
    this.scheduleSending(0);
  }

  #advance({ bundleId }: IncomingEdit): void {
    this.#cursor = { ...this.#cursor!, lastBundleId: bundleId };
    for (const id of this.#pushed.keys()) if (id <= bundleId) this.#pushed.delete(id);
    this.onUnsentChange.fire();
  }

  #startCatchUp(generation: number): Promise<void> {
    this.#stopRetryTimer?.();
    this.isCatchingUp = true;
    const running = this.#load(generation)
      .then(
        () => generation === this.#generation && this.#finishCatchUp(),
        (error) => generation === this.#generation && this.#failCatchUp(error),
      )
      .then(() => {
        if (this.#running === running) this.#running = undefined;
      });
    this.#running = running;
    return running;
  }

  #finishCatchUp(): void {
    const additional = { retries: this.#catchUpFailures, lastError: this.lastFailure?.message };
    if (additional.retries) logger.info("Actualization recovered after retries", "network", { additional });
    this.#catchUpFailures = 0;
    this.isCatchingUp = false;
    this.lastFailure = undefined;
    if (this.#document.isIncomplete) {
      this.#deadlock("PENDING_MISMATCHED", "edits rest on others that the history doesn't have");
      return;
    }
    this.#page.finishActualize();
    this.scheduleSending(0);
  }

  #failCatchUp(error: unknown): void {
    this.isCatchingUp = false;
    this.lastFailure = toError(error);
    logger.error("Failed to rebase sessions history for bundles", "network", { error });
    this.#page.tryToUnlockApp?.();
    if (this.#catchUpFailures === RETRY_LIMIT) {
      const additional = { retries: RETRY_LIMIT, lastError: this.lastFailure.message };
      logger.error("Actualization retries exhausted", "network", { error, additional });
      this.#catchUpFailures = 0;
      return;
    }
    const retry = () => {
      if (!this.#page.canApplyBundles) this.#catchUpFailures = 0;
      else void this.catchUp();
    };
    this.#stopRetryTimer = startTimer(retry, RETRY_DELAY * 2 ** this.#catchUpFailures++);
  }

  async #load(generation: number): Promise<void> {
    const { sessionId, timeline, lastBundleId } = this.#cursor!;
    const sessions = await this.#requester
      .getSessions({
        startingSessionId: sessionId,
        startingTimeline: timeline,
        includeStartingSession: true,
        count: PAGE_SIZE,
        lastBundleId,
      })
      .catch(
        handleStatus(RequestErrorCode.e404, (error) => {
          if (generation !== this.#generation) throw error;
          throw this.#deadlock("INCONSISTENT_HISTORY", "history of sessions was interrupted, deleted or invalidated");
        }),
      );
    for (const session of sessions) {
      if (generation !== this.#generation) return;
      if (session.sessionId !== this.#cursor!.sessionId) this.#enterSession(session.sessionId);
      await this.#checkTimelines(generation);
      await this.#loadBundles(session.lastBundleId, generation);
    }
  }

  /** All earlier sessions are complete. The new session continues the document, and numbers its bundles from 1. */
  #enterSession(sessionId: string): void {
    this.#cursor = { sessionId, timeline: 1, lastBundleId: 0 };
    this.#pushed.clear();
  }

  async #checkTimelines(generation: number): Promise<void> {
    const { sessionId, timeline: startingTimeline } = this.#cursor!;
    const history = await this.#requester.getTimelineHistory({ sessionId, startingTimeline });
    if (generation !== this.#generation) return;
    const isLost = history.some(
      (entry) => entry.timeline !== startingTimeline && entry.reason === UNRECOVERABLE_REASON,
    );
    if (isLost) throw this.#deadlock("INCONSISTENT_HISTORY", "timeline is not recoverable");
    const timeline = Math.max(startingTimeline, ...history.map((entry) => entry.timeline));
    this.#cursor = { ...this.#cursor!, timeline };
  }

  /** Ignores bundles after `target`, which arrive over the push channel or with the next catch-up. */
  async #loadBundles(target: number, generation: number): Promise<void> {
    // A session may have no bundles yet.
    if (target !== 0) validateBundleId(target, "session target");
    while (generation === this.#generation && this.#cursor!.lastBundleId < target) {
      const { sessionId, lastBundleId } = this.#cursor!;
      const records = await this.#requester.bundles(
        sessionId,
        lastBundleId + 1,
        Math.min(PAGE_SIZE, target - lastBundleId),
      );
      const edits = records.map(({ id, bundle, userId = 0, timeline = 1, transmissionId }) => ({
        sessionId,
        bundleId: id,
        bundle,
        userId,
        timeline,
        transmissionId,
      }));
      await this.#apply(edits, generation);
      if (generation !== this.#generation || this.#cursor!.lastBundleId > lastBundleId) continue;
      const additional = { missingBundleId: lastBundleId + 1 };
      throw new InvalidBundleIdError("Bundle pagination did not make progress", { additional });
    }
  }

  async #send(): Promise<void> {
    // The new bundle has to be numbered after all received ones.
    if (this.#document.isNumbered && this.#pushed.size) await this.#applyPushed(this.#generation);
    const cursor = this.#cursor;
    if (!cursor || this.isSending || this.#storedId || this.isRefused || !this.#page.canSendBundles) return;
    const transmission = this.#document.takeTransmission();
    if (!transmission) return;
    const generation = this.#generation;
    const number = this.#document.isNumbered && { sessionId: cursor.sessionId, bundleId: cursor.lastBundleId + 1 };
    const { transmissionId, bundle } = transmission;
    if (this.#companion?.transmissionId !== transmissionId) {
      const isAll = bundle.length === this.unconfirmedSize;
      const assetIndexes = [...(this.#page.getUnsentAssetIndexes?.() ?? [])];
      this.#companion = { transmissionId, message: isAll ? this.#page.takeMessage?.() : undefined, assetIndexes };
    }
    const { message, assetIndexes } = this.#companion;
    const isAwaited = () => generation === this.#generation && this.#awaitedId === transmissionId;
    this.#awaitedId = transmissionId;
    try {
      await this.#store();
      if (!isAwaited()) return;
      const named = assetIndexes.length > 0 && { assetIndexes };
      const payload = { ...transmission, timeline: cursor.timeline, ...number, ...named };
      const receipt = await this.#requester.send(payload, message);
      if (isAwaited()) this.#finishSending(transmission, receipt);
    } catch (error) {
      if (isAwaited()) this.#failSending(error as NetworkError, cursor);
    }
  }

  async #store(): Promise<void> {
    const { promise, resolve } = withResolvers();
    this.#stopStoring = resolve;
    if (this.#isHurried) resolve();
    await Promise.race([this.#page.keepUnsent?.(), promise]);
    this.#stopStoring = undefined;
  }

  #finishSending(transmission: Transmission, receipt: SendReceipt): void {
    this.#noteArrival();
    const { transmissionId, bundle } = transmission;
    if (receipt.bundleId <= 0) {
      const additional = { ...this.#cursor, bundleId: receipt.bundleId };
      logger.error("Attempt to confirm non-positive bundle id", "network", { additional });
      this.#storedId = transmissionId;
      // A catch-up finds its position.
      return void this.catchUp();
    }
    const isUnconfirmed = this.#document.isUnconfirmed(transmissionId);
    if (isUnconfirmed && !this.#wasLoaded(receipt)) {
      this.#storedId = transmissionId;
      this.#take({ ...transmission, ...receipt, userId: 0, timeline: this.#cursor!.timeline });
      void this.#applyPushed(this.#generation);
    } else {
      if (isUnconfirmed) this.#document.confirm(transmissionId, bundle);
      this.scheduleSending(0);
    }
  }

  /**
   * Whether the snapshot already has this bundle, because a closed web page had sent it. A catch-up doesn't return it
   * then. This can't happen with numbered edits, which are never restored in such a document.
   */
  #wasLoaded({ sessionId, bundleId }: SendReceipt): boolean {
    const cursor = this.#cursor!;
    const isSameSession = (sessionId ?? cursor.sessionId) === cursor.sessionId;
    return !this.#document.isNumbered && isSameSession && bundleId <= cursor.lastBundleId;
  }

  /**
   * Called when the server has the transmission. The push channel may report that before the response arrives, and then
   * the next edits don't wait for the response.
   */
  #noteArrival(): void {
    this.#awaitedId = undefined;
    this.#sendFailures = 0;
    if (this.#document.isNumbered) this.#sendNotBefore = Date.now() + TURN_MS;
    this.#page.markIndexesAsSent?.(this.#companion!.assetIndexes);
  }

  /** `cursor` is the position for which the transmission was numbered. */
  #failSending(error: NetworkError, { lastBundleId }: SyncCursor): void {
    this.#awaitedId = undefined;
    if (isRefusal(error)) {
      this.isRefused = true;
      this.#page.refuse(error);
    } else if (error.status === RequestErrorCode.e409) {
      // Other users were faster. After a catch-up, the edits are sent again. If the previous catch-up found no new
      // bundles, wait first.
      if (this.#conflictId === lastBundleId) this.#sendNotBefore = Date.now() + RETRY_DELAY;
      this.#conflictId = lastBundleId;
      void this.catchUp();
    } else {
      // The server may have stored it anyway. It recognises a repeated transmission.
      this.#sendNotBefore = Date.now() + Math.min(RETRY_DELAY * 2 ** this.#sendFailures++, MAX_RETRY_DELAY);
      this.scheduleSending(0);
    }
  }

  #deadlock(reason: SyncDeadlock, explanation: string): VError {
    const message = `DeadlockError: ${explanation}`;
    logger.error(message, "network", { additional: { ...this.#cursor } });
    this.#page.deadlock(reason);
    return new VError(message);
  }
}

/** Whether the server refuses the bundle permanently. */
function isRefusal(error: NetworkError): boolean {
  const { e400, e413, e415, eClient } = RequestErrorCode;
  if (error instanceof PersistentNetworkError) return error.status !== eClient;
  return [e400, e413, e415].some((status) => status === error.status);
}
