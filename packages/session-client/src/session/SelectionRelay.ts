import { Destroyable, event } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import * as v from "valibot";
import type { SendScheduler } from "../pacing/SendScheduler.ts";
import type { SessionApiClient } from "../requests/SessionApiClient.ts";
import type { PushContent } from "../routes/answers.ts";
import type { RelayBody } from "../routes/inputs.ts";

/** What somebody has selected, as the editor describes it. */
export type SharedSelection = Readonly<Record<string, unknown>>;

export interface SelectionPage {
  readonly isEditMode: boolean;
  readonly sessionId: string | undefined;
  readonly requestPath: string;
  /** What the user has selected now. */
  readonly selection: SharedSelection | undefined;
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
 * Shows the others where the user is, and learns where they are. Whoever comes new announces himself, and gets the selections of
 * all who are there. Nothing of this is stored, and what gets lost is made good by the next selection.
 */
export class SelectionRelay extends Destroyable {
  readonly onSelection = event<RemoteSelection>();
  readonly #page: SelectionPage;
  readonly #client: SessionApiClient["session"];
  readonly #scheduler: SendScheduler;
  #sent: { readonly sessionId: string | undefined; readonly selection: SharedSelection } | undefined;
  #announced: { readonly sessionId: string | undefined; readonly at: number } | undefined;

  constructor(page: SelectionPage, client: SessionApiClient, scheduler: SendScheduler) {
    super();
    this.#page = page;
    this.#client = client.session;
    this.#scheduler = scheduler;
  }

  /** To be called whenever the selection may have changed. Of several in a short time only the last one is sent. */
  async share(): Promise<void> {
    const { isEditMode, selection, sessionId } = this.#page;
    if (!isEditMode || !selection) return;
    if (!this.#isAnnounced) return this.announcePresence();
    const sent = this.#sent;
    if (sent && sent.sessionId === sessionId && isSame(selection, sent.selection)) return;
    this.#sent = { sessionId, selection };
    await this.#forgetFailure(this.#scheduler.scheduleCursor(() => this.#send(selection)));
  }

  /** Tells the others that the user is there, at most every half minute. They answer with their selections. */
  async announcePresence(): Promise<void> {
    const { isEditMode, selection, sessionId } = this.#page;
    const isRecent = this.#isAnnounced && Date.now() - this.#announced!.at < PRESENCE_INTERVAL;
    if (!isEditMode || !selection || isRecent) return;
    const before = this.#announced;
    this.#announced = { sessionId, at: Date.now() };
    this.#sent = { sessionId, selection };
    const isSent = await this.#forgetFailure(this.#sendEvent(selection, { initRelay: true }));
    if (!isSent && this.#announced?.sessionId === sessionId) this.#announced = before;
  }

  /** Takes a message of the push channel. It can only move its sender's selection. */
  receive(content: PushContent): void {
    const message = "message" in content ? content.message : (content as { relay?: RelayBody }).relay?.message;
    const { success, output } = v.safeParse(selectionMessage, message);
    if (!success) return;
    const { userId } = content;
    this.onSelection.fire({ userId, selection: output.relay.path });
    const { isEditMode, selection } = this.#page;
    if (output.relay.initRelay && isEditMode && selection) {
      void this.#forgetFailure(this.#sendEvent(selection, { targetUserId: userId }));
    }
  }

  get #isAnnounced(): boolean {
    return this.#announced !== undefined && this.#announced.sessionId === this.#page.sessionId;
  }

  async #sendEvent(path: SharedSelection, options: { initRelay?: true; targetUserId?: number }): Promise<void> {
    await this.#scheduler.acquire("event");
    await this.#send(path, options);
  }

  async #send(path: SharedSelection, { initRelay, targetUserId }: { initRelay?: true; targetUserId?: number } = {}) {
    const message = { type: "relay", relay: { path, initRelay } };
    await this.#client.relay(this.#page.requestPath, { message, targetUserId });
    this.#scheduler.reportSuccess("relay");
  }

  /** Answers whether it went well. What was lost is sent again with the next call. */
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

function isSame(one: SharedSelection, other: SharedSelection): boolean {
  return COMPARED_FIELDS.every((field) => isEqual(one[field], other[field]));
}
