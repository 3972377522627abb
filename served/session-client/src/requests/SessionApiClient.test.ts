/*
 * Exercises the client through its public methods, with a fake `fetch` in place of the network.
 * `clientFor` builds a client that records its requests and plays back prepared answers, `answer`
 * makes those, and `failureOf` turns an expected rejection into a value to compare. The groups
 * cover what is sent, how failures are classified, when refused requests are repeated, and how
 * bodies are read. The last test calls `gzipJsonBody` directly.
 */
import { logger } from "@zorvy/signals";
import { Window } from "happy-dom";
import { afterEach, describe, expect, it, vi } from "vitest";
import {
  AbortError,
  ClientNetworkError,
  type NetworkError,
  PersistentNetworkError,
  TransientNetworkError,
} from "../errors/NetworkError.ts";
import { gzipJsonBody } from "../http/gzipJsonBody.ts";
import { parseTraceParent } from "../http/TraceContext.ts";
import type { SessionClientOptions } from "./RequestSender.ts";
import { createSessionApiClient } from "./SessionApiClient.ts";
import { tokenExpiryMiddleware } from "./tokenExpiryMiddleware.ts";

/**
 * Serves as `baseUrl` and, in the trace test, as the origin of the web page.
 */
const ORIGIN = "https://office.example";

// Tests replace timers, globals such as `location`, and methods of the shared logger, which would
// otherwise leak into the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Returns a client whose requests get these responses in turn. The last response is repeated. */
function clientFor(answers: (() => Response)[], options: Partial<SessionClientOptions> = {}) {
  const requests: Request[] = [];
  const customFetch: typeof fetch = async (input, init) => {
    // Recorded before the answer is made, so requests whose answer throws are counted too.
    // `Request` also normalizes the address and the headers.
    requests.push(new Request(input, init));
    // With two answers, the third request gets index min(3, 2) - 1 = 1, the last one again.
    return answers[Math.min(requests.length, answers.length) - 1]!();
  };
  const client = createSessionApiClient({ baseUrl: ORIGIN, customFetch, tokenProvider: () => "secret", ...options });
  return { requests, session: client.session };
}

/**
 * Returns a function rather than a response, because a body can be read only once and an answer
 * may be used repeatedly.
 */
const answer =
  (status: number, body: unknown = {}, headers?: Record<string, string>) =>
  () =>
    Response.json(body, { status, headers });
/**
 * If the promise is fulfilled, the test fails: the error from `expect.unreachable` isn't caught by
 * the second handler of the same `then`.
 */
const failureOf = (promise: Promise<unknown>) =>
  promise.then(
    () => expect.unreachable(),
    (error: NetworkError) => error,
  );

