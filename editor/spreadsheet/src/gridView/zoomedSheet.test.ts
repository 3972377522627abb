// @vitest-environment happy-dom
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { zoomedSheet } from "./zoomedSheet.ts";

test("an active cell in sight stays there when the sheet is zoomed, and one out of sight doesn't move it", async () => {
  service.override(fontRuler, FileRuler);
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" } }));
  scrollStore.size = { width: 800, height: 600 };
  selectionStore.updateSelection([20, 6, 20, 6], { activeCell: [20, 6] });
  zoomedSheet.setZoom(2);
  expect(panesStore.getPaneByPath([20, 6])).toBeDefined();
  scrollStore.scrollTo({ x: 0, y: 5000 });
  const { y } = scrollStore.currentScroll;
  zoomedSheet.setZoom(1);
  expect(scrollStore.currentScroll.y).toBe(y);
  service.destroy();
});
