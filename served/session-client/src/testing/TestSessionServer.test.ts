/*
 * Runs the fake session server against the real client and push socket, in memory with a fake
 * clock or over loopback connections. A page sends its strings as bundles and extends its own list
 * only from pushed updates or fetched bundles, not from the answers to its writes. Equal lists
 * therefore show that the bundles travelled through the server in order. The tests build a server,
 * add the document, and only then let pages or users join it.
 */
import { exclusiveRunner, sleep } from "@zorvy/utils";
import { afterEach, expect, it, vi } from "vitest";
import { WebSocket } from "ws";
import { type NetworkError, TransientNetworkError } from "../errors/NetworkError.ts";
import { gzipJsonBody } from "../http/gzipJsonBody.ts";
import { PushSocket } from "../push/PushSocket.ts";
import { createSessionApiClient } from "../requests/SessionApiClient.ts";
import { listenOnLoopback } from "./listenOnLoopback.ts";
import { TestSessionServer } from "./TestSessionServer.ts";

const DOCUMENT = "contracts/Аренда.docx";

afterEach(() => {
  // The first test installs fake timers. Left in place, they would stall the polling and real
  // connections of the last one.
  vi.useRealTimers();
});

/** A minimal web page with a list of strings to which several users append. */
class Page {
  /**
   * Holds exactly one string per bundle, so its length is also the number of the last bundle seen,
   * and the next one expected is length + 1. A bundle with two strings, or a second session, would
   * break this count.
   */
  readonly edits: unknown[] = [];
  readonly client;
  readonly push;
  readonly #name: string;
  readonly #run = exclusiveRunner();

  constructor(server: TestSessionServer, id: number, transport: "memory" | "network" = "memory") {
    this.#name = `user ${id}`;
    const { token, session } = server.join(DOCUMENT, { id, name: this.#name, canEdit: true });
    const customFetch = transport === "memory" ? server.fetch : undefined;
    this.client = createSessionApiClient({ baseUrl: server.origin, customFetch, tokenProvider: () => token }).session;
    // Inside the getter below, `this` would be the source object and not the page.
    const page = this;
    const source = {
      subscribe: async () => ({ ...session.pellix!, sessionId: session.sessionId }),
      // A getter, so that a reader gets the present position and not the one at construction.
      get cursor() {
        return { sessionId: session.sessionId, lastBundleId: page.edits.length };
      },
    };
    this.push = new PushSocket(source, transport === "memory" ? server.openSocket : (url) => new WebSocket(url));
    this.push.onMissed(() => this.#catchUp());
    this.push.onContent((content) => {
      // Only the direct successor may be appended. With two edits, bundle 3 fits; a repeated 2 or
      // an early 4 leads to a catch-up instead.
      const isNext = content.type === "update" && content.bundleId === this.edits.length + 1;
      if (isNext && content.bundle) this.edits.push(...content.bundle);
      else this.#catchUp();
    });
    this.push.connect();
  }

  async write(count: number): Promise<void> {
    for (let index = 0; index < count; index++) {
      const text = `${this.#name}: ${index}`;
      // The text is also the transmission id and stays the same in each retry. If only the answer
      // was lost, the server finds the receipt of the first attempt and doesn't store the string
      // again.
      await this.#insist(() => this.client.updateNonConflict(DOCUMENT, { bundle: [text], transmissionId: text }));
    }
  }

  #catchUp(): void {
    void this.#run(async () => {
      // Read when the task runs, not when it is requested, so bundles added in the meantime aren't
      // asked for again.
      const startingBundleId = this.edits.length + 1;
      const answer = await this.#insist(() => this.client.getBundles(DOCUMENT, { startingBundleId, count: 100 }));
      for (const { id, bundle, compressed } of answer!.bundles) {
        const record = compressed ? await this.client.getCompressedBundle(DOCUMENT, { bundleId: id }) : { bundle };
        // A push may have extended the list during the awaits. If bundles 3 and 4 were requested
        // and 3 was pushed meanwhile, the length is 3, so 3 is skipped and 4 still fits.
        if (id === this.edits.length + 1) this.edits.push(...record!.bundle!);
      }
    });
  }

  async #insist<Result>(ask: () => Promise<Result>): Promise<Result> {
    for (;;) {
      try {
        return await ask();
      } catch (error) {
        // Only transient failures are repeated, without limit. Refusals such as 403 reach the
        // caller.
        if (!(error instanceof TransientNetworkError)) throw error;
        await sleep(100);
      }
    }
  }
}

/**
 * Any success counts as 200, whatever its real status.
 */
const statusOf = (promise: Promise<unknown>) =>
  promise.then(
    () => 200,
    (error: NetworkError) => error.status,
  );

/** Lets three users write over an unreliable network. Returns the names of all requests. */
async function writeTogether(seed: number): Promise<string> {
  const server = new TestSessionServer({ seed, oneIn: 3, maxDelay: 400 });
  const document = server.addDocument(DOCUMENT);
  const pages = [1, 2, 3].map((id) => new Page(server, id));
  let isWriting = true;
  // Not awaited, because the retries sleep on the fake clock, which only the loop below moves
  // forward.
  void Promise.all(pages.map((page) => page.write(10))).then(() => (isWriting = false));
  while (isWriting) await vi.advanceTimersByTimeAsync(100);
  server.troubles!.end();
  // Gives delayed messages and catch-ups time to finish before the lists are compared.
  await vi.advanceTimersByTimeAsync(60_000);
  const stored = document.bundles.flatMap(({ bundle }) => bundle);
  // Three pages with ten strings each make 30. A lower length means a lost edit, a smaller set a
  // doubled one.
  expect([stored.length, new Set(stored).size]).toEqual([30, 30]);
  for (const { edits } of pages) expect(edits, `seed ${seed}`).toEqual(stored);
  for (const { push } of pages) push.destroy();
  return server.asked.join();
}

