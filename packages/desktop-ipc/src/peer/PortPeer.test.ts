/*
 * Exercises two peers that talk over real message channels within one process. Tests create
 * adapters on either side, register handlers and ask, before or after `connect`, as early requests
 * wait for a port. Where a test needs malformed messages or a silent other end, it holds that end
 * of the channel itself instead of using the page peer. Fresh peers are made for each test and
 * destroyed afterwards.
 */
import { err, ok } from "@zorvy/utils";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import type { Port } from "../ports/Port.ts";
import { BinaryTransfer } from "../transfer/BinaryTransfer.ts";
import { ChannelTimeoutError } from "./ChannelTimeoutError.ts";
import { ChannelClosedError, PortPeer } from "./PortPeer.ts";

let main: PortPeer;
let page: PortPeer;

/** Connects the two peers with a new channel, as when a page loads. */
function connect(): void {
  // Can be called again within a test: the peers stay the same and only get a new channel, so
  // their adapters and handlers carry over.
  const { port1, port2 } = new MessageChannel();
  main.attach(new MessageChannelPort(port1));
  page.attach(new MessageChannelPort(port2));
}

/** Attaches the main peer to a port that the test itself controls. */
function connectByHand(): { port: Port; transfer: BinaryTransfer; closed: Promise<void> } {
  const { port1, port2 } = new MessageChannel();
  main.attach(new MessageChannelPort(port1));
  const port = new MessageChannelPort(port2);
  // Uses the same "rpc" argument as `PortLink`, so the peer can read what the test sends.
  const transfer = new BinaryTransfer((frame) => port.postMessage(frame), undefined, "rpc");
  // Resolves once the main peer has closed its end, which is how the tests see that it dropped the
  // port.
  const closed = new Promise<void>((resolve) => port.on("close", resolve));
  port.on("message", (frame) => transfer.accept(frame));
  port.start();
  return { port, transfer, closed };
}

beforeEach(() => {
  // The 7 reappears as `winID` in the errors that are checked below.
  main = new PortPeer(7);
  page = new PortPeer();
});
afterEach(() => {
  // Restored here and not in the tests, so that a failing test can't leave fake timers behind.
  vi.useRealTimers();
  main.destroy();
  page.destroy();
});

