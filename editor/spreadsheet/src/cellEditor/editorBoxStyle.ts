import type { Box } from "@zorvy/graphics";

interface EditorPlace {
  /** In screen coordinates: the cell, the pane that shows it, and the width of the whole grid. */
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
 * Returns the position and size of the input over a cell. It starts with the size of the cell and grows up to the edge
 * of the pane: away from the side that the text is aligned to, or downwards if the text wraps.
 */
export function editorBoxStyle({ cell, pane, gridWidth, align, wraps }: EditorPlace): EditorBoxStyle {
  const [start, end] = [pane.x, pane.x + pane.width];
  // A cell that is partly scrolled away is edited in its visible part.
  const right = cell.x < end ? Math.min(cell.x + cell.width, end) : cell.x + cell.width;
  const width = right - cell.x;
  const middle = cell.x + width / 2;
  const room = { left: end - cell.x, right: right - start, center: end - start };
  // Centred text that reaches an edge of the pane continues to grow at the other end.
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
