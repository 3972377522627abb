import { bound, devTraceStyled, event, Initable, logger, observable, reaction, when } from "@zorvy/signals";
import { exclusiveRunner, startTimer, toError, VError, withResolvers } from "@zorvy/utils";
import { catchStatus } from "../errors/catchStatus.ts";
import { type NetworkError, PersistentNetworkError, RequestErrorCode } from "../errors/NetworkError.ts";
import type { PushContent } from "../routes/answers.ts";
import type { SendReceipt, SyncRequester } from "./SessionRequester.ts";
import type { IncomingEdit, SharedDocument, Transmission } from "./SharedDocument.ts";
import { InvalidBundleIdError, validateBundleId } from "./validateBundleId.ts";

/** The last bundle that the document has, by its session. */
export interface SyncCursor {
  readonly sessionId: string;
  readonly timeline: number;
  readonly lastBundleId: number;
}

export type SyncDeadlock = "INCONSISTENT_HISTORY" | "VERSION" | "PENDING_MISMATCHED";

/** What the exchange needs of the page. The first two are observable. */
export interface SyncPage {
  /** The page takes up changes of others. */
  readonly canApplyBundles: boolean;
  /** It may send its own, too. */
  readonly canSendBundles: boolean;
  /** Edits of others wait for this, so that they don't disturb what the user is in the middle of. */
  whenIdle?(): Promise<void>;
  /** The document has all that the server had when the catch-up began. */
  finishActualize(): void;
  /** What the others are told together with all edits of the page, such as where the user is in the document now. */
  takeMessage?(): object | undefined;
  /**
   * The numbers of the user's pictures that came to the document since the last transmission. The next one names them.
   */
  getUnsentAssetIndexes?(): readonly number[];
  /** The server has a transmission that names these. */
  markIndexesAsSent?(indexes: readonly number[]): void;
  /** The document can't go on with this session. */
  deadlock(reason: SyncDeadlock): void;
  /** The server didn't tell what the document lacks. The page may have lost its place in the session. */
  tryToUnlockApp?(): void;
  /** The server refuses an edit for good. It stays unconfirmed. */
  refuse(error: NetworkError): void;
  /**
   * Stores the unsent edits, so that a transmission is known as this page's own even if the page is closed before the
   * answer comes.
   */
  keepUnsent?(): Promise<void>;
}

const TRACE_TAG = "BundlesManager";
/** Bundles that arrive within this time are applied together. */
const APPLY_INTERVAL = 500;
/**
 * Only one of those who write at the same time gets the next number, and the others have to take up his edits first. He
 * leaves them so much time for that: whoever has the slower network would wait for as long as the others write.
 */
const TURN = 300;
const PAGE_SIZE = 100;
const RETRY_DELAY = 1000;
const RETRY_LIMIT = 5;
const LONGEST_RETRY_DELAY = RETRY_DELAY * 2 ** (RETRY_LIMIT - 1);
/** A timeline that begins with another file than the document had become. */
const UNRECOVERABLE_REASON = "EXTERNAL_SNAPSHOT";

/**
 * Keeps a document equal with those of the other users of its session.
 *
 * The server's bundles are applied strictly in the order of their numbers, wherever they come from: the push channel, a
 * catch-up, or the answer to a bundle of one's own, which is then confirmed in its place. What doesn't follow the last
 * one is left to a catch-up, and what is there already is passed over. So a message may be lost, doubled or late.
 */
