/*
 * Tests how lines are formatted, batched and sent, with a stubbed `fetch` and a clock that starts
 * at 7, which is why the expected lines end with cts=7.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { CounterLineQueue, formatCounterLine } from "./CounterLineQueue.ts";

const fetch = vi.fn(async (_address: string, _options: RequestInit) => {});

beforeEach(() => {
  vi.useFakeTimers({ now: 7 });
  vi.stubGlobal("fetch", fetch);
  fetch.mockClear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("the fields of a line are escaped", () => {
  // Zero is kept, while the empty string and `undefined` are omitted. The cut emoji is a lone
  // surrogate, which becomes the replacement character, encoded as %EF%BF%BD.
  const fields = { "-msg": "a,b=*/я", "-service": "", "-stack": undefined, "-ts": 0, "-cut": "😀".slice(0, 1) };
  expect(formatCounterLine("690.2354", fields)).toBe(
    "/path=690.2354/vars=-msg=a%2Cb%3D%2A%2F%D1%8F,-ts=0,-cut=%EF%BF%BD/cts=7/*",
  );
  expect(formatCounterLine("1", {})).toBe("/path=1/cts=7/*");
});

it("42 lines are sent immediately, and fewer after a pause", () => {
  const queue = new CounterLineQueue("https://counter.example");
  for (let line = 0; line < 43; line++) {
    // Each push restarts the 15 ms pause, so steps of 14 ms never let it run out. The 42nd line
    // triggers sending, and the 43rd waits for the timer.
    vi.advanceTimersByTime(14);
    queue.push(`${line}`);
  }
  const sizes = () => fetch.mock.calls.map(([, { body }]) => `${body}`.split("\r\n").length);
  expect(sizes()).toEqual([42]);
  vi.advanceTimersByTime(15);
  expect(sizes()).toEqual([42, 1]);
});

it("requests continue after the web page is closed, within the limit of the browser", async () => {
  const queue = new CounterLineQueue("https://counter.example");
  const send = () => {
    queue.push("a".repeat(40_000));
    queue.flush();
    return fetch.mock.lastCall![1].keepalive;
  };
  // The first 40,000 bytes are still pending when the second request would raise the total to
  // 80,000, above the limit of 60,000.
  expect([send(), send()]).toEqual([true, false]);
  // Lets the finished requests give back their bytes.
  await Promise.resolve();
  expect(send()).toBe(true);
});
