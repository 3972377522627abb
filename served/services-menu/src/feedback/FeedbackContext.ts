import { editingSession } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";

/** Knows what a form of feedback is filled in with. */
export class FeedbackContext {
  /** Tells the events of this page from those of others. It isn't kept, so nobody is followed by it. */
  readonly #tallyoClientId = crypto.randomUUID();

  read() {
    const { session } = editingSession.store;
    return {
      currentWopiUserId: session?.wopiUserId,
      isCurrentUserAnonymous: session?.anonymous === true,
      tallyoClientId: this.#tallyoClientId,
      /** Whose document it is, where the server says so. */
      ownerId: typeof session?.ownerId === "string" ? session.ownerId : undefined,
    };
  }
}

export const feedbackContext = service(FeedbackContext);
