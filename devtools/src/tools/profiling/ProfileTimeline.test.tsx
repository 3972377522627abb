// @vitest-environment happy-dom
import type { OpenMetricStage } from "@zorvy/desktop-ipc/devtools";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { ProfileTimeline } from "./ProfileTimeline.tsx";

/**
 * Builds a stage with a duration only if both times are known, as the timeline draws no bar
 * without one.
 */
const stage = (id: string, startMs: number | null, endMs: number | null): OpenMetricStage => ({
  id,
  process: "main",
  group: "file",
  title: id,
  description: `What ${id} is.`,
  measurement: "interval",
  from: "begin",
  to: "end",
  startMs,
  endMs,
  durationMs: startMs !== null && endMs !== null ? endMs - startMs : null,
});

/**
 * The origin is 100, so the expected positions are the stage times minus 100. Rendering inside
 * `act` makes the rows present before the function returns.
 */
async function draw(stages: OpenMetricStage[]): Promise<HTMLElement> {
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  const place = document.createElement("div");
  const timeline = <ProfileTimeline title="Main" subtitle="" process="main" origin={100} stages={stages} />;
  await act(async () => createRoot(place).render(timeline));
  return place;
}
const barsOf = (place: HTMLElement) =>
  [...place.querySelectorAll<HTMLElement>("[data-group]")].map(({ style: { left, width } }) => [left, width]);

// The latest end is 200, which makes the scale 100 ms long. "early" starts before the origin and
// is held at 0%; "later" runs from 50 to 100 ms. "lost" has no end, so it gets a row but no bar.
test("stages are drawn at their times, and those without a measurement show a dash", async () => {
  const place = await draw([stage("early", 90, 110), stage("later", 150, 200), stage("lost", 180, null)]);
  expect(barsOf(place)).toEqual([
    ["0%", "20%"],
    ["50%", "50%"],
  ]);
  const row = place.querySelector<HTMLElement>("li:last-child")!;
  // The details exist only after the click that opens the row.
  await act(async () => row.querySelector("button")!.click());
  expect(row.textContent).toBe("lost—−What lost is.begin → end80 мс → — от начала шкалы");
});

// Start, end and origin coincide here, so without the minimum the positions would be 0 / 0.
test("a timeline with a duration of 0 has a scale of 1 ms", async () => {
  const place = await draw([stage("short", 100, 100)]);
  expect(barsOf(place)).toEqual([["0%", "0%"]]);
  expect(place.textContent).toContain("1 мс");
});
