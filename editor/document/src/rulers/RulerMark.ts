import type { Box } from "@zorvy/graphics";
import type { ColumnLayout, PageLayout } from "@zorvy/mapper";

export type RulerAxis = "horizontal" | "vertical";

/** Where the selection begins. All places count from the corner of its page, in pixels at zoom 1. */
export interface RulerPlace {
  readonly page: PageLayout;
  readonly pageIndex: number;
  /** Nothing in headers, footers and frames. */
  readonly column: ColumnLayout | undefined;
  /** The room between the margins of the column, cell or header. */
  readonly container: Box;
}

/** "edge" is the border of a margin or a column: a bar across the ruler. The others are the signs of a paragraph. */
export type RulerMarkShape = "edge" | "firstLine" | "indent" | "leftTab" | "centerTab" | "rightTab" | "decimalTab";

/**
 * Something that the user can drag along a ruler. Places count from the left or the top of the page, in pixels at zoom
 * 1.
 */
export interface RulerMark {
  /** Unique on its ruler. Its element carries it as `data-mark`. */
  readonly key: string;
  /** Its tooltip. */
  readonly label: string;
  readonly shape: RulerMarkShape;
  readonly position: number;
  /** How far it can be dragged. */
  readonly min: number;
  readonly max: number;
  /**
   * The length that the user is shown while dragging, and that snaps to steps, counts from here: by default the ruler's
   * 0.
   */
  readonly origin?: number;
  /** Called once, when the mark is let go elsewhere. It runs one action, so that a drag is one step of undo. */
  move(position: number): void;
  /** Lets the user drag it off the ruler. */
  remove?(): void;
  /** What two clicks on it do. */
  open?(): void;
}

/** Returns the marks that a feature has for a place. It is asked at every key, and what it reads is observed. */
export type RulerMarkSource = (place: RulerPlace) => readonly RulerMark[];
