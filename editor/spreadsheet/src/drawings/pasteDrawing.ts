import { type DrawingItem, toDrawingPlacement } from "@zorvy/grid";
import { type CopiedAnchor, copyDrawing } from "@zorvy/sheet-operations";
import { commandManager } from "../editing/CommandManager.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { drawingsStore } from "./DrawingsStore.ts";

/** The distance between a drawing and its copy, in pixels. */
const STEP = 20;

/** A chart or a picture at the time when it was copied. */
export interface CopiedDrawing extends CopiedAnchor, Pick<DrawingItem, "position"> {}

/** Returns the selected chart or picture, for copying. */
export function selectedDrawing(): CopiedDrawing | undefined {
  const { selected } = drawingsStore;
  if (!selected) return undefined;
  const { wsDr } = sheetsStore.worksheet!.drawing;
  const anchor = wsDr.anchors[selected.anchorIndex];
  return anchor && { anchor, wsDr, position: selected.position };
}

/**
 * Inserts a copy into the active sheet and selects it: next to the selected drawing, or otherwise at the active cell.
 */
export function pasteDrawing({ position, ...copied }: CopiedDrawing): void {
  if (!drawingsStore.ensureUnlocked()) return;
  const { cs, rs } = gridDataStore;
  const [row, column] = selectionStore.activeCell;
  const beside = drawingsStore.selected?.position;
  const corner = beside ? { x: beside.x + STEP, y: beside.y + STEP } : { x: cs.at(column), y: rs.at(row) };
  const placement = toDrawingPlacement({ ...position, ...corner }, gridDataStore.geometry);
  const index = commandManager.change({ actionName: "pasteDrawing" }, (context) =>
    copyDrawing(context, copied, sheetsStore.activeSheetIndex, placement),
  );
  drawingsStore.select(index);
}
