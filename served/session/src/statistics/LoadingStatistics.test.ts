/*
 * Runs the loading statistics through all stages against invented download entries, and reads the
 * outcome from the browser's marks and from the buffer of `rum`. The statistics are instantiated
 * first, because only downloads that start after that moment count.
 */
import { AppLoadingState } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { loadingStatistics } from "./LoadingStatistics.ts";
import { rum } from "./Rum.ts";

afterEach(() => {
  service.destroy();
  performance.clearMarks();
  vi.restoreAllMocks();
});

it("each loading stage sets a mark, and the last event has the size of the download and the build time", async () => {
  const load = (name: string, startTime: number) => ({
    name: `https://a.example/${name}`,
    startTime,
    decodedBodySize: 7,
  });
  service.mock(staticSettingsStore, { values: {} });
  service.instantiate(loadingStatistics);
  const now = performance.now();
  const download = "session/main/x/snapshot/download";
  // Only the second and the last entry count, 7 + 7 = 14 bytes: the first started before the
  // statistics did, and the font isn't a snapshot.
  const entries = [load(download, 0), load(download, now), load("font", now), load(download, now)];
  vi.spyOn(performance, "getEntriesByType").mockReturnValue(entries as unknown as PerformanceEntryList);
  // Has to finish before the stage becomes `Complete`, since the build time is read at that
  // moment.
  expect(await loadingStatistics.measureBuild(async () => "document")).toBe("document");
  const { Start, Chunks, Complete } = AppLoadingState;
  for (const state of [Start, Chunks, Complete]) sessionAppStore.appLoadingState = state;
  // Reads the real marks, as only `getEntriesByType` is replaced.
  for (const mark of ["start", "chunks", "complete"]) {
    expect(performance.getEntriesByName(`document-loading-${mark}`)).toHaveLength(1);
  }
  const [begun, loaded] = rum.getBufferedEvents(["document:loading", "document-loaded"]);
  expect([begun?.metricName, loaded?.params]).toEqual([
    "document:loading",
    expect.objectContaining({ downloadedBytes: 14, buildTime: expect.any(Number) }),
  ]);
});
