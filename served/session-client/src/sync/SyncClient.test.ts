/*
 * Runs the real sync client, requester and push socket of several simulated web pages against a
 * test server, on a fake clock. A list of strings stands for the document, so the order of
 * bundles, lost edits and repeated edits show up in a plain comparison. Writing inserts into the
 * list and schedules a transmission; the server's answer, a push message or a catch-up then moves
 * the edit from the pending part to the received part. The random test searches for rare
 * interleavings, and the later ones pin down single rules by replacing a handler of the server.
 * Pages must be opened after the fake timers are installed, and closed before the check for
 * leftover timers.
 */
import { logger, observable, runInAction } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { SeededRandom } from "@zorvy/utils/testing";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { NetworkError } from "../errors/NetworkError.ts";
import { PushSocket } from "../push/PushSocket.ts";
import { StoredDocument } from "../testing/StoredDocument.ts";
import { TestErrorResponse } from "../testing/TestErrorResponse.ts";
import { TestSessionServer } from "../testing/TestSessionServer.ts";
import { SessionRequester } from "./SessionRequester.ts";
import type { IncomingEdit, SharedDocument, Transmission } from "./SharedDocument.ts";
import { SyncClient, type SyncDeadlock, type SyncPageApi } from "./SyncClient.ts";

const DOCUMENT = "reports/Отчёт.docx";

interface Insertion {
  /**
   * Any non-negative number is valid, because it is reduced to the current length of the list.
   */
  at: number;
  text: string;
}

/**
 * A document that is a list of strings. Confirmed insertions are in the server's order, followed by the user's own. The
 * position of an insertion only matters if bundles are numbered, because there is no merging here.
 */
class TestList implements SharedDocument {
  readonly isNumbered: boolean;
  readonly received: Insertion[] = [];
  /**
   * Oldest first. The sealed transmission is a prefix of this list, and `confirm` relies on that.
   */
  pending: Insertion[] = [];
  /**
   * Set by the first `takeTransmission` and kept until `confirm`, so that all attempts have the
   * same content and id.
   */
  #sealed: Transmission | undefined;
  readonly #name: string;
  /**
   * Makes the texts of one author unique. They also serve as transmission ids, so a repeated
   * number would look like a repeated transmission.
   */
  #count = 0;

  constructor(name: string, isNumbered: boolean) {
    this.#name = name;
    this.isNumbered = isNumbered;
  }

  get texts(): string[] {
    const texts: string[] = [];
    // The modulo keeps the position within the list: with two texts, 7 % 3 is 1, which is between
    // them. The result depends on the order of insertions, so pages that applied bundles in
    // different orders can differ here.
    for (const { at, text } of [...this.received, ...this.pending]) texts.splice(at % (texts.length + 1), 0, text);
    return texts;
  }

  get unconfirmedSize(): number {
    return this.pending.length;
  }

  insert(at: number): void {
    this.pending.push({ at, text: `${this.#name}${this.#count++}` });
  }

  /**
   * Returns the document of a web page that is opened after this one was killed. Only the unconfirmed edits are
   * restored.
   */
  reopen(): TestList {
    // The received edits are left out, because the new page loads them again from the first
    // session.
    const list = new TestList(this.#name, this.isNumbered);
    list.pending = [...this.pending];
    // The server may already have stored this transmission without the closed page knowing. With
    // the same id, it is recognised instead of being stored twice.
    list.#sealed = this.#sealed;
    list.#count = this.#count;
    return list;
  }

  takeTransmission(): Transmission | undefined {
    // Edits written after sealing wait for the next transmission. If "a0" is sealed and "a1"
    // follows, the bundle still has one edit and the id "a0".
    if (this.pending.length) this.#sealed ??= { transmissionId: this.pending[0]!.text, bundle: [...this.pending] };
    return this.#sealed;
  }

  isUnconfirmed(transmissionId: string): boolean {
    return this.#sealed?.transmissionId === transmissionId;
  }

  /**
   * Moves only the sealed edits. With three pending edits of which one was sealed, one becomes
   * received and two stay. It needs a sealed transmission, and the caller must have applied all
   * earlier bundles, because the edits are appended.
   */
  confirm(): void {
    const count = this.#sealed!.bundle.length;
    this.received.push(...this.pending.slice(0, count));
    this.pending = this.pending.slice(count);
    this.#sealed = undefined;
  }

  isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every((edit) => typeof (edit as Insertion).text === "string");
  }

