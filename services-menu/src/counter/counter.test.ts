/*
 * Pins down the text of a counter line and the moments at which LineQueue sends its lines, with
 * the clock, the beacon and `fetch` replaced by test doubles.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { counterLine, LineQueue } from "./LineQueue.ts";

const sendBeacon = vi.fn<(address: string, body: string) => boolean>();
const fetch = vi.fn(async (_address: string, _options: RequestInit) => {});

beforeEach(() => {
  vi.useFakeTimers({ now: 7 });
  vi.stubGlobal("navigator", { sendBeacon });
  vi.stubGlobal("fetch", fetch);
  sendBeacon.mockReset().mockReturnValue(true);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it("writes fields that can't be taken for anything else", () => {
  // Empty and undefined fields drop out while 0 stays. The lone half of an emoji comes out as
  // U+FFFD, where `encodeURIComponent` by itself would throw.
  const fields = { "-msg": "a,b=*/я", "-service": "", "-stack": undefined, "-ts": 0, "-cut": "😀".slice(0, 1) };
  expect(counterLine("690.2354", fields)).toBe(
    "/path=690.2354/vars=-msg=a%2Cb%3D%2A%2F%D1%8F,-ts=0,-cut=%EF%BF%BD/cts=7/*",
  );
  expect(counterLine("1", {})).toBe("/path=1/cts=7/*");
});

it("sends 42 lines at once, and fewer when no more come", () => {
  const queue = new LineQueue("https://counter.example");
  // Gaps of 14 ms trigger no early sending, though 42 lines take 588 ms in all. The 43rd line,
  // "42", waits until 15 ms pass without another.
  for (let line = 0; line < 43; line++) {
    vi.advanceTimersByTime(14);
    queue.push(`${line}`);
  }
  expect(sendBeacon.mock.calls.map(([, body]) => body.split("\r\n").length)).toEqual([42]);
  // A beacon that returns false makes the queue turn to `fetch`.
  sendBeacon.mockReturnValue(false);
  vi.advanceTimersByTime(15);
  expect(fetch).toHaveBeenCalledExactlyOnceWith("https://counter.example", { method: "POST", body: "42" });
});
