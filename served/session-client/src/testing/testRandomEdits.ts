import { runInAction } from "@zorvy/signals";
import { assert } from "@zorvy/utils";
import { FixedRandomness, runRandomSeries, type SeededRandom, VirtualTime } from "@zorvy/utils/testing";
import type { OfflineQueue } from "../offline/OfflineRecord.ts";
import { PushSocket } from "../push/PushSocket.ts";
import type { OfflineDocument } from "../sync/OfflineDocument.ts";
import { SessionRequester } from "../sync/SessionRequester.ts";
import type { SharedDocument } from "../sync/SharedDocument.ts";
import { SyncClient, type SyncCursor } from "../sync/SyncClient.ts";
import type { StoredDocument } from "./StoredDocument.ts";
import { TestSessionServer } from "./TestSessionServer.ts";

/** The copy of the document in one web page. */
export interface TestReplica {
  readonly document: OfflineDocument;
  /** Makes a random edit, after calling `say` with its description. */
  edit(dice: SeededRandom, say: (what: string) => void): void;
  /** The complete contents as a string, for comparing two copies. */
  readonly state: string;
  /** Throws if the document isn't valid. */
  check?(): void;
  close(): void;
}

export interface SharingTest {
  readonly seed: number;
  readonly count: number;
  /** Returns a function that opens the original document. `onChange` must be called after each edit. */
  begin(): (onChange: () => void) => TestReplica;
}

const DOCUMENT = "contract";

/** The unsent edits of a closed web page. */
interface Left {
  readonly cursor: SyncCursor;
  readonly queue: OfflineQueue;
}

/**
 * Lets three users edit a document at random over a session's server, while a fifth of all messages are lost, repeated,
 * late or refused, and web pages are closed and reopened. Throws unless each edit is stored once and all users,
 * including one who joins later, have the same document in the end. The error has the seed and the shortest series of
 * edits that fails.
 */
export function testRandomEdits(series: SharingTest): Promise<void> {
  return runRandomSeries(series.seed, series.count, (dice, turns) => share(dice, turns, series));
}

async function share(dice: SeededRandom, turns: Iterable<number>, { seed, count, begin }: SharingTest): Promise<void> {
  const open = begin();
  const time = new VirtualTime();
  const chance = new FixedRandomness(seed);
  const steps: string[] = [];
  const users: User[] = [];
  try {
    const server = new TestSessionServer({ seed, oneIn: 5, maxDelay: 1000 });
    const stored = server.addDocument(DOCUMENT);
    const join = async (id: number, left?: Left) => {
      users[id - 1] = new User(server, stored, id, open);
      await users[id - 1]!.begin(left);
    };
    for (let id = 1; id <= 3; id++) await join(id);
    const changeOfSession = dice.below(count * 2);
    for (const turn of turns) {
      if (turn === changeOfSession) server.startSession(DOCUMENT);
      const user = dice.pick(users);
      if (dice.oneIn(20)) {
        steps.push(`${user.id}: reopens`);
        await join(user.id, user.leave());
        continue;
      }
      user.edit(dice, (what) => steps.push(`${user.id}: ${what}`));
      await time.pass(dice.below(8) ? dice.below(300) : 3000);
      for (const other of users) other.check();
    }
    server.troubles!.end();
    await join(4);
    for (let waited = 0; !users.every((user) => user.isEqualTo(stored)); waited++) {
      assert(waited < 120, "A user doesn't come to an end");
      await time.pass(1000);
    }
    const ids = stored.bundles.map(({ transmissionId }) => transmissionId);
    assert(new Set(ids).size === ids.length, "An edit is stored twice");
    const first = users[0]!.replica.state;
    for (const { id, replica } of users.slice(1)) {
      const { state } = replica;
      let at = 0;
      while (at < state.length && state[at] === first[at]) at++;
      const around = (text: string) => text.slice(Math.max(at - 150, 0), at + 150);
      assert(state === first, `User ${id} has\n  ${around(state)}\nin place of\n  ${around(first)}`);
    }
    users[0]!.replica.check?.();
  } catch (cause) {
    throw new Error(`seed ${seed}, after these ${steps.length} edits: ${steps.join("; ")}`, { cause });
  } finally {
    for (const user of users) user.leave();
    time.end();
    chance.end();
  }
}

class User {
  readonly replica: TestReplica;
  readonly #stored: StoredDocument;
  readonly #sync: SyncClient;
  readonly #push: PushSocket;
  #failure: string | undefined;