  async receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): Promise<void> {
    // Makes applying asynchronous, so that other events can come in between, such as a new edit or
    // the closing of the page.
    await Promise.resolve();
    for (const { bundle } of edits) this.received.push(...(bundle as Insertion[]));
    // Runs in the same step as the change of the list. If there were a pause between them, an edit
    // could be sent with a number that doesn't fit the list.
    onApplied();
  }
}

class Page implements SyncPageApi {
  @observable.ref accessor isOnline = true;
  @observable.ref accessor isActual = false;
  @observable.ref accessor deadlockReason: SyncDeadlock | undefined;
  readonly refusals: number[] = [];
  unsentAssets: readonly number[] = [];
  isTalkative = false;
  readonly document: TestList;
  readonly sync: SyncClient;
  readonly push: PushSocket;

  constructor(
    server: TestSessionServer,
    id: number,
    { isNumbered = false, document = new TestList("abc"[id]!, isNumbered) } = {},
  ) {
    this.document = document;
    const user = { id, name: `user ${id}`, canEdit: true };
    const { token, session } = server.join(DOCUMENT, user);
    const client = server.clientOf(token);
    // Without a scheduler, requests aren't paced, so the timing in the tests comes from
    // `SyncClient` and the server alone.
    const sync = new SyncClient(document, this, new SessionRequester(client, () => DOCUMENT));
    this.sync = sync;
    const source = {
      subscribe: () => session.pellix!,
      // A getter, because the cursor moves on while the socket exists.
      get cursor() {
        return sync.cursor!;
      },
    };
    this.push = new PushSocket(source, server.openSocket);
    this.push.onContent(sync.receive);
    this.push.onMissed(() => void sync.catchUp());
    sync.runInit();
    // Starting before the first bundle of the first session makes each page load the whole history
    // by a catch-up.
    const { sessionId } = server.documents.get(DOCUMENT)!.sessions[0]!;
    void sync.start({ sessionId, timeline: 1, lastBundleId: 0 });
    this.push.connect();
  }

  get canApplyBundles(): boolean {
    return this.isOnline && !this.deadlockReason;
  }

  /**
   * `isActual` stays true after the first catch-up, so from then on this follows the network and
   * deadlocks. Each change to true lifts a refusal and triggers sending.
   */
  get canSendBundles(): boolean {
    return this.canApplyBundles && this.isActual;
  }

  finishActualize(): void {
    runInAction(() => (this.isActual = true));
  }

  takeMessage(): object | undefined {
    return this.isTalkative ? { written: this.document.pending.length } : undefined;
  }

  getUnsentAssetIndexes(): readonly number[] {
    return this.unsentAssets;
  }

  markIndexesAsSent(indexes: readonly number[]): void {
    // Indexes that were added during the transmission remain: [7, 8] becomes [8] after 7 was sent.
    this.unsentAssets = this.unsentAssets.filter((index) => !indexes.includes(index));
  }

  deadlock(reason: SyncDeadlock): void {
    runInAction(() => (this.deadlockReason = reason));
  }

  refuse({ status }: NetworkError): void {
    this.refusals.push(status);
  }

  write(at = 0): void {
    this.document.insert(at);
    this.sync.scheduleSending();
  }

  switchNetwork(isOnline: boolean): void {
    // Comes before connecting, because the client drops messages while `canApplyBundles` is false.
    runInAction(() => (this.isOnline = isOnline));
    if (isOnline) this.push.connect();
    else this.push.disconnect();
  }

  close(): void {
    this.sync.destroy();
    this.push.destroy();
  }
}

const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
let pages: Page[];
const open = (...options: ConstructorParameters<typeof Page>) => {
  const page = new Page(...options);
  pages.push(page);
  return page;
};

