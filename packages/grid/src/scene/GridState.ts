import type { Pane } from "../geometry/layOutPanes.ts";
import type { SheetView } from "./SheetView.ts";

/** What a grid shows. All of it is observed. */
export interface GridState extends Omit<SheetView, "origin" | "range"> {
  readonly panes: readonly Pane[];
  readonly zoom: number;
  readonly pixelRatio: number;
}
