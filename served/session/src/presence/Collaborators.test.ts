/*
 * Tests that the list of other users survives late answers and that selections lead to few
 * requests. A hand-made session takes the place of `editingSession`: the tests fire its push
 * events and resolve its answers themselves, which lets them choose the order of arrival. The real
 * `collaborators` service works on its `users`.
 */
import { appStore } from "@zorvy/editor-shared";
import type { PushContent, SessionUser } from "@zorvy/session-client";
import { event, observable, service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, expect, it } from "vitest";
import { editingSession } from "../session/EditingSession.ts";
import { SessionAppStore, sessionAppStore } from "../session/SessionAppStore.ts";
import { collaborators } from "./Collaborators.ts";
import { SelectionSharing } from "./SelectionSharing.ts";

class Push {
  @observable.ref accessor isConnected = false;
  readonly onContent = event<PushContent>();
}

/** The parts of an editing session that the tests need. */
class Session {
  readonly push = new Push();
  readonly store = { userId: 1 };
  @observable.ref accessor users: readonly SessionUser[] = [];
  /**
   * Pending until a test resolves them. `asked` is the index of the next answer, and so also the
   * number of requests.
   */
  readonly answers = [withResolvers<{ users: SessionUser[] }>(), withResolvers<{ users: SessionUser[] }>()] as const;
  asked = 0;
  readonly client = { session: { getUsers: () => this.answers[this.asked++]!.promise } };
}

afterEach(() => service.destroy());

it("the list of other users is up to date even if the server's messages arrive out of order", async () => {
  service.override(appStore, SessionAppStore);
  const session = new Session();
  const { push, answers } = session;
  service.mock(editingSession, session as object);
  const ids = () => collaborators.others.map(({ id }) => id);
  expect(ids()).toEqual([]);

  push.isConnected = true;
  push.onContent.fire({ type: "userAdded", user: { id: 9 } });
  push.onContent.fire({ type: "userRemoved", userId: 2 });
  // Requested before the two messages, which have raised `#changes` from 0 to 2, so this answer is
  // dropped and the users are requested again. The second answer without the user's own id 1
  // leaves 9 and 17.
  answers[0].resolve({ users: [{ id: 1 }, { id: 2 }] });
  answers[1].resolve({ users: [{ id: 1 }, { id: 9 }, { id: 17 }] });
  await expect.poll(ids).toEqual([9, 17]);
  const [first, second] = collaborators.others;
  expect(first!.color).not.toBe(second!.color);

  // User 9 is already known, so the existing object gets the name and keeps its identity.
  push.onContent.fire({ type: "userAdded", user: { id: 9, name: "Anna" } });
  expect([collaborators.find(9), first!.name]).toEqual([first, "Anna"]);
  sessionAppStore.enterOffline();
  expect(ids()).toEqual([]);
});

it("an unknown user is looked up in the list of users, but not after each edit of this web page", async () => {
  service.override(appStore, SessionAppStore);
  const session = new Session();
  service.mock(editingSession, session as object);
  class Sharing extends SelectionSharing {
    protected override readonly selection = {};
    override reveal(): void {}
  }
  const sharing = new Sharing();
  sharing.runInit();
  const relay = { message: { type: "relay", relay: { path: {} } } };
  session.push.onContent.fire({ type: "exchange", userId: 2, relay });
  session.answers[0].resolve({ users: [{ id: 1 }, { id: 2 }] });
  await expect.poll(() => collaborators.find(2)?.path).toEqual({});
  // Id 1 is the user's own, so the selection is ignored before any lookup, and the count stays at
  // 1.
  session.push.onContent.fire({ type: "exchange", userId: 1, relay });
  expect(session.asked).toBe(1);
  sharing.destroy();
});
