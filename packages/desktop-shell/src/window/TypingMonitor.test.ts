import { afterEach, expect, test, vi } from "vitest";
import { TypingMonitor } from "./TypingMonitor.ts";

afterEach(() => void vi.useRealTimers());

/**
 * Lower-case letters are typed text, and capitals are commands, each with its time. The dialog is requested at 5000.
 */
test.each([
  ["the last key was long ago", "a1000", 5000],
  ["the user waits after a command", "a4800 W5000", 5500],
  ["the user repeats the command", "W5000 W5300", 5500],
  ["the command was a mistake and the user continues to type", "a4800 W5000 a5300 b6800 c8700", 10_700],
])("if %s, a dialog takes the focus at the right time", async (_, keys, expected) => {
  vi.useFakeTimers({ now: 0 });
  const typist = new TypingMonitor();
  for (const [key, at] of keys.split(" ").map((word) => [word[0]!, Number(word.slice(1))] as const))
    setTimeout(() => typist.noteKey(key === key.toLowerCase()), at);
  await vi.advanceTimersByTimeAsync(5000);
  let pausedAt: number | undefined;
  void typist.pause().then(() => (pausedAt = Date.now()));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(pausedAt).toBe(expected);
});

test("a user counts as having stopped after a second without keys", async () => {
  vi.useFakeTimers({ now: 0 });
  const typist = new TypingMonitor();
  for (const at of [0, 600, 1500]) setTimeout(() => typist.noteKey(true), at);
  await vi.advanceTimersByTimeAsync(0);
  const stopped = typist.stop().then(() => Date.now());
  await vi.advanceTimersByTimeAsync(5000);
  expect(await stopped).toBe(2500);
});
