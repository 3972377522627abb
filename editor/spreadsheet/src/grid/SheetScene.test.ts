// @vitest-environment happy-dom
import { FormattedText, SceneTelemetry } from "@zorvy/grid";
import { columnName } from "@zorvy/ranges";
import { service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { formulaReferencesStore } from "../cellEditor/FormulaReferencesStore.ts";
import { copiedFrames } from "../clipboard/CopiedFrames.ts";
import { copiedRangeStore } from "../clipboard/CopiedRangeStore.ts";
import { copyFormatStore } from "../clipboard/CopyFormatStore.ts";
import { rangePickStore } from "../fields/RangePickStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { gridDataStore } from "./GridDataStore.ts";
import { panesStore } from "./PanesStore.ts";
import { sheetScene } from "./SheetScene.ts";

// The stores are shared services, so each test must end by destroying them, or its frames and
// ranges would be left for the next one.
afterEach(() => service.destroy());

/** Returns the columns of the frames over the cells. */
function framed(): string {
  const [pane] = panesStore.panes;
  // The place in the pane plus the pane's origin is the place on the sheet. Callers pass the
  // middle of a frame, as its edges could fall into a neighbouring column.
  const columnAt = (x: number) => columnName(gridDataStore.cs.indexAt(pane!.origin.x + x));
  return sheetScene
    .nodesIn(pane!)
    .map(({ x, width }) => columnAt(x + width / 2))
    .join("");
}

it("shows the frames of each feature as long as it has ranges to frame", async () => {
  await openInPage({ sheets: { A: "<sheetData/>" } }, { width: 800, height: 619 });
  // All the features are created before the first check, so the empty result holds while every one
  // of them is running.
  service.instantiate(formulaReferencesStore, rangePickStore, copiedRangeStore, copyFormatStore, copiedFrames);
  expect(framed()).toBe("");

  formulaBarStore.setEditMode("textComponent");
  // The text has six characters, so the cursor stands at its end.
  formulaBarStore.setText(FormattedText.of("=B1+C1"), { start: 6, end: 6 });
  expect(framed()).toBe("BC");
  formulaBarStore.cancelEdit();

  const receiver = { apply() {} };
  rangePickStore.begin(receiver, "D1");
  expect(framed()).toBe("D");
  rangePickStore.end(receiver);

  // The path is the sheet, then the first and last cell: row 0 and column 4 of sheet 0, which is
  // E1.
  copiedRangeStore.set({ token: "", paths: [[0, 0, 4, 0, 4]], isCut: false });
  expect(framed()).toBe("E");
  selectionStore.selectCell([0, 5]);
  // The copied range stays set, but its frame gives way while a format is being copied. It is back
  // once that mode is discarded, as the later results with E show.
  copyFormatStore.toggleCopyFormatMode();
  expect(framed()).toBe("F");
  copyFormatStore.discard();
  const events: unknown[] = [];
  const telemetry = (sheetScene.telemetry = new SceneTelemetry());
  telemetry.on("node:add", (id, node) => events.push([id, telemetry.nodes[id] === node]));
  telemetry.on("node:delete", (id) => events.push(id));
  const remove = sheetScene.addFrames(() => [{ range: [0, 6, 0, 6], color: "#000000" }]);
  expect(framed()).toBe("GE");
  remove();
  expect(framed()).toBe("E");
  expect(framed()).toBe("E");
  // The first two entries come from "GE". Without G, the frame of E moves to index 0 and is added
  // there again, and index 1 is deleted. The repeated call with the same frames adds no event.
  expect(events).toEqual([["topLeft 0", true], ["topLeft 1", true], ["topLeft 0", true], "topLeft 1"]);
});
