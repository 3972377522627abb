/*
 * Checks the span of time in which `nodeLookupService` reports changes, by editing before, during
 * and after it.
 */
import { expect, test, vi } from "vitest";
import { openEditor } from "../testing/index.ts";
import { p } from "../testing/xml.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { typeText } from "../typing/typeText.ts";
import { nodeLookupService } from "./NodeLookupService.ts";

// Typing "a" and the last deletion fall outside the span, so one deletion and one insertion
// remain.
test("listeners are notified of nodes only while telemetry is enabled", async () => {
  await openEditor(p());
  const [added, deleted] = [vi.fn(), vi.fn()];
  nodeLookupService.on("node:add", added);
  nodeLookupService.on("node:delete", deleted);
  typeText("a");
  nodeLookupService.enableTelemetry();
  deleteBackward();
  typeText("b");
  nodeLookupService.disableTelemetry();
  deleteBackward();
  expect([added.mock.calls.length, deleted.mock.calls.length]).toEqual([1, 1]);
});