export class SyncClient extends Initable {
  /** The document is being brought to what the server has. */
  @observable.ref accessor isCatchingUp = false;
  /** Why the last catch-up has failed, if it has. */
  @observable.ref accessor lastFailure: Error | undefined;
  /** The server doesn't take the next edits. They wait until the page may send once more. */
  @observable.ref accessor isRefused = false;
  /** How long edits are collected before they go out, in milliseconds. */
  sendingDelay = 100;
  /** There are other unsent edits than before, or they rest on something else. */
  readonly onUnsentChange = event();
  readonly #document: SharedDocument;
  readonly #page: SyncPage;
  readonly #requester: SyncRequester;
  @observable.ref accessor #cursor: SyncCursor | undefined;
  /** Work for an older document or session ends without effect. */
  #generation = 0;
  readonly #exclusively = exclusiveRunner();
  #pushed = new Map<number, IncomingEdit>();
  #lastPassAt = Number.NEGATIVE_INFINITY;
  /** The number that the last pass has waited for in vain. */
  #missingId: number | undefined;
  #stopApplyTimer: (() => void) | undefined;
  #running: Promise<void> | undefined;
  #next: Promise<void> | undefined;
  #catchUpFailures = 0;
  #stopRetryTimer: (() => void) | undefined;
  /** The server has it, but the document lacks something that came before. */
  #storedId: string | undefined;
  /** The transmission that is on its way, until the server is known to have it. */
  #awaitedId: string | undefined;
  /** What goes out with a transmission, at each attempt. */
  #companion:
    | {
        readonly transmissionId: string;
        readonly message: object | undefined;
        readonly assetIndexes: readonly number[];
      }
    | undefined;
  #sendFailures = 0;
  #stopSendTimer: (() => void) | undefined;
  /** The page may be gone in a moment, and has yet to send something. Nothing of that waits to be stored. */
  #isHurried = false;
  /** Ends the wait until the next transmission is stored. */
  #stopStoring: (() => void) | undefined;
  /** When the timer fires. */
  #sendAt = Number.POSITIVE_INFINITY;
  /** After a failure the server gets some rest, however much the user writes. */
  #sendNotBefore = 0;
  /** The last bundle that the page knew of when it sent, and others were faster. */
  #conflictId: number | undefined;

