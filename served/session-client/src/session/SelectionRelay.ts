import { Destroyable, event, logger } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import * as v from "valibot";
import type { SendScheduler } from "../pacing/SendScheduler.ts";
import type { SessionApiClient } from "../requests/SessionApiClient.ts";
import type { RelayBody } from "../routes/inputs.ts";
import type { PushContent } from "../routes/responses.ts";
import { RelayStatistics } from "./RelayStatistics.ts";
import { classifyRelayBody, validateRelayBody } from "./relayBody.ts";

/** A selection in the format of the editor. */
export type SharedSelection = Readonly<Record<string, unknown>>;

/** The state of the web page that the relay depends on. Read whenever a message is sent. */
export interface SelectionPageState {
  readonly isEditMode: boolean;
  readonly sessionId: string | undefined;
  readonly requestPath: string;
  readonly selection: SharedSelection | undefined;
  /**
   * Whether all edits have been sent, so that other users can locate the selection. Otherwise the selection is sent
   * with the edits.
   */
  readonly isShared: boolean;
}

export interface RemoteSelection {
  readonly userId: number;
  readonly selection: SharedSelection;
}

const selectionMessage = v.object({
  type: v.literal("relay"),
  relay: v.object({ path: v.record(v.string(), v.unknown()), initRelay: v.optional(v.boolean()) }),
});

/** The fields that are compared to find out whether a selection has changed. */
const COMPARED_FIELDS = ["path", "selection", "multiselection", "activeSelection", "editing"];
const PRESENCE_INTERVAL = 30_000;

/**
 * Sends the user's selection to the other users and receives theirs. A user who joins announces their presence, and all
 * others reply with their selections. The messages aren't stored, and a lost one is replaced by the next.
 */
export class SelectionRelay extends Destroyable {
  readonly onSelection = event<RemoteSelection>();
  readonly #page: SelectionPageState;
  readonly #client: SessionApiClient["session"];
  readonly #scheduler: SendScheduler;
  readonly #statistics = new RelayStatistics();
  readonly #reported = new Set<string>();
  #sent: { readonly sessionId: string | undefined; readonly selection: SharedSelection } | undefined;
  #announced: { readonly sessionId: string | undefined; readonly at: number } | undefined;

  constructor(page: SelectionPageState, client: SessionApiClient, scheduler: SendScheduler) {
    super();
    this.#page = page;
    this.#client = client.session;
    this.#scheduler = scheduler;
    this.onDestroy(this.#statistics);
  }

  /** Call this whenever the selection may have changed, and after each edit. Only the latest selection is sent. */
  async share(): Promise<void> {
    if (!this.#isAnnounced) return this.announcePresence();
    if (!this.#page.isShared) {
      // The edit moves the selection for the other users even if it didn't change here, so it has to be sent again.
      this.#sent = undefined;
      return;
    }
    if (!this.#isDue) return;
    await this.#forgetFailure(
      this.#scheduler.scheduleCursor(async () => {
        const message = this.#page.isShared ? this.takeMessage() : undefined;
        if (message) await this.#send({ message });
      }),
    );
  }

  /**
   * Returns the selection as a message that is sent together with an edit, or `undefined` if the other users already
   * have it.
   */
  takeMessage(): object | undefined {
    const { selection, sessionId } = this.#page;
    if (!this.#isAnnounced || !this.#isDue) return undefined;
    this.#sent = { sessionId, selection: selection! };
    return messageOf(selection!);
  }

  /** Announces the user to the others, at most every 30 seconds. They reply with their selections. */
  async announcePresence(): Promise<void> {
    const { isEditMode, selection, sessionId, isShared } = this.#page;
    const isRecent = this.#isAnnounced && Date.now() - this.#announced!.at < PRESENCE_INTERVAL;
    if (!isEditMode || !selection || isRecent) return;
    const before = this.#announced;
    this.#announced = { sessionId, at: Date.now() };
    this.#sent = isShared ? { sessionId, selection } : undefined;
    const isSent = await this.#forgetFailure(this.#sendEvent({ message: messageOf(selection, true) }));
    if (!isSent && this.#announced?.sessionId === sessionId) this.#announced = before;
  }

  /**
   * Call this when the other users may have removed this user from their lists. The next call of `share`
   * announces the user again.
   */
  forget(): void {
    this.#announced = this.#sent = undefined;
  }

  /** Handles a message of the push channel. It can only change the selection of its sender. */
  receive(content: PushContent): void {
    if (content.type !== "relay" && content.type !== "exchange") return;
    const { userId } = content;
    const message = content.type === "relay" ? content.message : content.relay?.message;
    const { success, output } = v.safeParse(selectionMessage, message);
    if (!success) return;
    this.onSelection.fire({ userId, selection: output.relay.path });
    const { isEditMode, selection } = this.#page;
    if (output.relay.initRelay && isEditMode && selection) {
      void this.#forgetFailure(this.#sendEvent({ message: messageOf(selection), targetUserId: userId }));
    }
  }

  get #isAnnounced(): boolean {
    return this.#announced !== undefined && this.#announced.sessionId === this.#page.sessionId;
  }

  get #isDue(): boolean {
    const { isEditMode, selection, sessionId } = this.#page;
    if (!isEditMode || !selection) return false;
    return this.#sent?.sessionId !== sessionId || !isSame(selection, this.#sent!.selection);
  }

  async #sendEvent(body: RelayBody): Promise<void> {
    await this.#scheduler.acquire("event");
    await this.#send(body);
  }

  async #send(body: RelayBody): Promise<void> {
    this.#check(body);
    const kind = classifyRelayBody({ ...body });
    const { size } = new Blob([JSON.stringify(body)]);
    const startedAt = Date.now();
    this.#statistics.record(kind, "started", size);
    try {
      await this.#client.relay(this.#page.requestPath, body);
      this.#statistics.record(kind, "sent", size, Date.now() - startedAt);
    } catch (error) {
      this.#statistics.record(kind, "error", size, Date.now() - startedAt);
      throw error;
    }
    this.#scheduler.reportSuccess("relay");
  }

  /** Logs each problem only once, because selections are sent very often. */
  #check(body: RelayBody): void {
    const problems = validateRelayBody({ ...body }).join("; ");
    if (!problems || this.#reported.has(problems)) return;
    this.#reported.add(problems);
    logger.error("Malformed relay message", "network", { additional: { problems } });
  }

  /**
   * Returns whether sending has succeeded. After a failure, the next call of `share` sends the selection again.
   */
  async #forgetFailure(sending: Promise<void>): Promise<boolean> {
    try {
      await sending;
      return true;
    } catch (error) {
      if ((error as { status?: number }).status === 429) this.#scheduler.reportRateLimited("relay");
      this.#sent = undefined;
      return false;
    }
  }
}

function messageOf(path: SharedSelection, initRelay?: true): object {
  return { type: "relay", relay: { path, initRelay } };
}

function isSame(one: SharedSelection, other: SharedSelection): boolean {
  return COMPARED_FIELDS.every((field) => isEqual(one[field], other[field]));
}