describe("requests", () => {
  it("have the token, the additional headers, and a body or query", async () => {
    const { session, requests } = clientFor([answer(200)], { headersProvider: () => ({ "x-version": "1.2.0" }) });
    await session.putUserSettings("docs/a", "zoom", { percent: 90 });
    // The undefined `page` has to be missing from the query, rather than appear as the text
    // "undefined".
    await session.export("docs/a", { format: "pdf", page: undefined }, { pages: [1] });
    // The array keeps its brackets in the query: `[1,2]` is encoded as `%5B1%2C2%5D`.
    await session.downloadSnapshotFile("docs/a", { name: "chunk0.json", range: [1, 2] });
    // The arguments are in a different order than in the address, where the document's path
    // precedes `abc`.
    await session.directDownloadExport("abc", "docs/a", { name: "Отчёт" });
    const sent = requests.map(async (request) => [request.method, request.url, await request.text()]);
    expect(await Promise.all(sent)).toEqual([
      ["PUT", `${ORIGIN}/session/main/docs/a/user/settings/zoom`, '{"percent":90}'],
      ["POST", `${ORIGIN}/session/main/docs/a/export?format=pdf`, '{"pages":[1]}'],
      ["GET", `${ORIGIN}/session/main/docs/a/snapshot/download?name=chunk0.json&range=%5B1%2C2%5D`, ""],
      ["GET", `${ORIGIN}/session/main/docs/a/export/download/abc?name=%D0%9E%D1%82%D1%87%D1%91%D1%82`, ""],
    ]);
    for (const { headers } of requests) {
      expect([headers.get("authorization"), headers.get("x-version")]).toEqual(["Bearer secret", "1.2.0"]);
    }
  });

  it("can't leave their route, whatever the request path contains", async () => {
    const { session, requests } = clientFor([answer(200)]);
    // Slashes in the request path separate segments and are kept. In the name of the setting they
    // are encoded, so that `../../close` stays a single segment.
    await session.getUserSettings("docs/Смета?x=1#y", "../../close");
    // URL parsing treats a backslash like a slash and `%2e%2e` like `..`, so both have to be
    // encoded. The lone surrogate, on which `encodeURIComponent` would throw, becomes the
    // replacement character `%EF%BF%BD`.
    await session.ping("a\\..\\..\\b/%2e%2e/\ud800");
    expect(requests.map(({ url }) => new URL(url).pathname)).toEqual([
      "/session/main/docs/%D0%A1%D0%BC%D0%B5%D1%82%D0%B0%3Fx%3D1%23y/user/settings/..%2F..%2Fclose",
      "/session/main/a%5C..%5C..%5Cb/%252e%252e/%EF%BF%BD/ping",
    ]);
    // Encoding can't help with segments that consist of dots, because URL parsing resolves them
    // even when they are encoded. Such calls are rejected, as is an empty path.
    for (const path of ["..", "docs/../../auth", "docs/.", ""]) {
      expect(await failureOf(session.ping(path))).toBeInstanceOf(PersistentNetworkError);
    }
    expect(await failureOf(session.getUserSettings("docs", ".."))).toBeInstanceOf(PersistentNetworkError);
    // Only the first two calls were sent. The rejected ones never reached `fetch`.
    expect(requests).toHaveLength(2);
  });

  it("have trace headers only for the web page's own origin", async () => {
    // Provokes a failure, because the error exposes the trace context of its request.
    const traceOf = async (page: string, options?: Partial<SessionClientOptions>) => {
      vi.stubGlobal("location", { origin: page });
      const { session, requests } = clientFor([answer(500)], options);
      const { traceContext } = await failureOf(session.ping("a"));
      // The error must name the same trace that the server received. For an untraced request, both
      // sides are `undefined`.
      expect(parseTraceParent(requests[0]!.headers.get("traceparent") ?? "")).toEqual(traceContext);
      return traceContext;
    };
    expect(await traceOf(ORIGIN)).toMatchObject({ flags: "01" });
    expect(await traceOf("https://elsewhere.example")).toBeUndefined();
    expect(await traceOf(ORIGIN, { tracing: false })).toBeUndefined();
    // With tracing off, the context can only come from the `traceparent` header of the response.
    const foreign = async (traceparent: string) =>
      (await failureOf(clientFor([answer(500, {}, { traceparent })], { tracing: false }).session.ping("a")))
        .traceContext;
    // A trace ID has 32 hexadecimal digits and a span ID has 16.
    const [traceId, spanId] = ["a1".repeat(16), "b2".repeat(8)];
    expect(await foreign(`00-${traceId}-${spanId}-00`)).toEqual({ traceId, spanId, flags: "00" });
    // The Trace Context standard declares a trace ID of zeros invalid, so the header is ignored.
    expect(await foreign(`00-${"0".repeat(32)}-${spanId}-01`)).toBeUndefined();
  });
});

