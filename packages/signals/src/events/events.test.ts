/*
 * Covers the events, the emitter, `waitForEvent` and the hold buffer by recording what arrives and
 * comparing it with the full expected sequence. The tests concentrate on when a subscription ends:
 * with its scope, by its own function, after one value, by an abort or by a timeout. Those that
 * depend on time use fake timers, which they advance by hand.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { logger } from "../logging/Logger.ts";
import { UnsubscriberScope } from "../scopes/UnsubscriberScope.ts";
import { service } from "../services/service.ts";
import { analyticsHoldBuffer } from "./analyticsHoldBuffer.ts";
import { EventEmitter } from "./EventEmitter.ts";
import { event } from "./event.ts";
import { waitForEvent } from "./waitForEvent.ts";

describe("event", () => {
  it("notifies its listeners until their scope ends", () => {
    const source = event<number>();
    const seen: number[] = [];
    const owner = new UnsubscriberScope();
    owner.run(() => source((value) => seen.push(value)));
    // Subscribed outside `owner`, so it still receives 2 after that scope has ended, and is
    // removed only by `stop`.
    const stop = source((value) => seen.push(-value));
    source.fire(1);
    owner.unsubscribeAll();
    source.fire(2);
    stop();
    source.fire(3);
    expect(seen).toEqual([1, -1, -2]);
  });

  it.each([
    ["itself", (source: ReturnType<typeof event<number>>) => source],
    ["a filtered form", (source: ReturnType<typeof event<number>>) => source.filter((value) => value > 0)],
    ["a mapped form", (source: ReturnType<typeof event<number>>) => source.map((value) => value)],
  ])("gives %s only one value with `once`, also as the only listener", (_name, form) => {
    const source = event<number>();
    const seen: number[] = [];
    form(source).once((value) => {
      seen.push(value);
      // Fires again from inside the listener. `once` has to unsubscribe before it calls the
      // listener; otherwise this would call it again with 2, then 3, without end.
      source.fire(value + 1);
    });
    source.fire(1);
    expect(seen).toEqual([1]);
  });

  it("listens to its source only while a derived event has listeners", () => {
    const stop = vi.fn();
    const connector = vi.fn(() => stop);
    const derived = event<number>(connector)
      .map((value) => value * 2)
      .filter((value) => value > 2);
    const first = new UnsubscriberScope();
    const seen: number[] = [];
    first.run(() => derived(() => {}));
    const end = derived((value) => seen.push(value));
    // The mock is declared without parameters, so a cast is needed to reach the listener that the
    // derived events passed to it. Calling that listener plays the part of the source.
    const [[listener]] = connector.mock.calls as unknown as [[(value: number) => void]];
    first.unsubscribeAll();
    listener(1);
    listener(2);
    // Two listeners share one connection, and the end of the first one's scope doesn't stop it.
    // The value 1 becomes 2 and is filtered out; 2 becomes 4 and passes.
    expect([connector.mock.calls.length, stop.mock.calls.length, seen]).toEqual([1, 0, [4]]);
    end();
    expect(stop).toHaveBeenCalledOnce();
  });

  it("forwards the values of a connected source", () => {
    const [source, target] = [event<string>(), event<string>()];
    const seen: string[] = [];
    target((value) => seen.push(value));
    const disconnect = target.connect(source);
    source.fire("a");
    disconnect();
    source.fire("b");
    expect(seen).toEqual(["a"]);
  });
});

it("an emitter notifies only the listeners of the emitted event", () => {
  const emitter = new EventEmitter<{ open: [path: string, page: number]; close: [] }>();
  const seen: unknown[] = [];
  emitter.on("open", (path, page) => seen.push([path, page]));
  emitter.once("open", (path) => seen.push(path));
  const end = emitter.subscribe("close", () => seen.push("closed"));
  emitter.emit("open", "a", 1);
  emitter.emit("close");
  end();
  emitter.emit("close");
  emitter.emit("open", "b", 2);
  // The `once` listener sees "a" but not "b", and the second `close` comes after `end`, so it adds
  // nothing.
  expect(seen).toEqual([["a", 1], "a", "closed", ["b", 2]]);
});

describe("events and timers", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => {
    vi.useRealTimers();
    service.destroy();
  });

  it("waitForEvent ends with the event, an abort or the timeout", async () => {
    const target = new EventTarget();
    const onAbort = vi.fn();
    const controller = new AbortController();
    // The second wait is aborted after 10 ms, before its own timeout of 20 ms; the third runs into
    // its timeout at 10 ms.
    const outcomes = [
      waitForEvent(target, "ready"),
      waitForEvent(target, "other", { signal: controller.signal, onAbort, timeout: 20 }),
      waitForEvent(target, "other", { timeout: 10 }),
    ];
    target.dispatchEvent(new Event("ready"));
    vi.advanceTimersByTime(10);
    controller.abort();
    // This signal is already aborted, so the wait ends at once without listening to the target.
    outcomes.push(waitForEvent(target, "ready", { signal: controller.signal, onAbort }));
    expect(await Promise.all(outcomes)).toEqual(["event", "aborted", "timeout", "aborted"]);
    // `onAbort` belongs to the second and fourth waits. No timer may remain, although the one for
    // 20 ms never fired.
    expect([onAbort.mock.calls.length, vi.getTimerCount()]).toEqual([2, 0]);
  });

  it("analytics calls are delayed until release, overflow or the timeout", () => {
    const warn = vi.fn();
    service.mock(logger, { warn });
    const sent: number[] = [];
    const buffer = analyticsHoldBuffer((value: number) => sent.push(value), { maxPending: 2, timeoutMs: 100 });
    const release = buffer.hold();
    buffer.push(1);
    expect(sent).toEqual([]);
    release();
    buffer.hold();
    // 2 and 3 fill the buffer. 4 no longer fits, so the held calls are sent first and 4 follows
    // directly, which keeps the order and ends the hold.
    for (const value of [2, 3, 4]) buffer.push(value);
    expect(sent).toEqual([1, 2, 3, 4]);
    buffer.hold();
    buffer.push(5);
    // Reaches the timeout, which sends 5 and ends the hold, so 6 goes straight to the sink.
    vi.advanceTimersByTime(100);
    buffer.push(6);
    expect(sent).toEqual([1, 2, 3, 4, 5, 6]);
    // Only the overflow and the timeout are logged; the first hold was released by its caller and
    // leaves no warning.
    expect(warn.mock.calls).toEqual([
      ["Tallyo hold buffer overflow, flushing buffered events", "common"],
      ["Tallyo hold timed out, flushing buffered events", "common"],
    ]);
  });
});