it("every edit is stored once, and all web pages have the same list after writing over an unreliable network", async () => {
  vi.useFakeTimers();
  const courses = new Set<string>();
  for (let seed = 1; seed <= 30; seed++) courses.add(await writeTogether(seed));
  expect(courses.size).toBe(30);
  // Repeating a seed must reproduce a known sequence of requests, so a failing seed can be
  // replayed.
  expect(courses).toContain(await writeTogether(7));
});

it("bundles are numbered, taken numbers are refused, and a repeated transmission is recognised in a later session", async () => {
  const server = new TestSessionServer();
  server.addDocument(DOCUMENT);
  const { client, push } = new Page(server, 1);
  const update = (bundleId: number, transmissionId: string) =>
    client.update(DOCUMENT, { bundleId, bundle: [transmissionId], transmissionId });
  const first = await update(1, "a");
  expect(first).toMatchObject({ bundleId: 1 });
  expect(await statusOf(update(1, "b"))).toBe(409);
  expect(await client.exchange(DOCUMENT, { bundle: { bundleId: 1, bundle: [], transmissionId: "b" } })).toEqual({
    update: "CONFLICT",
  });
  // The receipt counts before the number: "a" gets its first answer although 2 is free, and
  // nothing is stored.
  expect(await update(2, "a")).toEqual(first);
  server.startSession(DOCUMENT);
  expect(await update(1, "a")).toEqual(first);
  // Number 1 is still free in the new session because the repeated "a" was answered from its
  // receipt.
  expect(await update(1, "b")).toMatchObject({ bundleId: 1 });
  const { sessions } = (await client.getSessions(DOCUMENT, { includeStartingSession: true, count: 100 }))!;
  expect(sessions.map(({ lastBundleId }) => lastBundleId)).toEqual([1, 1]);
  const { sessionId } = sessions[0]!;
  const old = await client.getBundles(DOCUMENT, { sessionId, startingBundleId: 1, count: 100 });
  expect(old!.bundles).toMatchObject([{ id: 1, transmissionId: "a", userId: 1 }]);
  push.destroy();
});

it("tokens and permissions are checked, and an expired token can be renewed", async () => {
  const server = new TestSessionServer();
  server.addDocument(DOCUMENT);
  server.addDocument("other.docx");
  const user = { id: 1, name: "Анна", canEdit: false };
  let { token } = server.join(DOCUMENT, user);
  const { session } = createSessionApiClient({
    baseUrl: server.origin,
    customFetch: server.fetch,
    tokenProvider: () => token,
  });
  expect(await statusOf(session.ping(DOCUMENT))).toBe(200);
  expect(await statusOf(session.ping("other.docx"))).toBe(403);
  expect(await statusOf(session.update(DOCUMENT, { bundleId: 1, bundle: [], transmissionId: "a" }))).toBe(403);
  server.expireTokens();
  expect(await statusOf(session.ping(DOCUMENT))).toBe(401);
  // The expired token still serves to get a new one. The token provider reads the variable at each
  // call, so the assignment takes effect at once.
  ({ token } = (await session.retryAuth(DOCUMENT, {}))!);
  expect(await session.pollStatusSync(DOCUMENT, { includeUsers: true })).toMatchObject({
    info: { timeline: 1, mode: "WOPI_VIEW", resourceName: "Аренда.docx" },
    users: [{ id: 1, name: "Анна" }],
  });
  token = "guessed";
  expect(await statusOf(session.retryAuth(DOCUMENT, {}))).toBe(401);
});

it("a test can add answers to the fake server", async () => {
  const server = new TestSessionServer();
  server.addDocument(DOCUMENT);
  const { client, push } = new Page(server, 1);
  expect(await statusOf(client.markBundleInvalid(DOCUMENT, {}))).toBe(404);
  server.handlers.getUserSettings = ({ values, user }) => ({ [values.key!]: user.name });
  server.serve = () => new Response("the page");
  // The space and slash in the key must survive the path unchanged.
  expect(await client.getUserSettings(DOCUMENT, "zoom / 1")).toEqual({ "zoom / 1": "user 1" });
  expect(await (await server.fetch(`${server.origin}/index.html`)).text()).toBe("the page");
  push.destroy();
});

it("the fake server supports real connections", async () => {
  const server = new TestSessionServer();
  server.addDocument(DOCUMENT);
  const close = await listenOnLoopback(server);
  const pages = [1, 2].map((id) => new Page(server, id, "network"));
  await expect.poll(() => pages.every(({ push }) => push.isConnected)).toBe(true);
  await pages[0]!.write(2);
  const form = new FormData();
  form.set("bundle", await gzipJsonBody(["large"]), "bundle.gz");
  // The two writes above took numbers 1 and 2, so this bundle must be 3.
  form.set("data", JSON.stringify({ bundleId: 3, transmissionId: "large", compressedRanges: null }));
  await pages[0]!.client.updateCompressed(DOCUMENT, form);
  const record = await pages[1]!.client.getCompressedBundle(DOCUMENT, { bundleId: 3 });
  expect(record).toMatchObject({ id: 3, bundle: ["large"], compressed: true });
  for (const { edits } of pages) await expect.poll(() => edits).toEqual(["user 1: 0", "user 1: 1", "large"]);
  for (const { push } of pages) push.destroy();
  close();
});
