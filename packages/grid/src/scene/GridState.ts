import type { Range } from "@zorvy/ranges";
import type { Pane } from "../geometry/layOutPanes.ts";
import type { SceneGraph } from "./SceneGraph.ts";
import type { SheetView } from "./SheetView.ts";

/** The observable state of a grid. */
export interface GridState extends Omit<SheetView, "origin" | "range"> {
  readonly panes: readonly Pane[];
  readonly zoom: number;
  readonly pixelRatio: number;
  /** Painting pauses while the window is hidden. */
  readonly isVisible: boolean;
  /** Whether the dark theme is active. */
  readonly isDark?: boolean;
  /** The selected ranges that the headers show. */
  readonly selections: readonly Range[];
  /** The cell under the pointer. In a header, `row` or `column` is -1. */
  readonly hovered: { readonly row: number; readonly column: number } | undefined;
  /** Everything that is drawn over the cells. */
  readonly scene: SceneGraph;
}
