import type { Range } from "@zorvy/ranges";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SceneGraph } from "./SceneGraph.ts";
import type { SheetView } from "./SheetView.ts";

/** What a grid shows. All of it is observed. */
export interface GridState extends Omit<SheetView, "origin" | "range"> {
  readonly panes: readonly Pane[];
  readonly zoom: number;
  readonly pixelRatio: number;
  /** Nothing is painted as long as the page is hidden. */
  readonly isVisible: boolean;
  /** Whether the page has its dark theme. */
  readonly isDark?: boolean;
  /** What the headers show of the selection. */
  readonly selections: readonly Range[];
  /** The cell under the pointer. In a header, the row or the column is -1. */
  readonly hovered: { readonly row: number; readonly column: number } | undefined;
  /** What lies over the cells. */
  readonly scene: SceneGraph;
}
