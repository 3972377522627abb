/*
 * Checks the push channel against scripted connections and a fake clock, along with the URL used
 * to subscribe. `beforeEach` connects a socket whose factory records each connection it opens, and
 * the listeners collect in `heard` whatever the socket passes on. The tests then play the server:
 * they send frames through the latest connection, close it or stay silent, and look at what was
 * heard and which connections followed.
 */
import { logger } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { type PushConnection, PushSocket } from "./PushSocket.ts";
import { type PushSubscription, pushSubscribeUrl } from "./pushSubscribeUrl.ts";

const subscription: PushSubscription = { url: "wss://push.example", service: "zorvy", user: "7", sign: "s/1", ts: "9" };

it.each([
  ["/push", {}, "wss://office.example/push"],
  ["http://push.example:8080", {}, "ws://push.example:8080"],
  ["wss://push.example", {}, "wss://push.example"],
  ["ws://push.example", { sessionId: "s1", fetchHistory: true, attempt: 2, timeout: 30_000 }, "ws://push.example"],
])("the subscription URL for %s with %o", (url, more, base) => {
  const { sessionId = "withoutSessionId", fetchHistory, attempt = 0, timeout } = more as Partial<PushSubscription>;
  // The decoded value is "7:zorvy:0:1", which begins with the user and the service.
  const history = fetchHistory ? "&fetch_history=7%3Azorvy%3A0%3A1" : "";
  const limit = timeout ? `&x_request_timeout=${timeout}` : "";
  expect(pushSubscribeUrl({ ...subscription, url, ...more }, "https://office.example/edit?id=1")).toBe(
    `${base}/subscribe/websocket?service=zorvy&user=7&sign=s%2F1&ts=9&client=web&session=${sessionId}${history}` +
      `&x_request_attempt=${attempt}${limit}`,
  );
});

it("only web addresses can be subscribed to, and errors don't contain the signature", () => {
  const subscribe = (url: string) => () => pushSubscribeUrl({ ...subscription, url }, "https://office.example");
  expect(subscribe("file:///etc")).toThrow("Unexpected url file:///etc");
  // A port above 65535 makes the address unparsable. The pattern is anchored at both ends, so the
  // message can't carry the URL or its signature along.
  expect(subscribe("wss://push.example:99999")).toThrow(/^Invalid URL$/);
});

class Connection implements PushConnection {
  onmessage: PushConnection["onmessage"] = null;
  onclose: PushConnection["onclose"] = null;
  onerror: PushConnection["onerror"] = null;
  /**
   * Only records the call and doesn't trigger `onclose`, so the tests report a closed connection
   * themselves.
   */
  readonly close = vi.fn();
  readonly url: URL;

  constructor(url: string) {
    this.url = new URL(url);
  }

  say(...frames: unknown[]): void {
    // Strings are sent as they are, which allows frames with broken JSON.
    for (const frame of frames) this.onmessage?.({ data: typeof frame === "string" ? frame : JSON.stringify(frame) });
  }
}

let connections: Connection[];
let socket: PushSocket;
let heard: unknown[];
/**
 * The position stays at bundle 5 of session "s1" throughout, as nothing here advances it. Pings
 * are compared with it.
 */
const source = { subscribe: vi.fn(), cursor: { sessionId: "s1", lastBundleId: 5 } };
const last = () => connections.at(-1)!;
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