describe("PortPeer", () => {
  it("sends several requests at a time in both directions", async () => {
    const mainSide = main.createAdapter();
    const pageSide = page.createAdapter();
    mainSide.handle("slow", async (payload) => {
      // Asks the page while the page still waits for "slow". If a pending request blocked its
      // side, this would never finish.
      const answer = await mainSide.ask("page", payload);
      return answer;
    });
    mainSide.handle("fast", () => ok("fast"));
    mainSide.handle("throws", () => {
      // A thrown string, not an `Error`: the string itself becomes the reason of the failure.
      throw "no such thing";
    });
    pageSide.handle("page", (payload) => ok({ seen: payload }));
    const early = pageSide.ask("fast", undefined);
    connect();
    // The bytes cross the channel four times: in both requests, then in both responses.
    expect(await Promise.all([pageSide.ask("slow", new Uint8Array(100_000)), early])).toEqual([
      ok({ seen: new Uint8Array(100_000) }),
      ok("fast"),
    ]);
    expect(await pageSide.ask("throws", 1)).toEqual(err("no such thing"));
    expect(await pageSide.ask("unknown", 1)).toEqual(err("IPC operation is unavailable"));
  });

  it("fails only the message that can't be encoded", async () => {
    const mainSide = main.createAdapter();
    const pageSide = page.createAdapter();
    // Fails only when the encoder reads the property, not when the object is passed on.
    const unreadable = {
      get value(): never {
        throw new Error("unreadable");
      },
    };
    // "bad" moves the encoding failure to the response, so both directions are covered.
    mainSide.handle("echo", (payload) => ok(payload === "bad" ? unreadable : payload));
    connect();
    const pending = pageSide.ask("echo", "good");
    expect(await pageSide.ask("echo", unreadable)).toEqual(err("Cannot encode binary message"));
    expect(await pageSide.ask("echo", "bad")).toEqual(err("Cannot encode binary message"));
    expect(await pending).toEqual(ok("good"));
    // The link must still work after both failures.
    expect(await pageSide.ask("echo", "again")).toEqual(ok("again"));
  });

  it("keeps requests until their announced handler is registered", async () => {
    const pageSide = page.createAdapter({ deferredHandlers: ["save", "never"] });
    const mainSide = main.createAdapter();
    connect();
    const save = mainSide.ask("save", 1);
    const never = mainSide.ask("never", 1);
    // Messages keep their order, so once this one is answered, the two requests above have reached
    // the page and are waiting there.
    await mainSide.ask("unknown", 1);
    // Announcing an endpoint reserves it: another adapter can neither handle it nor announce it,
    // even before the handler exists.
    expect(() => page.createAdapter().handle("save", () => ok())).toThrow("IPC handler already registered");
    expect(() => page.createAdapter({ deferredHandlers: ["save"] })).toThrow("IPC handler already registered");
    pageSide.handle("save", (payload) => ok(payload));
    expect(await save).toEqual(ok(1));
    expect(() => pageSide.handle("save", () => ok())).toThrow("IPC handler already registered");
    // "never" is still waiting at this point. Destroying its adapter has to answer it, or the
    // caller would hang.
    pageSide.destroy();
    expect(await never).toEqual(err("IPC operation is unavailable"));
  });

  it("drops state changes until the other side has requested the state on this port", async () => {
    const mainSide = main.createAdapter({ stateSnapshotRequests: { changed: "get" } });
    mainSide.handle("get", () => ok("state"));
    const pageSide = page.createAdapter();
    const pushed: unknown[] = [];
    pageSide.handle("changed", (payload) => {
      pushed.push(payload);
      return ok("seen");
    });
    connect();
    // A dropped change resolves to `ok()` without a payload, whereas a delivered one returns the
    // handler's "seen".
    expect(await mainSide.ask("changed", 1)).toEqual(ok());
    await pageSide.ask("get", undefined);
    expect(await mainSide.ask("changed", 2)).toEqual(ok("seen"));
    main.disconnect("navigation");
    // The page learns of the closed port asynchronously. When this request fails, it's ready for
    // the next channel.
    await expect.poll(() => pageSide.ask("get", 0).catch((error) => error.name)).toBe("ChannelClosedError");
    connect();
    // The earlier "get" counted for the old port only, so change 3 is dropped like change 1.
    expect(await mainSide.ask("changed", 3)).toEqual(ok());
    expect(pushed).toEqual([2]);
  });

  it("rejects requests after a close, and queues them after a navigation", async () => {
    const mainSide = main.createAdapter();
    page.createAdapter().handle("echo", (payload) => ok(payload));
    connect();
    // Nothing handles "silent", but `disconnect` follows in the same turn, before the page could
    // answer that it's unavailable.
    const pending = mainSide.ask("silent", 1).catch((error) => error);
    main.disconnect();
    const error = await pending;
    expect(error).toBeInstanceOf(ChannelClosedError);
    expect(String(error)).toBe("ChannelClosedError: IPC channel silent closed before window 7 answered");
    await expect(mainSide.ask("echo", 1)).rejects.toThrow(ChannelClosedError);
    // Changes how later requests are treated: the one above was rejected at once, the next one
    // waits for a port.
    main.disconnect("navigation");
    const waiting = mainSide.ask("echo", 2);
    page.disconnect();
    connect();
    expect(await waiting).toEqual(ok(2));
  });

  it("rejects a request after the endpoint's time limit", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const mainSide = main.createAdapter({
      requestTimeouts: { asset: 60_000 },
      askTimeoutMs: 10_000,
      stateSnapshotRequests: {},
    });
    connect();
    // "asset" has its own limit of 60,000 ms, while "other" falls back to `askTimeoutMs`, 10,000
    // ms.
    const limits = ["asset", "other"].map((endpoint) => mainSide.ask(endpoint, 1).catch((error) => error));
    // Announced but never registered, so the page leaves both requests unanswered. This must
    // happen before they arrive, or they would fail as unavailable.
    page.createAdapter({ deferredHandlers: ["asset", "other"] });
    vi.advanceTimersByTime(10_000);
    const timeout = await limits[1];
    expect(timeout).toBeInstanceOf(ChannelTimeoutError);
    expect(timeout.additional).toEqual({ eventName: "other", winID: 7, timeoutMs: 10_000 });
    // Together with the first step this makes 60,000 ms, exactly the limit of "asset".
    vi.advanceTimersByTime(50_000);
    expect((await limits[0]).additional.timeoutMs).toBe(60_000);
  });

  it("drops a port whose other end doesn't accept a message within two minutes", async () => {
    // `setImmediate` has to stay real, because the test waits for it below.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    const { port1, port2 } = new MessageChannel();
    main.attach(new MessageChannelPort(port1));
    const closed = new Promise((resolve) => port2.addEventListener("close", resolve));
    port2.start();
    // This adapter has no time limits, so only the limit for sending in `PortLink` can end the
    // request.
    const pending = main.createAdapter().ask("save", new Uint8Array(70_000));
    // Sending starts in a promise callback. Its timer must exist before the clock is advanced, or
    // it would miss the two minutes.
    await new Promise(setImmediate);
    vi.advanceTimersByTime(120_000);
    await expect(pending).rejects.toThrow(ChannelClosedError);
    await closed;
  });

  // In the row with two ids, the first message is valid and only the repeated 1 breaks the rule.
  it.each<[name: string, messages: unknown[]]>([
    ["a message that isn't a record", [5]],
    ["an id that doesn't increase", [1, 1].map((id) => ({ kind: "request", id, endpoint: "a" }))],
    ["an id below one", [{ kind: "request", id: 0, endpoint: "a" }]],
    ["an unknown kind", [{ kind: "event", id: 1, endpoint: "a" }]],
    ["no endpoint", [{ kind: "request", id: 1 }]],
    ["a response without a result", [{ kind: "response", id: 1, payload: null }]],
  ])("drops a port that sends %s", async (_, messages) => {
    const { transfer, closed } = connectByHand();
    // Still pending when the messages arrive, so its rejection shows that the whole port was given
    // up, not just one message.
    const pending = main.createAdapter().ask("save", 1);
    for (const message of messages) await transfer.send(message);
    await expect(pending).rejects.toThrow(ChannelClosedError);
    await closed;
  });

  it("ignores a response that no request is waiting for", async () => {
    const { transfer } = connectByHand();
    await transfer.send({ kind: "response", id: 9, payload: ok() });
    const pending = main.createAdapter().ask("save", 1);
    // The first request of a new peer has the id 1. The stray response with 9 must not have
    // disturbed that.
    await transfer.send({ kind: "response", id: 1, payload: ok("saved") });
    expect(await pending).toEqual(ok("saved"));
  });

  it("fails the pending requests of a destroyed adapter in both directions", async () => {
    const table = main.createAdapter();
    const other = main.createAdapter();
    const pageSide = page.createAdapter({ deferredHandlers: ["late"] });
    // Replaced when the handler of "work" runs, so the test decides when that handler finishes.
    let finish = () => {};
    table.handle("work", () => new Promise((resolve) => (finish = () => resolve(ok()))));
    connect();
    const work = pageSide.ask("work", 1);
    const asked = table.ask("late", 1);
    const kept = other.ask("late", 2);
    asked.catch(() => {});
    // By the time this is answered, "work" has reached its handler and both "late" requests are
    // waiting at the page.
    await pageSide.ask("unknown", 1);
    table.destroy();
    table.destroy();
    // The handler finishes after its adapter is gone. Its `ok()` must not replace the failure that
    // "work" gets.
    finish();
    await expect(asked).rejects.toThrow(ChannelClosedError);
    await expect(table.ask("late", 1)).rejects.toThrow(ChannelClosedError);
    expect(await work).toEqual(err("IPC handler was disposed"));
    // Both requests went to the same endpoint, but the one from `other` must survive the end of
    // `table`.
    pageSide.handle("late", (payload) => ok(payload));
    expect(await kept).toEqual(ok(2));
  });
});