beforeEach(() => {
  vi.useFakeTimers();
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(logger, level).mockReturnValue();
  pages = [];
});
afterEach(() => {
  for (const page of pages) page.close();
  // A retry, send or apply timer that survives `close` fails the test here.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Lets three users write at random over an unreliable network, go offline, lose their web page and get a new session.
 */
async function writeAtRandom(seed: number, isNumbered: boolean): Promise<void> {
  const dice = new SeededRandom(seed);
  const server = new TestSessionServer({ seed, oneIn: 5, maxDelay: 1500 });
  const stored = server.addDocument(DOCUMENT);
  const authors = [0, 1, 2].map((id) => open(server, id, { isNumbered }));
  for (let step = 0; step < 40; step++) {
    const id = dice.below(3);
    const author = authors[id]!;
    // Of 60 values, 5 switch the network, 3 start a session, 3 replace the web page, and the other
    // 49 write.
    const event = dice.below(60);
    if (event < 5) author.switchNetwork(!author.isOnline);
    else if (event < 8) server.startSession(DOCUMENT);
    else if (event < 11) {
      author.close();
      authors[id] = open(server, id, { document: author.document.reopen() });
    } else author.write(dice.below(100));
    author.isTalkative = dice.oneIn(2);
    await wait(dice.below(600));
  }
  server.troubles!.end();
  for (const author of authors) author.switchNetwork(true);
  // Longer than all retries of a catch-up together, which take 1 + 2 + 4 + 8 + 16 = 31 seconds,
  // and than the longest pause after a failed transmission, 16 seconds.
  await wait(90_000);
  // Writes nothing and gets everything from the stored history, so it shows whether that alone
  // gives the same document.
  const late = open(server, 2, { isNumbered });
  await wait(1000);
  const edits = stored.bundles.flatMap(({ bundle }) => bundle as Insertion[]);
  // Texts are unique, so a smaller set means that an edit was stored twice.
  expect(new Set(edits.map(({ text }) => text)).size, `seed ${seed}`).toBe(edits.length);
  for (const { document, sync, refusals } of [...authors, late]) {
    expect(document.pending, `seed ${seed}`).toEqual([]);
    expect(document.received, `seed ${seed}`).toEqual(edits);
    expect([sync.isCatchingUp, sync.lastFailure, sync.isSending, refusals]).toEqual([false, undefined, false, []]);
  }
  // Empties the array, so that pages of one seed don't run on during the next, and `afterEach`
  // doesn't close them again.
  for (const page of pages.splice(0)) page.close();
}

describe("several web pages on an unreliable network", () => {
  it.each([false, true])(
    "end with the same document, and every edit is stored once (numbered: %s)",
    async (isNumbered) => {
      for (let seed = 1; seed <= 25; seed++) await writeAtRandom(seed, isNumbered);
    },
  );
});

describe("a web page", () => {
  let server: TestSessionServer;
  beforeEach(() => {
    server = new TestSessionServer();
    server.addDocument(DOCUMENT);
  });
  // A function, because the last test replaces `server`.
  const stored = () => server.documents.get(DOCUMENT)!;
  const foreign = (bundle: unknown[]) =>
    stored().store({ bundle, transmissionId: `foreign ${stored().bundles.length}` }, 9, false);

  it("receives other users' edits within a second while all are writing", async () => {
    const authors = [0, 1, 2].map((id) => open(server, id));
    await wait(100);
    for (let round = 0; round < 20; round++) {
      const seen = authors.map(({ document }) => document.texts.length);
      for (const author of authors) author.write();
      // Collecting takes 100 ms and applying may wait another 500 ms, so both waits are long
      // enough. Their different lengths shift the rounds against the apply interval.
      await wait(round % 2 ? 1000 : 730);
      for (const [index, { document }] of authors.entries()) expect(document.texts.length).toBe(seen[index]! + 3);
    }
    expect(server.asked.filter((name) => name === "getSessions").length).toBeLessThan(10);
  });

  it("can send a message with its edits, which is received after they have been applied", async () => {
    const [writer, reader] = [open(server, 0), open(server, 1)];
    await wait(100);
    const heard: unknown[] = [];
    writer.isTalkative = true;
    reader.push.onContent(async (content) => {
      if (content.type !== "exchange") return;
      // Without this, the length could be read before the edits of the same message are in the
      // list.
      await reader.sync.whenApplied();
      heard.push([content.relay!.message, reader.document.texts.length]);
    });
    for (const count of [1, 3]) {
      for (let index = 0; index < count; index++) writer.write();
      await wait(200);
    }
    await wait(1000);
    expect(heard).toEqual([
      [{ written: 1 }, 1],
      [{ written: 3 }, 4],
    ]);
  });

  it("sends edits while the user continues to write, and sends less often after failures", async () => {
    const [writer, reader] = [open(server, 0), open(server, 1)];
    await wait(100);
    const write = async (seconds: number) => {
      for (let key = 0; key < seconds * 20; key++) {
        writer.write();
        await wait(50);
      }
    };
    await write(3);
    // At 20 edits per second, the 100 ms for collecting and up to 500 ms for applying explain a
    // lag of about 12.
    expect(writer.document.texts.length - reader.document.texts.length).toBeLessThan(20);
    const { updateNonConflict } = server.handlers;
    const refused = vi.fn(() => {
      throw new TestErrorResponse(500);
    });
    server.handlers.updateNonConflict = refused;
    await write(20);
    // With pauses of 1, 2, 4 and 8 seconds, about five attempts fit into 20 seconds, although 400
    // edits are written.
    expect(refused.mock.calls.length).toBeLessThan(7);
    server.handlers.updateNonConflict = updateNonConflict!;
    await wait(20_000);
    expect(reader.document.texts).toEqual(writer.document.texts);
  });

  it("sends the last edits immediately when it is closed, even if they are still being stored", async () => {
    const page = open(server, 0);
    await wait(100);
    // Storing never ends, so an edit can only go out if `hurry` stops the wait.
    Object.assign(page, { keepUnsent: () => new Promise(() => {}) });
    page.write();
    page.sync.hurry();
    await wait(0);
    expect(stored().bundles).toHaveLength(1);
    page.write();
    // Longer than the sending delay, so this transmission has already begun and hangs in storing
    // when `hurry` is called. The first one began with `hurry`.
    await wait(200);
    page.sync.hurry();
    await wait(0);
    expect(stored().bundles).toHaveLength(2);
    const { updateNonConflict } = server.handlers;
    server.handlers.updateNonConflict = async (call) => {
      await sleep(400);
      return updateNonConflict!(call);
    };
    for (const _word of ["on its way", "behind it"]) {
      page.write();
      page.sync.hurry();
      await wait(0);
    }
    // The second edit goes out only after the first is confirmed, which takes 400 ms for each. It
    // must follow without another call of `hurry`.
    await wait(850);
    expect(stored().bundles).toHaveLength(4);
  });

  it.each([false, true])(
    "continues to send if its edit arrives over the push channel before the response (numbered: %s)",
    async (isNumbered) => {
      const page = open(server, 0, { isNumbered });
      await wait(100);
      const route = isNumbered ? "update" : "updateNonConflict";
      const usual = server.handlers[route]!;
      server.handlers[route] = (call) => {
        usual(call);
        // The bundle is stored but the response never comes, so only the push message can end the
        // transmission and let the next one start.
        return new Promise(() => {});
      };
      for (const count of [1, 2, 3]) {
        page.write();
        await wait(700);
        expect(stored().bundles).toHaveLength(count);
      }
    },
  );

  it("keeps an edit that the server refuses, and sends it again when it has permission", async () => {
    const page = open(server, 0);
    await wait(100);
    const { updateNonConflict } = server.handlers;
    server.handlers.updateNonConflict = () => {
      throw new TestErrorResponse(403);
    };
    page.write();
    await wait(60_000);
    expect([page.refusals, page.document.pending.length]).toEqual([[403], 1]);
    server.handlers.updateNonConflict = updateNonConflict!;
    // The server would accept it now, but a new edit alone doesn't lift the refusal.
    page.write();
    await wait(60_000);
    expect(stored().bundles).toEqual([]);
    page.switchNetwork(false);
    page.switchNetwork(true);
    await wait(2000);
    // The refused transmission was already sealed, so the second edit forms a bundle of its own.
    expect([page.document.pending, stored().bundles.length]).toEqual([[], 2]);
  });

  it("lists the user's new pictures with the next edit, in all attempts to send it", async () => {
    const page = open(server, 0);
    await wait(100);
    const named: unknown[] = [];
    const { updateNonConflict } = server.handlers;
    server.handlers.updateNonConflict = (call) => {
      named.push(call.body.assetIndexes);
      if (named.length === 1) throw new TestErrorResponse(503);
      return updateNonConflict!(call);
    };
    page.unsentAssets = [7];
    page.write();
    await wait(200);
    // Picture 8 arrives between two attempts. The retry must still name only 7, and 8 goes with
    // the next transmission.
    page.unsentAssets = [7, 8];
    await wait(2000);
    page.write();
    await wait(1000);
    page.write();
    await wait(1000);
    expect([named, page.unsentAssets]).toEqual([[[7], [7], [8], undefined], []]);
  });

  it("continues to send if its snapshot already has the edits of a closed web page", async () => {
    const closed = open(server, 0);
    await wait(100);
    closed.document.insert(0);
    stored().store({ timeline: 1, ...closed.document.takeTransmission()! }, 0, false);
    closed.close();
    const page = open(server, 0, { document: closed.document.reopen() });
    // Acts as a snapshot that includes bundle 1. A catch-up won't return that bundle, so the edit
    // can only be confirmed by the receipt of the repeated transmission, whose number isn't after
    // the cursor.
    await page.sync.start({ sessionId: stored().session.sessionId, timeline: 1, lastBundleId: 1 });
    await wait(1000);
    page.write();
    await wait(1000);
    expect([page.document.pending, stored().bundles.length]).toEqual([[], 2]);
  });

  it("retries slowly if the server reports a conflict but has no new bundles yet", async () => {
    const page = open(server, 0, { isNumbered: true });
    await wait(100);
    const { update } = server.handlers;
    const refused = vi.fn(() => {
      throw new TestErrorResponse(409);
    });
    server.handlers.update = refused;
    page.write();
    await wait(10_000);
    // The second attempt follows the first at once. After that, the position is the same as in the
    // previous conflict, so each further attempt waits a second.
    expect(refused.mock.calls.length).toBeLessThan(12);
    server.handlers.update = update!;
    await wait(2000);
    expect(page.document.pending).toEqual([]);
  });

  it("gets its edits confirmed even if another user with a faster network writes all the time", async () => {
    const { update } = server.handlers;
    server.handlers.update = async (call) => {
      // User 1 has the slow network. Without the pause after an accepted bundle, user 0 could take
      // each next number first.
      await sleep(call.user.id ? 150 : 20);
      return update!(call);
    };
    const authors = [0, 1].map((id) => open(server, id, { isNumbered: true }));
    await wait(100);
    let longest = 0;
    for (let key = 0; key < 200; key++) {
      for (const author of authors) author.write();
      await wait(50);
      longest = Math.max(longest, ...authors.map(({ document }) => document.pending.length));
    }
    await wait(1000);
    // 40 edits are two seconds of writing. An author who got no turn would approach 200.
    expect(longest).toBeLessThan(40);
  });

  it("retries a failed catch-up with increasing delays, and then waits for the next message", async () => {
    const times: number[] = [];
    const { getSessions } = server.handlers;
    server.handlers.getSessions = () => {
      times.push(Date.now());
      throw new TestErrorResponse(500);
    };
    const page = open(server, 0);
    // A push message would start further catch-ups and disturb the measured delays.
    page.push.disconnect();
    await wait(600_000);
    const waits = times.map((time, index) => time - times[Math.max(index - 1, 0)]!);
    // The first attempt and five retries. The remaining minutes show that no other follows.
    expect(waits.map((time) => Math.round(time / 1000))).toEqual([0, 1, 2, 4, 8, 16]);
    expect([page.isActual, page.sync.lastFailure]).toEqual([false, expect.any(Error)]);
    server.handlers.getSessions = getSessions!;
    await page.sync.catchUp();
    expect([page.isActual, page.sync.lastFailure]).toEqual([true, undefined]);
  });

  it("stops if the document's history can't be continued", async () => {
    const reasons = async (change: () => void) => {
      server = new TestSessionServer();
      server.addDocument(DOCUMENT);
      const page = open(server, 0);
      await wait(100);
      change();
      await page.sync.catchUp();
      return [page.deadlockReason, page.document.texts];
    };
    // A string has no `text`, so `isValidBundle` refuses the bundle before anything is applied.
    expect(await reasons(() => foreign(["no text"]))).toEqual(["VERSION", []]);
    expect(await reasons(() => stored().sessions.splice(0, 1, new StoredDocument("new").session))).toEqual([
      "INCONSISTENT_HISTORY",
      [],
    ]);
    const uploaded = () => {
      foreign([{ at: 0, text: "before" }]);
      stored().startTimeline("EXTERNAL_SNAPSHOT");
      foreign([{ at: 0, text: "in another file" }]);
    };
    // Even "before" is missing, because the timelines are checked before any bundle of the session
    // is loaded.
    expect(await reasons(uploaded)).toEqual(["INCONSISTENT_HISTORY", []]);
    const restored = () => {
      foreign([{ at: 0, text: "a" }]);
      stored().startTimeline("SNAPSHOT");
      foreign([{ at: 1, text: "b" }]);
    };
    // A timeline with another reason continues the document: "b" goes to 1 % 2 = 1, after "a".
    expect(await reasons(restored)).toEqual([undefined, ["a", "b"]]);
  });
});
