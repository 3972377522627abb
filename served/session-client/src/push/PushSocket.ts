import { Destroyable, event, logger, observable } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { redactedPreview } from "../http/parseJsonResponse.ts";
import type { PushContent } from "../routes/responses.ts";
import { type PushSubscription, pushSubscribeUrl } from "./pushSubscribeUrl.ts";
import { type PushFrame, type PushNotification, readPushFrame } from "./readPushFrame.ts";

/** The part of `WebSocket` that the channel uses. */
export interface PushConnection {
  onmessage: ((event: any) => void) | null;
  onclose: ((event: any) => void) | null;
  onerror: ((event: any) => void) | null;
  close(): void;
}

/** The last bundle that the web page has received, including one that hasn't been applied yet. */
export interface PushCursor {
  readonly sessionId: string | undefined;
  readonly lastBundleId: number;
}

export interface PushSource {
  /** Returns the parameters for subscribing. Signatures expire, so a later attempt needs a new one. */
  subscribe(attempt: number): PushSubscription | Promise<PushSubscription>;
  readonly cursor: PushCursor;
}

/** How long a connection may be silent. The server sends a ping more often than that. */
const SILENCE_LIMIT = 30_000;
const RECONNECT_DELAY = 5000;
/** The close code of a connection that was lost. */
const LOST = 1006;

/**
 * The channel over which a web page receives other users' changes immediately. Reconnects automatically. Messages that
 * were sent while it was disconnected are lost, and `onMissed` requests a catch-up.
 */
export class PushSocket extends Destroyable {
  @observable.ref accessor isConnected = false;
  /** Fired when another user has edited the document or changed their selection. */
  readonly onContent = event<PushContent>();
  /** Fired for messages of other services. */
  readonly onNotification = event<PushNotification>();
  /** Fired when the web page has missed bundles, or may have. */
  readonly onMissed = event();
  readonly #source: PushSource;
  readonly #open: (url: string) => PushConnection;
  #connection: PushConnection | undefined;
  /** Whether the channel should be connected, including while it is reconnecting. */
  #isOpen = false;
  #attempt = 0;
  /** Incremented whenever a connection is dropped, so that an outdated connection attempt has no effect. */
  #round = 0;
  #stopTimer: (() => void) | undefined;

  constructor(source: PushSource, open: (url: string) => PushConnection = (url) => new WebSocket(url)) {
    super();
    this.#source = source;
    this.#open = open;
    this.onDestroy(() => this.disconnect());
  }

  /** Connects immediately, even if the next attempt is scheduled for later. */
  connect(): void {
    if (this.isConnected || this.destroyed) return;
    this.#isOpen = true;
    this.#drop();
    void this.#connect(this.#round);
  }

  disconnect(): void {
    this.#isOpen = false;
    this.#drop();
    this.#attempt = 0;
  }

  /** Subscribes again after the web page has joined a session. The old subscription only covers the previous one. */
  resubscribe(): void {
    if (!this.#isOpen) return;
    this.disconnect();
    this.connect();
  }

  async #connect(round: number): Promise<void> {
    this.#expectWord();
    try {
      const subscription = await this.#source.subscribe(this.#attempt);
      if (round !== this.#round) return;
      const url = pushSubscribeUrl({ timeout: SILENCE_LIMIT, ...subscription, attempt: this.#attempt });
      const connection = this.#open(url);
      this.#connection = connection;
      connection.onmessage = ({ data }) => this.#receive(data);
      connection.onclose = ({ code }) => this.#lose(code);
      // The close event follows, and is handled.
      connection.onerror = () => {};
    } catch (error) {
      if (round !== this.#round) return;
      logger.warn("Push subscription failed", "network", { error, additional: { attempt: this.#attempt } });
      this.#lose(LOST);
    }
  }

  #receive(data: unknown): void {
    this.#expectWord();
    const frame = readPushFrame(data);
    if (frame) this.#handle(frame);
  }

  #handle(frame: PushFrame): void {
    switch (frame.operation) {
      case "subscribed":
        this.#attempt = 0;
        this.isConnected = true;
        this.onMissed.fire();
        break;
      case "ping":
        this.#compare(frame);
        break;
      case "pellixws-error":
        this.#refuse(frame);
        break;
      case "SESSION":
        this.onContent.fire(frame.content);
        break;
      default:
        this.onNotification.fire(frame);
    }
  }

  #refuse(frame: PushFrame): void {
    const additional = { type: "websocket", content: redactedPreview(JSON.stringify(frame)) };
    logger.error("Push server reported an error", "network", { additional });
    this.#lose(LOST);
  }

  #compare({ sessionId, lastBundleId = 0 }: PushFrame & { operation: "ping" }): void {
    const { cursor } = this.#source;
    const hasSessionChanged = sessionId !== undefined && sessionId !== cursor.sessionId;
    if (hasSessionChanged || lastBundleId > cursor.lastBundleId) this.onMissed.fire();
  }

  #expectWord(): void {
    this.#stopTimer?.();
    this.#stopTimer = startTimer(() => this.#lose(LOST), SILENCE_LIMIT);
  }

  #lose(code: number): void {
    this.#drop();
    this.#attempt++;
    logger.info("Push connection lost", "network", { additional: { code, attempt: this.#attempt } });
    this.#stopTimer = startTimer(() => void this.#connect(this.#round), RECONNECT_DELAY);
  }

  #drop(): void {
    const connection = this.#connection;
    this.#connection = undefined;
    this.#round++;
    this.#stopTimer?.();
    this.isConnected = false;
    if (!connection) return;
    connection.onmessage = null;
    connection.onclose = null;
    connection.close();
  }
}
