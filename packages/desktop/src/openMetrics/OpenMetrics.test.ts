import { logger } from "@zorvy/signals";
import { afterEach, expect, test, vi } from "vitest";
import { OpenMetrics } from "./OpenMetrics.ts";
import type { OpenStages } from "./OpenStages.ts";

afterEach(() => vi.restoreAllMocks());

/** A spreadsheet whose page waits 100 ms for its file, of which the main process takes 30. */
function measure(changes: OpenStages = {}) {
  const log = vi.spyOn(logger, "info").mockImplementation(() => {});
  const main = { openStart: 900, initStart: 910, fileReady: 1010, askFile: 1120, responseReady: 1150 };
  const metrics = new OpenMetrics({ ...main, editorReadyReceived: 1400, ...changes }, { kind: "XLS" });
  metrics.addPreparation(100, { read: 10, unzip: 5, parseXml: 40, hashAssets: 5 });
  const timeOriginMs = performance.timeOrigin + 1000;
  metrics.beginRenderer(timeOriginMs);
  const marks = { navigationStart: 0, bootstrapStart: 80, openFileStart: 100, snapshotReceived: 200 } as const;
  // The page that comes after a reload has no say.
  metrics.acceptRenderer({ timeOriginMs: 5, marks: { navigationStart: 0, editorReady: 1 } });
  metrics.acceptRenderer({ timeOriginMs, marks: { ...marks, editorReady: 300 } });
  metrics.finish("closed");
  expect(log).toHaveBeenCalledOnce();
  return metrics.snapshot();
}

test("the clocks of an opening are put together", () => {
  expect(measure()).toMatchObject({
    status: "ready",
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
])("marks that can't all be true are told: %o", (changes, error) => {
  expect(measure(changes).analysis).toMatchObject({ errors: [expect.stringContaining(error)], openingToReady: null });
});
