import { afterEach, expect, test, vi } from "vitest";
import { Typist } from "./Typist.ts";

afterEach(() => void vi.useRealTimers());

/** Keys are letters, and commands in capitals, with the time of each behind it. The box is asked for at 5000. */
test.each([
  ["nobody has typed for long", "a1000", 5000],
  ["it is all that was asked for", "a4800 W5000", 5500],
  ["the command is given once more", "W5000 W5300", 5500],
  ["who meant another key types on", "a4800 W5000 a5300 b6800 c8700", 10_700],
])("when %s, a box that takes the keyboard comes in time", async (_, keys, expected) => {
  vi.useFakeTimers({ now: 0 });
  const typist = new Typist();
  for (const [key, at] of keys.split(" ").map((word) => [word[0]!, Number(word.slice(1))] as const))
    setTimeout(() => typist.noteKey(key === key.toLowerCase()), at);
  await vi.advanceTimersByTimeAsync(5000);
  let pausedAt: number | undefined;
  void typist.pause().then(() => (pausedAt = Date.now()));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(pausedAt).toBe(expected);
});

test("who was writing has stopped once no key has come for a second", async () => {
  vi.useFakeTimers({ now: 0 });
  const typist = new Typist();
  for (const at of [0, 600, 1500]) setTimeout(() => typist.noteKey(true), at);
  await vi.advanceTimersByTimeAsync(0);
  const stopped = typist.stop().then(() => Date.now());
  await vi.advanceTimersByTimeAsync(5000);
  expect(await stopped).toBe(2500);
});
