import { logger } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { OpenMetrics } from "./OpenMetrics.ts";
import type { OpenStages } from "./OpenStages.ts";
import { openMetricsAnalysis } from "./openMetricsAnalysis.ts";

afterEach(() => vi.restoreAllMocks());

/** Measures a spreadsheet whose renderer waits 100 ms for its file, of which the main process takes 30. */
async function measure(changes: OpenStages = {}) {
  const log = vi.spyOn(logger, "info").mockImplementation(() => {});
  const main = { openStart: 900, initStart: 910, fileReady: 1010, askFile: 1120, responseReady: 1150 };
  const metrics = new OpenMetrics({ ...main, editorReadyReceived: 1400, ...changes }, { kind: "XLS" });
  metrics.setDimensions({ "utility.read": 10, "utility.unzip": 5, "utility.parseXml": 40, "utility.hashAssets": 5 });
  metrics.recordOpeningEncoding(3, 0);
  metrics.recordOpeningEncoding(3, 1000);
  metrics.recordOpeningEncoding(4, 2000);
  expect(metrics.beginRenderer(Number.NaN)).toBe(false);
  const timeOriginMs = performance.timeOrigin + 1000;
  metrics.beginRenderer(timeOriginMs);
  const marks = { navigationStart: 0, bootstrapStart: 80, openFileStart: 100, snapshotReceived: 200 } as const;
  // Measurements of a reloaded renderer are ignored.
  metrics.acceptRenderer({ timeOriginMs: 5, marks: { navigationStart: 0, editorReady: 1 } });
  metrics.acceptRenderer({ timeOriginMs, marks: { ...marks, editorReady: 300 } });
  metrics.finish("closed");
  await expect.poll(() => log).toHaveBeenCalledOnce();
  return metrics.snapshot();
}

test("times of different processes are combined", async () => {
  expect(await measure()).toMatchObject({
    status: "ready",
    dimensions: { utilityEncodingMs: 3, snapshotBytes: 1000 },
    analysis: {
      errors: [],
      missingRendererStages: ["spreadsheetBuild", "spreadsheetInstall"],
      rendererAccountedMs: 200,
      openFileUnattributedMs: 70,
      filePreparationUnattributedMs: 40,
      openingToReady: { minMs: 350, maxMs: 420 },
      readyNotificationDelay: { minMs: 80, maxMs: 150 },
      timeOriginDisagreementMs: 0,
    },
  });
});

test.each([
  [{ fileReady: 900 }, "Обратный порядок отметок: filePreparation."],
  [{ fileReady: 950 }, "Сумма последовательных операций"],
  [{ responseReady: 1221 }, "не помещается в roundtrip"],
  [{ editorReadyReceived: 1249 }, "раньше допустимой готовности"],
  [{ probeStart: -1 }, "Некорректное значение main.probeStart."],
])("inconsistent marks are reported: %o", async (changes, error) => {
  const { analysis } = await measure(changes);
  expect(analysis).toMatchObject({ errors: [expect.stringContaining(error)], openingToReady: null });
});

test("stages that don't match their marks are reported", async () => {
  const document = await measure();
  const stages = document.stages
    .filter(({ id }) => id !== "fileRequest")
    .map((stage) => (stage.id === "beforeBootstrap" ? { ...stage, endMs: 81 } : stage));
  expect(openMetricsAnalysis({ ...document, stages }).errors).toEqual([
    "Этап fileRequest не соответствует исходным отметкам.",
    "Этап beforeBootstrap не соответствует исходным отметкам.",
  ]);
});

test("an operation is timed", () => {
  const log = vi.spyOn(logger, "info").mockImplementation(() => {});
  const metrics = new OpenMetrics({}, {});
  metrics.track("save");
  metrics.commit("save");
  expect(log).toHaveBeenCalledWith("Finish save operation", "desktop", { additional: { time: expect.any(Number) } });
});
