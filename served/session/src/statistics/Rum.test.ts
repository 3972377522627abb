/*
 * Checks what `Rum` passes to listeners, what it keeps for later ones, and what it leaves out.
 * Events go in through `rum` or `apdex.reported` and are observed through the global `Lm.Rum`, as
 * a script in the web page would do it.
 */
import { apdex } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { Rum, type RumEvent, rum } from "./Rum.ts";

/**
 * The mocked store holds this same object, so a test can change a setting while `rum` is running.
 * Empty settings leave the statistics enabled.
 */
let settings: { rumEnabled?: boolean };
const page = globalThis as { Lm?: { Rum?: Rum } };

beforeEach(() => {
  settings = {};
  service.mock(staticSettingsStore, { values: settings });
  service.instantiate(rum);
});
afterEach(() => {
  service.destroy();
  performance.clearMarks();
  vi.restoreAllMocks();
});

it("events are reported to scripts in the web page, and not sent to a server", () => {
  const request = vi.spyOn(globalThis, "fetch");
  const [times, events]: [number[], RumEvent[]] = [[], []];
  const stop = page.Lm!.Rum!.on("opened", (time) => times.push(time));
  page.Lm!.Rum!.subscribe("apdex.load", (event) => events.push(event));
  // Time 0 gives a mark without a suffix, so the marks are "opened" and "opened: 7".
  rum.sendTimeMark("opened", 0);
  rum.sendTimeMark("opened", 7);
  rum.sendTimeMark("opened", 8, true);
  rum.sendTimeMark("opened", 8, true, { isCancelled: () => true });
  stop();
  rum.sendTimeMark("opened", 9, true);
  expect([times, rum.getTimeMarks("opened")]).toEqual([
    [0, 7, 8],
    [0, 7, 8, 9],
  ]);
  expect(performance.getEntriesByType("mark").map(({ name }) => name)).toEqual(["opened", "opened: 7"]);
  // A duration other than 0 makes this a delta, whose params also get `start` and `end`.
  apdex.reported.fire({ name: "apdex.load", params: { pages: 3 }, duration: 5 });
  expect(events).toEqual([{ metricName: "apdex.load", value: 5, params: expect.objectContaining({ pages: 3 }) }]);
  expect(request).not.toHaveBeenCalled();
});

it("the first events are kept for scripts that subscribe late, and disabled statistics record none", () => {
  // The 21st event overflows the buffer of 20, which is then cut to its first 10.
  for (let count = 1; count <= 21; count++) rum.sendDelta("frame", count);
  expect(rum.getBufferedEvents(["frame", "other"]).map(({ value }) => value)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10]);
  settings.rumEnabled = false;
  rum.sendTimeMark("opened");
  expect(rum.getBufferedEvents(["opened"])).toEqual([]);
  // The instance from `beforeEach` still occupies `Lm.Rum`.
  expect(() => new Rum().runInit()).toThrow("Rum: interface is already defined");
});