describe("failures", () => {
  // The body can matter as well as the status: a 401 is transient unless `persistentError` is
  // true, and the two 409 rows differ only in that field. The 429 fails at once here, because no
  // header says how long to wait.
  it.each([
    [400, {}, ClientNetworkError],
    [401, {}, TransientNetworkError],
    [401, { persistentError: true }, PersistentNetworkError],
    [403, {}, PersistentNetworkError],
    [404, {}, PersistentNetworkError],
    [409, { persistentError: false }, TransientNetworkError],
    [409, { persistentError: true }, PersistentNetworkError],
    [413, {}, ClientNetworkError],
    [423, {}, PersistentNetworkError],
    [429, {}, ClientNetworkError],
    [499, {}, PersistentNetworkError],
    [500, {}, TransientNetworkError],
    [504, {}, TransientNetworkError],
  ])("with status %i and body %o have a class that tells whether to retry", async (status, body, errorClass) => {
    const error = await failureOf(clientFor([answer(status, body)]).session.ping("a"));
    // Comparing constructors checks the exact class, whereas `toBeInstanceOf` would also accept a
    // subclass.
    expect([error.constructor, error.status, error.body]).toEqual([errorClass, status, body]);
  });

  it("without a response can be retried, but aborted requests can't", async () => {
    const offline = () => {
      throw new TypeError("Failed to fetch");
    };
    // Failures without a response get the status 499.
    expect(await failureOf(clientFor([offline]).session.ping("a"))).toMatchObject({
      constructor: TransientNetworkError,
      status: 499,
    });
    const all = new AbortController();
    // The long `retry-after` keeps the second call waiting between two requests, which is where
    // the abort has to reach it.
    const { session } = clientFor([answer(429, {}, { "retry-after": "30" })], { globalSignal: () => all.signal });
    // Aborted before the call starts, so the client must reject without waiting. The reason
    // becomes the `cause`.
    const one = AbortSignal.abort("closed");
    expect(await failureOf(session.ping("a", { signal: one }))).toMatchObject({
      constructor: AbortError,
      cause: "closed",
    });
    const waiting = failureOf(session.ping("a"));
    // The timer lets the call get as far as its wait before the abort. If the wait ignored the
    // signal, it would last 30 seconds.
    setTimeout(() => all.abort("over"));
    expect(await waiting).toMatchObject({ constructor: AbortError, status: 499, cause: "over" });
  });

  it("are reported for tokens in their last hour, according to the server's clock", async () => {
    const expiry = Date.UTC(2030, 0, 1, 12);
    // Turns both outcomes into text, so that each case is a single comparison. The server answers
    // 200 each time, so a 401 can only come from the middleware.
    const ask = async (getExpiry: () => number | undefined, date?: string) => {
      const headers = date ? { date } : undefined;
      const options = { responseMiddlewares: [tokenExpiryMiddleware(getExpiry)] };
      return clientFor([answer(200, {}, headers)], options)
        .session.ping("a")
        .then(
          () => "passed",
          ({ status, message }: NetworkError) => `${status} ${message}`,
        );
    };
    // The token expires at 12:00:00. At 10:59:59 it has more than an hour left, and at 11:00:01
    // only 59 minutes and 59 seconds.
    expect(await ask(() => expiry, "Tue, 01 Jan 2030 10:59:59 GMT")).toBe("passed");
    expect(await ask(() => expiry, "Tue, 01 Jan 2030 11:00:01 GMT")).toBe("401 Token expired");
    // Without a readable `date` header the server's time is unknown, and the response passes.
    expect(await ask(() => expiry, "some day")).toBe("passed");
    expect(await ask(() => expiry)).toBe("passed");
    // An expiry of 0 counts as not set and fails even without a date.
    expect(await ask(() => 0)).toBe("401 Token expiration is not set");
  });
});

describe("refused requests", () => {
  // The clock is fixed because some headers contain a point in time. It is a whole second, since
  // `toUTCString` drops milliseconds.
  const NOW = Date.UTC(2026, 11, 27);
  // The third column is the expected wait, or `undefined` if the request isn't repeated. 120
  // seconds are capped at 60, and a negative value means no wait. `ratelimit-reset` may be a time
  // or a duration: the current time plus 10 gives 10 seconds, and 30 gives 30. An unreadable
  // `retry-after` gives one second, and a blank one does so even though `ratelimit-reset` says 9.
  it.each([
    [429, { "retry-after": "5" }, 5000],
    [429, { "retry-after": "120" }, 60_000],
    [429, {}, undefined],
    [500, { "retry-after": "5" }, undefined],
    [503, { "ratelimit-reset": String(NOW / 1000 + 10) }, 10_000],
    [503, { "ratelimit-reset": "30" }, 30_000],
    [503, { "x-ratelimit-retry-after": "-3" }, 0],
    [429, { "retry-after": new Date(NOW + 7000).toUTCString() }, 7000],
    [429, { "retry-after": "soon" }, 1000],
    [429, { "retry-after": " ", "ratelimit-reset": "9" }, 1000],
  ])("with status %i and headers %o are repeated after %s ms", async (status, headers, delay) => {
    vi.useFakeTimers({ now: NOW });
    const { session, requests } = clientFor([answer(status, {}, headers), answer(200, { ok: true })]);
    // Yields the status on failure, so the rows without a repeat can be compared in the same way.
    const result = session.ping("a").catch((error) => error.status);
    // One millisecond before the end of the wait, the second request must not have been sent. Rows
    // with a delay of 0 or `undefined` have no such moment.
    if (delay) {
      await vi.advanceTimersByTimeAsync(delay - 1);
      expect(requests).toHaveLength(1);
    }
    await vi.advanceTimersByTimeAsync(1);
    expect(await result).toEqual(delay === undefined ? status : { ok: true });
  });

  it("are repeated at most twice", async () => {
    vi.useFakeTimers();
    const { session, requests } = clientFor([answer(429, {}, { "retry-after": "1" })]);
    // The handlers are attached before the timers run, because the rejection happens during that
    // run and would otherwise be reported as unhandled.
    const failure = failureOf(session.ping("a"));
    await vi.runAllTimersAsync();
    expect((await failure).status).toBe(429);
    // The first request and two repeats.
    expect(requests).toHaveLength(3);
  });
});

