// @vitest-environment happy-dom

import { analytics } from "@zorvy/desktop-ipc";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { unsupportedContentMetric } from "./UnsupportedContentMetric.ts";

afterEach(() => service.destroy());

// The last column is the expected number of counts. Pivot tables bring it to 0 even though the
// same unknown element is present.
test.each([
  ["with something unknown", "<unknown/>", 1],
  ["with pivot tables too", `<pivotCaches><pivotCache cacheId="1"/></pivotCaches><unknown/>`, 0],
  ["that can all be edited", "", 0],
])("a workbook %s is counted as expected once it is loaded", async (_, workbook, times) => {
  const count = vi.fn();
  // The mock has to be in place before the metric starts, so that its calls arrive here.
  service.mock(analytics, { count, hold: () => () => {} });
  commandManager.load(await openWorkbook({ workbook }));
  service.instantiate(unsupportedContentMetric);
  // The workbook is already in the model, but nothing may be counted until the app has finished
  // loading.
  expect(count).not.toHaveBeenCalled();
  appStore.appLoadingState = AppLoadingState.Complete;
  expect(count).toHaveBeenCalledTimes(times);
});
