import { type RemoteSelection, SelectionRelay, type SharedSelection } from "@zorvy/session-client";
import { compareStructural, Initable, measuredEntry, reaction, service } from "@zorvy/signals";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import type { Collaborator } from "./Collaborator.ts";
import { collaborators } from "./Collaborators.ts";

/**
 * Sends the user's selection to the other users, and receives theirs. Each editor defines the format of a selection.
 */
export abstract class SelectionSharing extends Initable {
  readonly #relay: SelectionRelay;

  constructor() {
    super();
    const sharing = this;
    const { client, scheduler, store } = editingSession;
    const page = {
      get isEditMode() {
        return sessionAppStore.isEditMode;
      },
      get sessionId() {
        return store.sessionId;
      },
      get requestPath() {
        return editingSession.requestPath;
      },
      get selection() {
        return sharing.selection;
      },
      get isShared() {
        return !editingSession.sync?.unconfirmedSize;
      },
    };
    this.#relay = new SelectionRelay(page, client, scheduler);
  }

  /** Plain data. Observable. */
  protected abstract get selection(): SharedSelection;

  /** Scrolls to the position of another user, if it is known. */
  abstract reveal(collaborator: Collaborator): void;

  override init(): void {
    super.init();
    const { push } = editingSession;
    this.onDestroy(this.#relay);
    this.#relay.onSelection((selection) => void this.#follow(selection));
    push.onContent((content) => this.#relay.receive(content));
    reaction(
      () => push.isConnected,
      // The other users may have been told that this user left, so the selection is sent again.
      () => this.#relay.forget(),
    );
    reaction(
      () => {
        const canShare = push.isConnected && sessionAppStore.isEditMode && sessionAppStore.canSendBundles;
        return canShare && [this.selection, editingSession.sync?.unconfirmedSize];
      },
      (isReady) => {
        if (isReady) void this.#relay.share();
      },
      { equals: compareStructural, fireImmediately: true },
    );
  }

  /** Returns the selection if it has to be sent along with the latest edits. */
  takeMessage(): object | undefined {
    return this.#relay.takeMessage();
  }

  @measuredEntry("receiveSelection")
  async #follow({ userId, selection }: RemoteSelection): Promise<void> {
    // The server also sends a web page its own edits.
    if (userId === editingSession.store.userId) return;
    if (!collaborators.find(userId)) await collaborators.refresh();
    await editingSession.sync?.whenApplied();
    const collaborator = collaborators.find(userId);
    if (collaborator) collaborator.path = selection;
  }
}

/** Each editor replaces this service with its own subclass. */
export const selectionSharing = service(SelectionSharing as unknown as new () => SelectionSharing);
