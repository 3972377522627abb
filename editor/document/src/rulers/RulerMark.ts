import type { Box } from "@zorvy/graphics";
import type { ColumnLayout, PageLayout } from "@zorvy/mapper";

export type RulerAxis = "horizontal" | "vertical";

/** The position of the selection on its page, in pixels at zoom 1, relative to the page's top left corner. */
export interface RulerContext {
  readonly page: PageLayout;
  readonly pageIndex: number;
  /** `undefined` in headers, footers and frames. */
  readonly column: ColumnLayout | undefined;
  /** The area between the margins of the column, cell or header. */
  readonly container: Box;
}

/**
 * "edge" is the limit of a margin or column, drawn across the ruler. The others are indents and tab stops of a
 * paragraph.
 */
export type RulerMarkShape = "edge" | "firstLine" | "indent" | "leftTab" | "centerTab" | "rightTab" | "decimalTab";

/**
 * A mark that the user can drag along a ruler. Positions are relative to the left or top of the page, in pixels at zoom
 * 1.
 */
export interface RulerMark {
  /** Unique on its ruler. Stored in its element as `data-mark`. */
  readonly key: string;
  /** The tooltip. */
  readonly label: string;
  readonly shape: RulerMarkShape;
  readonly position: number;
  /** The limits for dragging. */
  readonly min: number;
  readonly max: number;
  /** While the mark is dragged, its distance from here is displayed, and snaps to steps. Defaults to the ruler's 0. */
  readonly origin?: number;
  /**
   * Called once after the mark was dragged to another position. Runs a single action, so that a drag is one undo step.
   */
  move(position: number): void;
  /** If defined, the mark can be removed by dragging it off the ruler. */
  remove?(): void;
  /** Called on a double click. */
  open?(): void;
}

/** Returns the marks of a feature. Called after each edit; what it reads is observed. */
export type RulerMarkSource = (position: RulerContext) => readonly RulerMark[];