  constructor(
    server: TestSessionServer,
    stored: StoredDocument,
    readonly id: number,
    open: ReturnType<SharingTest["begin"]>,
  ) {
    this.#stored = stored;
    const { token } = server.join(DOCUMENT, { id, name: `user ${id}`, canEdit: true });
    const client = server.clientOf(token);
    this.replica = open(() => this.#sync.scheduleSending());
    const page = {
      canApplyBundles: true,
      canSendBundles: true,
      // Some users send a message with their edits.
      takeMessage: () => (id % 2 ? { from: id } : undefined),
      finishActualize() {},
      deadlock: (reason: string) => this.#fail(`The page is locked: ${reason}`),
      refuse: (error: Error) => this.#fail(`An edit is refused: ${error.message}`),
    };
    this.#sync = new SyncClient(this.#watched, page, new SessionRequester(client, () => DOCUMENT));
    const cursor = () => this.#sync.cursor!;
    const subscribe = async () => ({
      ...(await client.session.pellixSecretSign(DOCUMENT))!,
      sessionId: cursor().sessionId,
    });
    const source = {
      subscribe,
      get cursor() {
        return cursor();
      },
    };
    this.#push = new PushSocket(source, server.openSocket);
    this.#push.onContent(this.#sync.receive);
    this.#push.onMissed(() => void this.#sync.catchUp());
  }

  /** Restores the unsent edits of the user's previous web page, in the same version of the document. */
  async begin(left?: Left): Promise<void> {
    const { sessions } = this.#stored;
    const { cursor, queue } = left ?? { cursor: cursorOf(sessions[0]!), queue: [] };
    const last = sessions.findIndex(({ sessionId }) => sessionId === cursor.sessionId);
    const known = sessions
      .slice(0, last + 1)
      .flatMap(({ sessionId, bundles }, index) =>
        bundles
          .slice(0, index === last ? cursor.lastBundleId : undefined)
          .map(({ id, ...edit }) => ({ ...edit, sessionId, bundleId: id })),
      );
    if (known.length) await this.replica.document.receiveBundles(structuredClone(known), () => {});
    if (queue.length) await this.replica.document.restore(queue);
    this.#sync.runInit();
    void this.#sync.start(cursor);
    this.#push.connect();
  }

  edit(dice: SeededRandom, say: (what: string) => void): void {
    // Reading the whole document is slow, so only one user checks this, and only without unsent edits.
    const isWatched = this.id === 1 && !this.#sync.unconfirmedSize;
    const before = isWatched ? this.replica.state : "";
    this.replica.edit(dice, say);
    const isStored = isWatched && !this.#sync.unconfirmedSize;
    assert(!isStored || this.replica.state === before, "An edit counts as stored before it is sent");
  }

  check(): void {
    assert(!this.#failure, this.#failure!);
  }

  isEqualTo({ session, lastBundleId }: StoredDocument): boolean {
    this.check();
    const { cursor, unconfirmedSize } = this.#sync;
    return !unconfirmedSize && cursor?.sessionId === session.sessionId && cursor.lastBundleId === lastBundleId;
  }

  /** Closes the web page, and returns its unsent edits. */
  leave(): Left {
    const left = { cursor: this.#sync.cursor!, queue: this.replica.document.captureQueue() };
    this.#push.destroy();
    this.#sync.destroy();
    runInAction(() => this.replica.close());
    return JSON.parse(JSON.stringify(left));
  }

  #fail(message: string): void {
    this.#failure ??= message;
  }

  /** The document, with a check that each confirmed bundle equals the one on the server. */
  get #watched(): SharedDocument {
    const { document } = this.replica;
    const confirm: SharedDocument["confirm"] = (transmissionId, bundle) => {
      const own = document.takeTransmission();
      const there = this.#stored.bundles.find((other) => other.transmissionId === transmissionId);
      if (own?.transmissionId !== transmissionId || JSON.stringify(own.bundle) !== JSON.stringify(there?.bundle)) {
        this.#fail(`User ${this.id} takes an edit for stored that isn't`);
      }
      document.confirm(transmissionId, bundle);
    };
    return new Proxy(document, { get: (_, key) => (key === "confirm" ? confirm : bound(document, key)) });
  }
}

function cursorOf({ sessionId }: { sessionId: string }): SyncCursor {
  return { sessionId, timeline: 1, lastBundleId: 0 };
}

function bound(document: SharedDocument, key: string | symbol): unknown {
  const value = Reflect.get(document, key);
  return typeof value === "function" ? value.bind(document) : value;
}
