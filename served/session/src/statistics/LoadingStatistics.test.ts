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

it("marks each stage, and tells in the end how much was loaded and how long it took to build", async () => {
  const load = (name: string, startTime: number) => ({
    name: `https://a.example/${name}`,
    startTime,
    decodedBodySize: 7,
  });
  service.mock(staticSettingsStore, { values: {} });
  service.instantiate(loadingStatistics);
  const now = performance.now();
  const download = "session/main/x/snapshot/download";
  const entries = [load(download, 0), load(download, now), load("font", now), load(download, now)];
  vi.spyOn(performance, "getEntriesByType").mockReturnValue(entries as unknown as PerformanceEntryList);
  expect(await loadingStatistics.measureBuild(async () => "document")).toBe("document");
  const { Start, Chunks, Complete } = AppLoadingState;
  for (const state of [Start, Chunks, Complete]) sessionAppStore.appLoadingState = state;
  for (const mark of ["start", "chunks", "complete"]) {
    expect(performance.getEntriesByName(`document-loading-${mark}`)).toHaveLength(1);
  }
  const [begun, loaded] = rum.getBufferedEvents(["document:loading", "document-loaded"]);
  expect([begun?.metricName, loaded?.params]).toEqual([
    "document:loading",
    expect.objectContaining({ downloadedBytes: 14, buildTime: expect.any(Number) }),
  ]);
});
