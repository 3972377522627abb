/*
 * Checks that measured calls are recorded as a tree and printed as a timeline, and that decorators
 * depend on the measuring flags. A fake clock replaces `performance.now`, and the measured
 * functions advance it themselves, which makes durations exact. The flags and results live in a
 * service, which is destroyed after each test.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { service } from "../services/service.ts";
import { type Measurement, measureState } from "./MeasureState.ts";
import { createMeasureRun, measure, measuredEntry } from "./measure.ts";

const plainText = (text: string) => text.replaceAll(/\u001B\[\d+m/g, "");
let now = 0;

beforeEach(() => {
  now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
});
afterEach(() => {
  vi.restoreAllMocks();
  service.destroy();
});

it("reports a run as a timeline", () => {
  const run = createMeasureRun();
  // No run is active here, so the function is just called and leaves no record.
  expect(measure("outside", () => 1)).toBe(1);
  run.measure("walk", () => {
    measure("apply", () => (now += 1.6));
    // The two "apply" calls share a row: 1.6 + 0.0025 ms is shown as 1.603 ms, and the mean of
    // 0.80125 ms as 801.250 μs.
    measure("apply", () => (now += 0.0025));
    expect(() =>
      measure("fail", () => {
        now += 1;
        throw new Error("broken");
      }),
    ).toThrow("broken");
  });
  const labels = (records: Measurement[]): unknown => records.map(({ label, children }) => [label, labels(children)]);
  expect(labels(run.getResults())).toEqual([
    [
      "walk",
      [
        ["apply", []],
        ["apply", []],
        ["fail", []],
      ],
    ],
  ]);

  const lines = plainText(measureState.print()).split("\n");
  expect(lines).toEqual([
    "Performance Measurements Timeline (Compact):",
    expect.stringMatching(/^walk \(×1\) {4}│ █+ Σ= {2}2\.603ms μ= {2}2\.603ms$/),
    expect.stringMatching(/^ {2}apply \(×2\) │ █+─* Σ= {2}1\.603ms μ=801\.250μs$/),
    expect.stringMatching(/^ {2}fail \(×1\) {2}│ ─+█+─* Σ= {2}1\.000ms μ= {2}1\.000ms$/),
    "",
    "",
  ]);
  // Without a terminal width, 80 is assumed: labels take 12, times 23 and the bar 80 - 12 - 23 - 3
  // = 42. With 4 characters of separators, a row has 81.
  expect(new Set(lines.slice(1, 4).map((line) => line.length))).toEqual(new Set([81]));
});

it("returns decorated methods unchanged unless measuring is enabled", () => {
  const method = () => 1;
  expect(measuredEntry("undo")(method)).toBe(method);
  // Must come before decorating, because `enabled` is read when the decorator is applied.
  Object.assign(measureState, { enabled: true, autoMeasure: true });
  const undo = measuredEntry("undo")(method);
  // "undo" runs inside the run that "redo" started, so it becomes a child instead of a second run.
  expect(measuredEntry("redo")(() => undo())()).toBe(1);
  expect(measureState.results).toMatchObject([["redo", [{ children: [{ label: "undo" }] }]]]);
});
