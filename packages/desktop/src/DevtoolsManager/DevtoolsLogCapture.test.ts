/*
 * Checks the log that the developer tools read: what it holds before recording is decided, how
 * many lines it keeps, and how it shortens and serializes them.
 */
import { expect, it } from "vitest";
import { DevtoolsLogCapture } from "./DevtoolsLogCapture.ts";

const line = (text: string, record?: Record<string, unknown>) => ({ level: "info", text, record });

it("keeps the latest lines of all processes, and counts those that a reader has missed", () => {
  const log = new DevtoolsLogCapture();
  log.capture(line("first", { process: "main" }));
  // Before recording is decided, a line is counted but not shown. It appears among the dropped
  // ones below, so it was held.
  expect(log.read(0)).toMatchObject({ cursor: 1, dropped: 0, entries: [] });
  log.setRecording(true);
  for (let count = 0; count < 500; count++) log.capture(line("more", { process: "renderer" }));
  // 501 lines compete for 500 places, so the first is dropped.
  expect(log.read(0)).toMatchObject({ cursor: 501, dropped: 1, entries: { length: 500 } });
  expect(log.read(500).entries).toMatchObject([{ sequence: 501, source: "renderer", text: "more" }]);

  log.clear();
  // Clearing starts a new generation but keeps the cursor, so sequence numbers aren't reused.
  expect(log.read(0)).toEqual({ generation: 1, cursor: 501, dropped: 0, entries: [] });
  log.setRecording(false);
  log.capture(line("unseen"));
  expect(log.read(0).cursor).toBe(501);
});

it("discards the lines recorded since the start if recording proves disabled", () => {
  const log = new DevtoolsLogCapture();
  log.capture(line("first"));
  log.setRecording(false);
  expect(log.read(0)).toMatchObject({ dropped: 0, entries: [] });
});

it("cuts long lines between whole characters", () => {
  const log = new DevtoolsLogCapture();
  log.setRecording(true);
  const circular: Record<string, unknown> = { run() {}, error: new TypeError("broken") };
  circular.self = circular;
  log.capture(line("[desktop] Failed", { additional: circular }));
  log.capture(line("ы".repeat(10_000)));
  // The leading “x” puts every surrogate pair at an odd index, where a cut at an even one would
  // split a character.
  log.capture(line(`x${"😀".repeat(2000)}`));
  // A line break takes two bytes once escaped, so 5000 of them exceed the limit only when measured
  // as JSON.
  log.capture(line("\n".repeat(5000)));
  const [failed, ...long] = log.read(0).entries.map(({ text }) => text);
  expect(failed).toBe(
    '[desktop] Failed {"additional":{"run":"[function]","error":{"name":"TypeError","message":"broken"},"self":"[circular]"}}',
  );
  for (const text of long) {
    const bytes = Buffer.byteLength(JSON.stringify(text));
    expect(bytes).toBeLessThanOrEqual(3900);
    expect(bytes).toBeGreaterThan(3890);
    expect(text.isWellFormed()).toBe(true);
  }
});