  constructor(document: SharedDocument, page: SyncPage, requester: SyncRequester) {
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

  /** How many edits are only in this page. It is observed. */
  get unconfirmedSize(): number {
    return this.#document.unconfirmedSize;
  }

  /** For the push channel and for the record of unsent edits. It is observed. */
  get cursor(): SyncCursor | undefined {
    return this.#cursor;
  }

  /** Begins with a document that has everything up to the cursor. Resolves when it has caught up, or failed to. */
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

  /** Takes a message of the push channel. What isn't for the document is passed over. */
  @bound receive(content: PushContent): void {
    if (content.type === "update") this.#take(content);
    if (content.type === "exchange" && content.bundle) this.#take({ ...content.bundle, userId: content.userId });
  }

  /** Resolves when the document has all edits that have come up to now. */
  async whenApplied(): Promise<void> {
    // Others may hear of an edit before this does.
    await Promise.resolve();
    const sessionId = this.#cursor?.sessionId;
    const lastId = Math.max(0, ...this.#pushed.keys());
    await when(() => this.#cursor?.sessionId !== sessionId || (this.#cursor?.lastBundleId ?? lastId) >= lastId);
  }

  /**
   * Fetches and applies what the document lacks. A call during a catch-up leads to another one, as the first may have
   * asked too early.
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

  /** To be called after each change of the document. Calls within the delay lead to one transmission. */
  @bound scheduleSending(delay = this.sendingDelay): void {
    this.onUnsentChange.fire();
    const at = Math.max(Date.now() + delay, this.#sendNotBefore);
    if (this.#sendAt <= at) return;
    this.#stopSendTimer?.();
    this.#sendAt = at;
    this.#stopSendTimer = startTimer(() => {
      this.#sendAt = Number.POSITIVE_INFINITY;
      // The pause may have begun since.
      if (Date.now() < this.#sendNotBefore) this.scheduleSending(0);
      else void this.#send();
    }, at - Date.now());
  }

  /**
   * The page may be gone in a moment: what is unsent goes out at once, and isn't stored first, but at the same time.
   */
  @bound hurry(): void {
    this.#isHurried = this.unconfirmedSize > 0;
    void this.#send();
    this.#stopStoring?.();
    if (!this.isRefused && this.#page.canSendBundles) void this.#sendEverything();
  }

  /** What is on its way already goes along once more: if that gets lost, nobody could read the rest. */
  async #sendEverything(): Promise<void> {
    const everything = this.#cursor && this.#document.takeEverything?.();
    if (!everything) return;
    const assetIndexes = this.#page.getUnsentAssetIndexes?.() ?? [];
    const payload = { ...everything, timeline: this.#cursor!.timeline, ...(assetIndexes.length && { assetIndexes }) };
    // A page that stays sends the rest in its turn.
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
   * What is left doesn't follow the last one. Messages overtake each other, so the missing one gets until the next
   * pass.
   */
  #awaitMissing(): void {
    const missingId = this.#cursor!.lastBundleId + 1;
    if (this.#missingId === missingId) void this.catchUp();
    else this.#scheduleApplying();
    this.#missingId = missingId;
  }

  /** Applies those of the edits that follow the last one without a gap. */
  #apply(edits: readonly IncomingEdit[], generation: number): Promise<void> {
    return this.#exclusively(async () => {
      if (generation !== this.#generation) return;
      const byId = new Map(edits.map((edit) => [edit.bundleId, edit]));
      let others: IncomingEdit[] = [];
      for (let id = this.#cursor!.lastBundleId + 1; byId.has(id); id++) {
        const edit = byId.get(id)!;
        // A new timeline may begin with another file. A catch-up finds out.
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
        catchStatus(RequestErrorCode.e404, (error) => {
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

  /** The sessions before are complete: this one goes on from there, with numbers of its own. */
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

  /** Bundles that come after the target meanwhile are left to the push channel or the next catch-up. */
  async #loadBundles(target: number, generation: number): Promise<void> {
    // A session may have none yet.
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
    // The number has to follow all that is known.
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
      // The history tells where it is.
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
   * Whether the document was loaded with a bundle that a page had sent before it was closed: no catch-up brings that
   * any more. Numbered edits are never put back into such a document.
   */
  #wasLoaded({ sessionId, bundleId }: SendReceipt): boolean {
    const cursor = this.#cursor!;
    const isSameSession = (sessionId ?? cursor.sessionId) === cursor.sessionId;
    return !this.#document.isNumbered && isSameSession && bundleId <= cursor.lastBundleId;
  }

  /**
   * The server has what was on its way. The push channel may tell it first, and the next edits don't wait for the
   * answer then.
   */
  #noteArrival(): void {
    this.#awaitedId = undefined;
    this.#sendFailures = 0;
    if (this.#document.isNumbered) this.#sendNotBefore = Date.now() + TURN;
    this.#page.markIndexesAsSent?.(this.#companion!.assetIndexes);
  }

  /** `cursor` is the place after which the transmission was to stand. */
  #failSending(error: NetworkError, { lastBundleId }: SyncCursor): void {
    this.#awaitedId = undefined;
    if (isRefusal(error)) {
      this.isRefused = true;
      this.#page.refuse(error);
    } else if (error.status === RequestErrorCode.e409) {
      // Others were faster. The document takes up what they did, and sends again.
      // There was nothing to take up the last time.
      if (this.#conflictId === lastBundleId) this.#sendNotBefore = Date.now() + RETRY_DELAY;
      this.#conflictId = lastBundleId;
      void this.catchUp();
    } else {
      // It may be stored all the same; the server knows it again.
      this.#sendNotBefore = Date.now() + Math.min(RETRY_DELAY * 2 ** this.#sendFailures++, LONGEST_RETRY_DELAY);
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

/** Whether the server will never take this bundle. */
function isRefusal(error: NetworkError): boolean {
  const { e400, e413, e415, eClient } = RequestErrorCode;
  if (error instanceof PersistentNetworkError) return error.status !== eClient;
  return [e400, e413, e415].some((status) => status === error.status);
}
