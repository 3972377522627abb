import { Destroyable, event, logger } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import * as v from "valibot";
import type { SendScheduler } from "../pacing/SendScheduler.ts";
import type { SessionApiClient } from "../requests/SessionApiClient.ts";
import type { PushContent } from "../routes/answers.ts";
import type { RelayBody } from "../routes/inputs.ts";
import { RelayStatistics } from "./RelayStatistics.ts";
import { classifyRelayBody, validateRelayBody } from "./relayBody.ts";

/** What somebody has selected, as the editor describes it. */
export type SharedSelection = Readonly<Record<string, unknown>>;

/** What the relay has to know of its page. The members are read when something is about to be sent. */
export interface SelectionPage {
  readonly isEditMode: boolean;
  readonly sessionId: string | undefined;
  readonly requestPath: string;
  /** What the user has selected now. */
  readonly selection: SharedSelection | undefined;
  /**
   * The others can have the document as it is selected in. Until then the selection goes with the edits that they lack.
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

/** Two selections are the same when these are. */
const COMPARED_FIELDS = ["path", "selection", "multiselection", "activeSelection", "editing"];
const PRESENCE_INTERVAL = 30_000;

/**
 * Shows the others where the user is, and learns where they are. Whoever comes new announces himself, and gets the
 * selections of all who are there. Nothing of this is stored, and what gets lost is made good by the next selection.
 */
export class SelectionRelay extends Destroyable {
  readonly onSelection = event<RemoteSelection>();
  readonly #page: SelectionPage;
  readonly #client: SessionApiClient["session"];
  readonly #scheduler: SendScheduler;
  readonly #statistics = new RelayStatistics();
  readonly #reported = new Set<string>();
  #sent: { readonly sessionId: string | undefined; readonly selection: SharedSelection } | undefined;
  #announced: { readonly sessionId: string | undefined; readonly at: number } | undefined;

  constructor(page: SelectionPage, client: SessionApiClient, scheduler: SendScheduler) {
    super();
    this.#page = page;
    this.#client = client.session;
    this.#scheduler = scheduler;
    this.onDestroy(this.#statistics);
  }

  /**
   * To be called whenever the selection may have changed, and at each edit. Of several in a short time only the last
   * selection is sent.
   */
  async share(): Promise<void> {
    if (!this.#isAnnounced) return this.announcePresence();
    if (!this.#page.isShared) {
      // The edit will move it for the others, if not for the user.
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

  /** The selection as a message that goes to the others in another way, unless they have it. */
  takeMessage(): object | undefined {
    const { selection, sessionId } = this.#page;
    if (!this.#isAnnounced || !this.#isDue) return undefined;
    this.#sent = { sessionId, selection: selection! };
    return messageOf(selection!);
  }

  /** Tells the others that the user is there, at most every half minute. They answer with their selections. */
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

  /** The others may no longer know of the user. The next call of `share` tells them again. */
  forget(): void {
    this.#announced = this.#sent = undefined;
  }

  /** Takes a message of the push channel. It can only move its sender's selection. */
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

  /** Tells the log of each fault once. A selection is sent so often that it would fill it. */
  #check(body: RelayBody): void {
    const problems = validateRelayBody({ ...body }).join("; ");
    if (!problems || this.#reported.has(problems)) return;
    this.#reported.add(problems);
    logger.error("Malformed relay message", "network", { additional: { problems } });
  }

  /** Returns whether it went well. What was lost is sent again with the next call. */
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
