/*
 * Keeps the list of drafts that can be restored or discarded, and reloads it after either action.
 * Numbered requests keep a late response from replacing a newer list.
 */
import type { Answer, RecoverableDraft } from "@zorvy/desktop-ipc";
import { observable, service } from "@zorvy/signals";
import { landingApi, responseOf } from "../landingApi.ts";

/** The recovery copies of documents without a file. */
export class RecoverableDraftsStore {
  @observable.ref accessor drafts: readonly RecoverableDraft[] = [];
  #revision = 0;
  /**
   * If response 2 arrives before response 1, this becomes 2 and response 1 is dropped.
   */
  #shownRevision = 0;

  async refresh(): Promise<void> {
    const revision = ++this.#revision;
    const answer = await responseOf(landingApi.ListRecoverableDrafts.ask());
    // Responses may arrive in a different order.
    if (!answer.ok || revision < this.#shownRevision) return;
    this.#shownRevision = revision;
    this.drafts = answer.payload.drafts;
  }

  async perform(key: string, action: "restore" | "discard"): Promise<Answer<undefined>> {
    const endpoint = action === "restore" ? landingApi.RestoreRecoveryDraft : landingApi.DiscardRecoveryDraft;
    const answer = await responseOf(endpoint.ask(key));
    // Reloads after a failure too, but returns the action's own answer.
    await this.refresh();
    return answer;
  }
}

export const recoverableDraftsStore = service(RecoverableDraftsStore);
