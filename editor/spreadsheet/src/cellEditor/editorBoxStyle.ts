import type { Box } from "@zorvy/graphics";

interface EditorPlace {
  /** The cell, the pane that shows it and the width of the whole grid, on the screen. */
  readonly cell: Box;
  readonly pane: Box;
  readonly gridWidth: number;
  readonly align: "left" | "center" | "right";
  readonly wraps: boolean;
}

type EditorBoxStyle = Record<
  "left" | "right" | "top" | "translate" | "minWidth" | "maxWidth" | "minHeight" | "maxHeight",
  string
>;

/**
 * Where the text of a cell is edited: it begins as large as the cell and grows away from the side that it is aligned
 * to, or downwards where it wraps, as far as the pane goes.
 */
export function editorBoxStyle({ cell, pane, gridWidth, align, wraps }: EditorPlace): EditorBoxStyle {
  const [start, end] = [pane.x, pane.x + pane.width];
  // A cell that reaches out of sight is edited in the part that is seen.
  const right = cell.x < end ? Math.min(cell.x + cell.width, end) : cell.x + cell.width;
  const width = right - cell.x;
  const middle = cell.x + width / 2;
  const room = { left: end - cell.x, right: right - start, center: end - start };
  // A centred text that comes to an edge of the pane goes on growing at its other end.
  const [toStart, toEnd] = [Math.min(start, cell.x) - middle, Math.max(end, right) - middle];
  return {
    left: align === "right" ? "" : `${align === "center" ? middle : cell.x}px`,
    right: align === "right" ? `${gridWidth - right}px` : "",
    top: `${cell.y}px`,
    translate: align === "center" ? `max(${toStart}px, min(-50%, ${toEnd}px - 100%))` : "",
    minWidth: `${width}px`,
    maxWidth: `${wraps ? width : Math.max(room[align], width)}px`,
    minHeight: `${cell.height}px`,
    maxHeight: `${Math.max(pane.y + pane.height - cell.y, cell.height)}px`,
  };
}
