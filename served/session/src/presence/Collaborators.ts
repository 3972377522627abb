import { colorOfPerson, userPortrait } from "@zorvy/design-system/core";
import { localSession } from "@zorvy/editor-shared";
import type { PushContent, SessionUser } from "@zorvy/session-client";
import { Initable, logger, observable, reaction, service } from "@zorvy/signals";
import { editingSession } from "../session/EditingSession.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { Collaborator } from "./Collaborator.ts";

/** Dark enough for white text, and different from the colours of the user's own selection in both editors. */
const COLORS = ["#B4400F", "#7B3FC4", "#0B7285", "#B5246B", "#866000", "#5B6B1F", "#8C3A3A", "#4D5A73"];

export class Collaborators extends Initable {
  /** In the order in which they joined. Empty while the server can't be reached. */
  @observable.ref accessor others: readonly Collaborator[] = [];
  /** The number of times that a user has joined or left. */
  #changes = 0;

  override init(): void {
    super.init();
    const { push, store } = editingSession;
    push.onContent((content) => this.#receive(content));
    reaction(
      () => push.isConnected,
      (isConnected) => {
        // Users may have joined or left while the channel was disconnected.
        if (isConnected) void this.refresh();
      },
      { fireImmediately: true },
    );
    reaction(
      () => (sessionAppStore.restrictions ? [] : editingSession.users.filter(({ id }) => id !== store.userId)),
      (users) => this.#update(users),
      { fireImmediately: true },
    );
    reaction(
      () => editingSession.users.find(({ id }) => id === store.userId)?.avatar,
      (picture) => Object.assign(userPortrait, { name: localSession.userName, picture }),
      { fireImmediately: true },
    );
  }

  find(id: number): Collaborator | undefined {
    return this.others.find((other) => other.id === id);
  }

  async refresh(): Promise<void> {
    const { client, requestPath } = editingSession;
    const before = this.#changes;
    try {
      const answer = await client.session.getUsers(requestPath);
      // The response may be older than messages that arrived while it was pending.
      if (this.#changes !== before) await this.refresh();
      else if (answer) editingSession.users = answer.users;
    } catch (error) {
      logger.info("The session's users are unknown", "network", { error });
    }
  }

  #receive(content: PushContent): void {
    const { users } = editingSession;
    if (content.type === "userAdded") {
      this.#change([...users.filter(({ id }) => id !== content.user.id), content.user]);
    }
    if (content.type === "userRemoved") this.#change(users.filter(({ id }) => id !== content.userId));
  }

  #change(users: readonly SessionUser[]): void {
    this.#changes++;
    editingSession.users = users;
  }

  #update(users: readonly SessionUser[]): void {
    const others: Collaborator[] = [];
    for (const user of users) {
      const known = this.find(user.id);
      if (known) known.user = user;
      const taken = [...this.others, ...others].map(({ color }) => color);
      others.push(known ?? new Collaborator(user, colorOfPerson(user.id, COLORS, taken)));
    }
    this.others = others;
  }
}

export const collaborators = service(Collaborators);