beforeEach(async () => {
  vi.useFakeTimers();
  for (const level of ["info", "warn", "error"] as const) vi.spyOn(logger, level).mockReturnValue();
  connections = [];
  heard = [];
  source.subscribe.mockReset().mockResolvedValue(subscription);
  socket = new PushSocket(source, (url) => {
    connections.push(new Connection(url));
    return last();
  });
  socket.onMissed(() => heard.push("missed"));
  socket.onContent((content) => heard.push(content));
  socket.onNotification((notification) => heard.push(notification));
  socket.connect();
  // The connection opens only after the promise from `subscribe` has resolved, so pending promises
  // must run before a test uses `last()`.
  await wait(0);
});
afterEach(() => {
  socket.destroy();
  // Must run before the real timers return. It shows that destroying the socket leaves no
  // reconnect or silence timer behind.
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("received messages are passed on, and missing bundles are reported", () => {
  const update = { type: "update", bundleId: 6, bundle: [{}], userId: 2, timeline: 1 };
  const ping = (lastBundleId: number, sessionId = "s1") => ({ operation: "ping", sessionId, lastBundleId });
  last().say({ operation: "subscribed" });
  // `splice(0)` also empties the list, so each expectation sees only what came after the previous
  // one.
  expect([socket.isConnected, heard.splice(0)]).toEqual([true, ["missed"]]);
  last().say(ping(5), { operation: "ping" }, { operation: "SESSION", message: JSON.stringify(update) });
  const content = { index: 3, status: "SAFE" };
  const notification = { operation: "ASSET_VERIFIER", message: JSON.stringify(content) };
  last().say(notification, { operation: "ASSET_VERIFIER", message: "{}" }, { operation: "NEWS", message: "{}" });
  expect(heard.splice(0)).toEqual([update, { operation: "ASSET_VERIFIER", content }]);
  // Bundle 6 is ahead of position 5 and counts as missed. The next ping has the lower number 0 but
  // names another session, which is reported too.
  last().say(ping(6));
  last().say(ping(0, "s2"));
  expect(heard.splice(0)).toEqual(["missed", "missed"]);
});

it("unreadable messages are ignored and logged", () => {
  const session = (message: string) => ({ operation: "SESSION", message });
  // The second session message is valid JSON, but its `bundleId` is a string instead of a number.
  // Only three errors are expected for the five frames.
  last().say("{", "null", session("{"), session('{"type":"update","bundleId":"6"}'), { operation: "SESSION" });
  expect(heard).toEqual([]);
  expect(vi.mocked(logger.error).mock.calls.map(([message]) => message)).toEqual([
    "Failed to parse WebSocket message",
    "Failed to parse message content",
    "Unexpected message content",
  ]);
});

it("the channel reconnects after each loss, and sends the number of attempts", async () => {
  last().say({ operation: "subscribed" });
  last().onclose!({ code: 1006 });
  expect(socket.isConnected).toBe(false);
  await wait(4999);
  expect(connections).toHaveLength(1);
  await wait(1);
  // An error frame counts as a loss even though the connection was never closed: the third
  // connection follows after 5000 ms.
  last().say({ operation: "pellixws-error", reason: 'wrong "sign"' });
  await wait(5000);
  // This makes attempt 3 fail before a connection is opened. The attempt still counts, so the wait
  // of 10,000 ms covers two delays and the next connection carries 4.
  source.subscribe.mockRejectedValueOnce(new Error("Offline"));
  last().onclose!({ code: 1000 });
  await wait(10_000);
  expect(connections.map(({ url }) => url.searchParams.get("x_request_attempt"))).toEqual(["0", "1", "2", "4"]);
  last().say({ operation: "subscribed" });
  last().onclose!({ code: 1006 });
  // Connecting by hand skips the delay. The attempt is 1 again, because the subscription before
  // this loss restarted the count.
  socket.connect();
  await wait(0);
  expect(last().url.searchParams.get("x_request_attempt")).toBe("1");
  expect(connections).toHaveLength(5);
});

it("a silent connection is treated as lost", async () => {
  last().say({ operation: "subscribed" });
  // The ping at 29,000 ms restarts the limit of 30,000 ms. The connection therefore survives until
  // 58,999 and is given up at 59,000.
  await wait(29_000);
  last().say({ operation: "ping" });
  await wait(29_999);
  expect(socket.isConnected).toBe(true);
  await wait(1);
  expect([socket.isConnected, last().close.mock.calls.length]).toEqual([false, 1]);
  await wait(5000);
  expect(connections).toHaveLength(2);
});

it("the channel stays closed after disconnecting, even during a connection attempt", async () => {
  const late = withResolvers<PushSubscription>();
  socket.disconnect();
  source.subscribe.mockReturnValue(late.promise);
  socket.connect();
  socket.disconnect();
  // The subscription arrives after the second disconnect and must not open a connection. The one
  // that is counted comes from `beforeEach`.
  late.resolve(subscription);
  await wait(60_000);
  expect(connections).toHaveLength(1);
});
