import type { Changes } from "../Changes.ts";
import type { Anchored } from "../floats/Anchored.ts";
import type { Obstacles } from "../floats/Obstacles.ts";
import type { BlockLayout } from "../PageLayout.ts";
import type { ParagraphStore } from "../paragraph/ParagraphStore.ts";
import type { Block } from "./blocks.ts";
import type { FlowPlace } from "./FlowPlace.ts";

/** The room that a flow of text has. */
export interface FlowRoom {
  readonly width: number;
  /** What doesn't fit into the height goes on elsewhere. It may be infinite. */
  readonly height: number;
  /** Whether the room is a column of a page: only there do breaks of pages and columns count. */
  readonly isColumn?: boolean;
  /** Whether a column stands behind one that the same text has filled. */
  readonly isContinued?: boolean;
  /** Whether a column has text before it on its page. */
  readonly followsText?: boolean;
  /** Whether the text may begin elsewhere. Otherwise the room takes a line or a row at least, and divides what it must. */
  readonly mayStayEmpty?: boolean;
  /** What the text goes around. */
  readonly obstacles?: Obstacles;
}

/** The text that a room has taken. */
export interface FilledFlow {
  readonly blocks: readonly BlockLayout[];
  readonly height: number;
  /** Where the text goes on. */
  readonly rest: FlowPlace | undefined;
  /** The break that ended the column before it was full. */
  readonly endedBy: "page" | "column" | undefined;
  /** The floating pictures that belong to the text. */
  readonly anchored: readonly Anchored[];
  /** The last block that was read, whether it found room or not. */
  readonly lastRead: Block | undefined;
}

/** What the parts of the layout share. Cells are flows in a flow, so that whoever lays out a table fills them with this. */
export interface FlowTools {
  readonly changes: Changes;
  readonly paragraphs: ParagraphStore;
  fill(from: FlowPlace | undefined, room: FlowRoom): FilledFlow;
}
