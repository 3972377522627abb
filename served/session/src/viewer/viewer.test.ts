/*
 * Checks how the viewer gets and renews its token, what it makes of the server's answers, and how
 * long it waits for a document to be prepared. The answers of the host and the server are stubbed,
 * so each test decides what the code under test gets to hear. The clock is faked, too: a test
 * starts a request, moves the time forward, and then looks at the result.
 */
import { appStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import { SessionAppStore } from "../session/SessionAppStore.ts";
import { slowOpeningNotice } from "../session/SlowOpeningNotice.ts";
import { PgrStatusPoller, viewerPolling } from "./PgrStatusPoller.ts";
import { describeTokenFailure, PgrTokenService } from "./PgrTokenService.ts";
import { RequesterPgr } from "./RequesterPgr.ts";

const MINUTE = 60_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// Each row has the life of the first token and the time of its renewal, which is half of that
// life: 10 minutes give 5. Without a second number, no further request may follow the first.
test.each([
  [10 * MINUTE, 5 * MINUTE],
  [4 * MINUTE, 2 * MINUTE],
  [50_000, undefined],
  // Longer than the maximum delay of a timer.
  [100_000 * MINUTE, undefined],
  [undefined, undefined],
])("a token that is valid for %s ms is renewed after %s ms", async (life, delay) => {
  const start = Date.now();
  const times: number[] = [];
  const tokens = new PgrTokenService(async () => {
    // The number of requests so far decides the answer, so a renewal is recognized by the token
    // "last".
    times.push(Date.now() - start);
    // The next token doesn't expire.
    return times.length > 1 || !life
      ? { token: "last" }
      : { token: "first", expiresAt: new Date(start + life).toJSON() };
  });
  // Both calls start before any answer has arrived, and must share one request. A second one would
  // add another 0 to the times.
  await Promise.all([tokens.refresh(), tokens.refresh()]);
  await vi.advanceTimersByTimeAsync(20 * MINUTE);
  expect(times).toEqual(delay ? [0, delay] : [0]);
  // Without renewal the first token stays in place, even the one whose 50 seconds have long passed
  // after 20 minutes.
  expect(tokens.token).toBe(delay || !life ? "last" : "first");
  tokens.destroy();
});

test("a request for a token fails with the cause if the host returns no valid token in time", async () => {
  const answers = [undefined, { token: "" }, { token: 7 }];
  for (const answer of answers) {
    await expect(new PgrTokenService(async () => answer).refresh()).rejects.toThrow("no usable token");
  }
  // The request never settles by itself, so only the service's own time limit can end it. The
  // handler is attached before the timers run, so that the rejection is never unhandled.
  const waiting = new PgrTokenService(() => new Promise(() => {})).refresh().catch(describeTokenFailure);
  await vi.runAllTimersAsync();
  expect(await waiting).toEqual({ cause: "timeout" });
  const refusing = async () => {
    throw new BridgeError("FORBIDDEN", { statusCode: 403, permanent: true, secret: 1 });
  };
  // An additional key makes this comparison fail, so the description must leave out the error's
  // other details, such as `secret`.
  const refused = { kind: "FORBIDDEN", cause: "FORBIDDEN", statusCode: 403, permanent: true };
  expect(await new PgrTokenService(refusing).refresh().catch(describeTokenFailure)).toEqual(refused);
});

test("a missing AI on the server returns null, but a user without requests left causes an error", async () => {
  service.override(appStore, SessionAppStore);
  appStore.lifecyclePhase = "online";
  vi.stubGlobal("location", { origin: "https://site.example" });
  onTestFinished(() => {
    service.destroy();
    vi.unstubAllGlobals();
  });
  const asked: string[] = [];
  // Each call replaces the global `fetch`, so an answer must be awaited before the next call of
  // `ask`.
  const ask = (status: number, body: unknown = {}) => {
    vi.stubGlobal("fetch", async (url: URL, { headers }: { headers: Headers }) => {
      asked.push(`${url.pathname}${url.search} ${headers.get("x-application-version")}`);
      return Response.json(body, { status });
    });
    return new RequesterPgr("a", new PgrTokenService(async () => ({})), new AbortController().signal);
  };
  expect(await ask(200, { id: 1 }).aiTextSend({})).toEqual({ id: 1 });
  expect(await ask(404).aiFormulaSend({})).toBeNull();
  await expect(ask(404).aiFormulaSend({}, { throwOnDisabled: true })).rejects.toThrow();
  await expect(ask(402).aiFormulaCancel("1")).rejects.toThrow();
  // The same status 404 that gives null for a formula gives limits with a zero time here.
  expect(await ask(404).aiTextLimits()).toEqual({ resetAt: 0 });
  expect(await ask(200, { resetAt: 7 }).aiFormulaLimits()).toEqual({ resetAt: 7 });
  const tokens = new PgrTokenService(async () => ({}));
  // The slash in the token must arrive as %2F, or it would split the path of the download address.
  tokens.applyToken({ token: "t/1" });
  expect(new RequesterPgr("a", tokens, new AbortController().signal).getSourceDownloadUrl()).toBe(
    "https://site.example/session/pgr/download/source/t%2F1?mode=ATTACHEMENT&url=a",
  );
  expect(asked[0]).toBe("/session/main/pgr/ai/text/send?url=a test");
});

test("the viewer waits for a document until the server has prepared or refused it", async () => {
  const wait = async (...statuses: (string | Error)[]) => {
    const ask = async () => {
      // The last status stays in the list and is repeated for as long as the poller asks. So a
      // single "IN_PROGRESS" ends in a timeout, and a single error in too many failures.
      const transformator = statuses.length > 1 ? statuses.shift()! : statuses[0]!;
      if (transformator instanceof Error) throw transformator;
      return { transformator };
    };
    const result = new PgrStatusPoller(ask, new AbortController().signal).waitSnapshot();
    await vi.runAllTimersAsync();
    return result;
  };
  const down = new Error("down");
  expect(await wait("IN_PROGRESS", down, "IN_PROGRESS", "READY")).toBeUndefined();
  expect(await wait("IN_PROGRESS", "FORBIDDEN")).toBe("forbidden");
  expect(await wait("BROKEN")).toBe("degraded");
  expect(await wait("IN_PROGRESS")).toBe("timeout");
  expect(await wait(down)).toBe("failures");
  // As many errors as the limit, but with an answer after each. The wait still succeeds, so only
  // failures in a row count.
  const mostlyDown = Array.from({ length: viewerPolling.failures * 2 }, (_, index) =>
    index % 2 ? "IN_PROGRESS" : down,
  );
  expect(await wait(...mostlyDown, "READY")).toBeUndefined();
});

test("the user is told that the document is being prepared until it is ready", async () => {
  let transformator = "IN_PROGRESS";
  slowOpeningNotice.enable();
  const waiting = new PgrStatusPoller(async () => ({ transformator }), new AbortController().signal).waitSnapshot();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(slowOpeningNotice.isVisible).toBe(true);
  // The poller's callback reads this variable at each request, so the next one finds the document
  // ready.
  transformator = "READY";
  await vi.runAllTimersAsync();
  expect([await waiting, slowOpeningNotice.isVisible]).toEqual([undefined, false]);
});
