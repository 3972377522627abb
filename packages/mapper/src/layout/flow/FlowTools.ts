import type { Block } from "../document/blocks.ts";
import type { Changes } from "../document/Changes.ts";
import type { NoteMarks } from "../document/NoteMarks.ts";
import type { PlacedFloat, Surroundings } from "../floats/Float.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { ParagraphStore } from "../paragraph/ParagraphStore.ts";
import type { TableStore } from "../table/TableStore.ts";
import type { FlowPlace } from "./FlowPlace.ts";

/** The room that a flow of text has. */
export interface FlowRoom {
  readonly width: number;
  /** What doesn't fit into the height goes on elsewhere. It may be infinite. */
  readonly height: number;
  /** Whether the room is a column of a page: only there do breaks of pages and columns count. */
  readonly isColumn?: boolean;
  /** Whether a column goes on with the text of another, so that the space above its first paragraph falls away. */
  readonly isContinued?: boolean;
  /** Whether a column has text before it on its page. */
  readonly followsText?: boolean;
  /**
   * Whether the text may begin elsewhere. Otherwise the room takes a line or a row at least, and divides what it must.
   */
  readonly mayStayEmpty?: boolean;
  /** How many cells of tables the room lies in, if any. */
  readonly cellDepth?: number;
  /** For a frame or a floating table: the block that it ends with. Its blocks don't float once more. */
  readonly lastBlock?: Block;
  /** Whether the text runs over its own drawings, whatever they say. */
  readonly overrunsDrawings?: boolean;
  /** The page around the room. Without one, floats count from the room itself. */
  readonly surroundings?: Surroundings;
}

/** The text that a room has taken. */
export interface FilledFlow {
  readonly blocks: readonly BlockLayout[];
  readonly height: number;
  /** Where the text goes on. */
  readonly rest: FlowPlace | undefined;
  /** The break that ended the column before it was full. */
  readonly endedBy: "page" | "column" | undefined;
  /** The floats that belong to the text, where they stand on the page. */
  readonly floats: readonly PlacedFloat[];
  /** The last block that was read, whether it found room or not. */
  readonly lastRead: Block | undefined;
}

/**
 * What the parts of the layout share. Cells are flows in a flow, so that whoever lays out a table fills them with this.
 */
export interface FlowTools {
  readonly changes: Changes;
  readonly paragraphs: ParagraphStore;
  readonly notes: NoteMarks;
  readonly tables: TableStore;
  fill(from: FlowPlace | undefined, room: FlowRoom): FilledFlow;
}