describe("responses", () => {
  // Returns the parsed value along with what was logged meanwhile. Both log levels write to the
  // same list, reduced to the message and its additional data.
  const read = async (body: string, type: string) => {
    const lines: unknown[] = [];
    for (const level of ["warn", "error"] as const) {
      vi.spyOn(logger, level).mockImplementation((message, _, options) => lines.push([message, options?.additional]));
    }
    const response = () => new Response(body, { headers: { "content-type": type } });
    return { value: await clientFor([response]).session.getAllUserSettings("a"), lines };
  };

  it("are parsed whatever their content type is, and logged without tokens", async () => {
    expect(await read("", "application/json")).toEqual({ value: undefined, lines: [] });
    expect(await read('{"users":[]}', "application/problem+json")).toEqual({ value: { users: [] }, lines: [] });
    // A wrong content type only causes a warning. The caller gets the real token, while the
    // preview in the log has it replaced.
    expect(await read('{"token":"secret"}', "text/plain")).toEqual({
      value: { token: "secret" },
      lines: [["JSON response with non-JSON content-type", { contentType: "text/plain", preview: '{"token":"…"}' }]],
    });
    // Truncated JSON doesn't reject the call. It yields `undefined` and is logged.
    expect(await read('{"users":', "application/json")).toMatchObject({
      value: undefined,
      lines: [["Error during parsing response json", { preview: '{"users":' }]],
    });
  });

  it("with an HTML page of a gateway are described in the log", async () => {
    // Node has no `DOMParser`, so the one from happy-dom stands in for the browser's.
    vi.stubGlobal("DOMParser", new Window().DOMParser);
    const page = "<html><head><title> Bad gateway </title></head><body><p>Try\n  again</p></body></html>";
    // The title is trimmed, and the line break and spaces within the body are collapsed into one
    // space.
    expect(await read(page, "text/html")).toMatchObject({
      value: undefined,
      lines: [["Non-json response detected", { htmlTitle: "Bad gateway", htmlBodyPreview: "Try again" }]],
    });
  });

  it("with malformed data are rejected", async () => {
    const error = vi.spyOn(logger, "error").mockReturnValue();
    const { session } = clientFor([answer(200, { bundles: [{ id: 1, bundle: { text: "private" } }] })]);
    expect(await failureOf(session.getBundles("a", { startingBundleId: 1, count: 9 }))).toMatchObject({
      constructor: PersistentNetworkError,
      status: 499,
    });
    // The log gets the route with its placeholder instead of the document's path, and the position
    // of the mismatch instead of the text "private".
    const additional = { route: "/session/main/{requestPath}/bundles", places: ["bundles.0.bundle"] };
    expect(error.mock.calls[0]![2]).toEqual({ additional });
  });
});

it("compressing a large body preserves its content", async () => {
  // The Cyrillic letters take two bytes each in UTF-8 and the emoji four, so cutting the text in
  // the middle of a character would show as a difference.
  const bundle = Array.from({ length: 5000 }, (_, index) => ({ t: "ia", text: "Смета 😀\n", index, gone: undefined }));
  for (const value of [bundle, [], { a: undefined, b: [undefined] }]) {
    const packed = await gzipJsonBody(value);
    const text = await new Response(packed.stream().pipeThrough(new DecompressionStream("gzip"))).text();
    // Undefined values are expected as `null`, where plain `JSON.stringify` would drop such
    // properties: `{ a: undefined, b: [undefined] }` becomes `{"a":null,"b":[null]}`.
    expect(text).toBe(JSON.stringify(value, (_, item) => item ?? null));
  }
});
