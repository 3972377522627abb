// @vitest-environment happy-dom
import { runInSlices } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { PrintedWorkbook } from "@zorvy/grid";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { afterEach, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { printSnapshotService } from "./PrintSnapshotService.ts";

afterEach(() => service.destroy());

it("is loading until the sheets are measured that were asked for last", async () => {
  service.override(fontRuler, FileRuler);
  commandManager.load(await openWorkbook({ sheets: { A: "", B: "" } }));
  const fontsCome: (() => void)[] = [];
  vi.spyOn(printSnapshotService, "loadFonts").mockImplementation(
    () => new Promise((resolve) => void fontsCome.push(resolve)),
  );
  const measure = vi.spyOn(PrintedWorkbook.prototype, "measure");
  printSnapshotService.change({ printArea: "this_sheet" });
  printSnapshotService.change({ printArea: "all_sheets" });
  fontsCome[0]!();
  await vi.waitFor(() => expect(measure).toHaveBeenCalled());
  // Tasks take turns, so that one is done when a later one is.
  await runInSlices((measure.mock.contexts[0] as PrintedWorkbook).measure([0]));
  expect(printSnapshotService.isLoading).toBe(true);
  fontsCome[1]!();
  await vi.waitFor(() => expect(printSnapshotService.isLoading).toBe(false));
});
