import type { Block } from "../document/blocks.ts";
import type { LayoutChanges } from "../document/LayoutChanges.ts";
import type { NoteMarks } from "../document/NoteMarks.ts";
import type { PageSurroundings, PlacedFloat } from "../floats/Float.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { ParagraphCache } from "../paragraph/ParagraphCache.ts";
import type { TableCache } from "../table/TableCache.ts";
import type { FlowPosition } from "./FlowPosition.ts";

/** The region that text is laid out in. */
export interface FlowRegion {
  readonly width: number;
  /** Text that doesn't fit continues elsewhere. Can be infinite. */
  readonly height: number;
  /** Whether the region is a column of a page. Page and column breaks only apply in columns. */
  readonly isColumn?: boolean;
  /** Whether the column continues the text of a previous one. The space above its first paragraph is then omitted. */
  readonly isContinued?: boolean;
  /** Whether the page has other text before this column. */
  readonly followsText?: boolean;
  /**
   * Whether all text can be moved elsewhere. Otherwise the region takes at least one line or row, which is divided if
   * necessary.
   */
  readonly mayStayEmpty?: boolean;
  /** The number of nested table cells around the region, or `undefined`. */
  readonly cellDepth?: number;
  /** For a frame or floating table: its last block. The blocks up to this one are treated as ordinary text. */
  readonly lastBlock?: Block;
  /** Whether text ignores its own drawings and overlaps them. */
  readonly overrunsDrawings?: boolean;
  /** The page around the region. By default, floats are relative to the region. */
  readonly surroundings?: PageSurroundings;
}

/** The text that was laid out in a region. */
export interface FilledFlow {
  readonly blocks: readonly BlockLayout[];
  readonly height: number;
  /** The position where the text continues, or `undefined` if it has ended. */
  readonly rest: FlowPosition | undefined;
  /** The break that ended the column before it was full. */
  readonly endedBy: "page" | "column" | undefined;
  /** The floats of the text, with their positions on the page. */
  readonly floats: readonly PlacedFloat[];
  /** The last block that was read, whether or not it fitted. */
  readonly lastRead: Block | undefined;
}

/**
 * The objects that all parts of the layout share. `fill` lays out text in a region, and is also used for table cells.
 */
export interface FlowTools {
  readonly changes: LayoutChanges;
  readonly paragraphs: ParagraphCache;
  readonly notes: NoteMarks;
  readonly tables: TableCache;
  fill(from: FlowPosition | undefined, region: FlowRegion): FilledFlow;
}
