import { Destroyable, event, logger, observable } from "@zorvy/signals";
import { startTimer } from "@zorvy/utils";
import { previewOf } from "../http/parseJsonResponse.ts";
import type { PushContent } from "../routes/answers.ts";
import { type PushSubscription, pushSubscribeUrl } from "./pushSubscribeUrl.ts";
import { type PushFrame, type PushNotification, readPushFrame } from "./readPushFrame.ts";

/** What the channel uses of a `WebSocket`. */
export interface PushConnection {
  onmessage: ((event: any) => void) | null;
  onclose: ((event: any) => void) | null;
  onerror: ((event: any) => void) | null;
  close(): void;
}

/** The last bundle that the page has, applied or still waiting for it. */
export interface PushCursor {
  readonly sessionId: string | undefined;
  readonly lastBundleId: number;
}

export interface PushSource {
  /** With what to subscribe. Signatures run out, so a later attempt should come with a new one. */
  subscribe(attempt: number): PushSubscription | Promise<PushSubscription>;
  readonly cursor: PushCursor;
}

/** How long a connection may be silent. Both sides speak more often, if only to say that they are there. */
const SILENCE_LIMIT = 30_000;
const RECONNECT_DELAY = 5000;
/** The code of a connection that ended without a farewell. */
const LOST = 1006;

/**
 * The channel over which a page hears at once what others do. It comes back by itself after each loss. What was said
 * meanwhile is gone; `onMissed` then asks for a catch-up.
 */
export class PushSocket extends Destroyable {
  @observable.ref accessor isConnected = false;
  /** Somebody has changed the document, selected something or both. */
  readonly onContent = event<PushContent>();
  /** Another service has something to say. */
  readonly onNotification = event<PushNotification>();
  /** There are, or may be, bundles that the page has not been told of. */
  readonly onMissed = event();
  readonly #source: PushSource;
  readonly #open: (url: string) => PushConnection;
  #connection: PushConnection | undefined;
  /** Whether the page wants to listen, also while there is no connection. */
  #isOpen = false;
  #attempt = 0;
  /** Goes up whenever a connection is given up, so that a late subscription doesn't open it after all. */
  #round = 0;
  #stopTimer: (() => void) | undefined;

  constructor(source: PushSource, open: (url: string) => PushConnection = (url) => new WebSocket(url)) {
    super();
    this.#source = source;
    this.#open = open;
    this.onDestroy(() => this.disconnect());
  }

  /** Connects now, also while the next attempt is being waited for. */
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

  /**
   * For a page that has another place in its session, or another session: the old subscription hears nothing of that.
   */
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
      // The end of the connection follows, and is what counts.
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
    const additional = { type: "websocket", content: previewOf(JSON.stringify(frame)) };
    logger.error("Push server reported an error", "network", { additional });
    this.#lose(LOST);
  }

  #compare({ sessionId, lastBundleId = 0 }: PushFrame & { operation: "ping" }): void {
    const { cursor } = this.#source;
    const isOtherSession = sessionId !== undefined && sessionId !== cursor.sessionId;
    if (isOtherSession || lastBundleId > cursor.lastBundleId) this.onMissed.fire();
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
