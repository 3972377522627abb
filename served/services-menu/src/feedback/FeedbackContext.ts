import { editingSession } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";

/** The data with which feedback forms are filled in. */
export class FeedbackContext {
  /** Identifies the events of this web page. It isn't stored, so users can't be tracked by it. */
  readonly #tallyoClientId = crypto.randomUUID();

  read() {
    const { session } = editingSession.store;
    return {
      currentWopiUserId: session?.wopiUserId,
      isCurrentUserAnonymous: session?.anonymous === true,
      tallyoClientId: this.#tallyoClientId,
      /** The owner of the document, if the server provides it. */
      ownerId: typeof session?.ownerId === "string" ? session.ownerId : undefined,
    };
  }
}

export const feedbackContext = service(FeedbackContext);
