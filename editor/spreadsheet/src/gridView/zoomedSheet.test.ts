// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { expect, test } from "vitest";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { openInPage } from "../testing/openInPage.ts";
import { zoomedSheet } from "./zoomedSheet.ts";

// A cell that was in a pane has to be in one again after zooming, because `setZoom` scrolls to the
// active cell only if it was visible before.
test("zooming keeps a visible active cell visible, but doesn't scroll to one that is scrolled away", async () => {
  await openInPage({ sheets: { A: "<sheetData/>" } }, { width: 800, height: 600 });
  selectionStore.updateSelection([20, 6, 20, 6], { activeCell: [20, 6] });
  zoomedSheet.setZoom(2);
  expect(panesStore.getPaneByPath([20, 6])).toBeDefined();
  scrollStore.scrollTo({ x: 0, y: 5000 });
  // Read back instead of taken as 5000, since the second zoom must keep whatever position the
  // store really ended up with.
  const { y } = scrollStore.currentScroll;
  zoomedSheet.setZoom(1);
  expect(scrollStore.currentScroll.y).toBe(y);
  service.destroy();
});
