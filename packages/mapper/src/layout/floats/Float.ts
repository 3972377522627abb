import type { Box } from "@zorvy/graphics";
import type { AnchorPosition, ModelTreeNode } from "@zorvy/zizove";
import type { FigureLayout, FloatLayout, FlowLayout, Obstacle, Point, WrapSides } from "../PageLayout.ts";

/** What stands beside the flow of the text, before it has a place: a drawing, a frame or a table. */
export interface Float {
  readonly node: ModelTreeNode;
  readonly width: number;
  readonly height: number;
  /** Clockwise around the middle, in degrees. */
  readonly rotation?: number;
  /** Without anything to count from, they count from the column and from the paragraph. */
  readonly horizontal: AnchorPosition;
  readonly vertical: AnchorPosition;
  /** Nothing when the text runs over it or under it. */
  readonly wrap: Wrap | undefined;
  /** The greater covers the smaller. */
  readonly depth: number;
  readonly isBehindText?: boolean;
  /** Whether it keeps off the floats before it. */
  readonly avoidsOthers?: boolean;
  /** Whether it asks to count from the page even though its text stands in a cell. */
  readonly leavesCell?: boolean;
  /** The text in it, from its own corner. */
  readonly content?: FlowLayout;
  readonly figure?: FigureLayout;
}

/** How text makes way for a float. */
export interface Wrap {
  readonly sides: WrapSides;
  /** The distances to the text. */
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  /** What the text follows in place of the frame, in shares of the frame's width and height. */
  readonly outline?: readonly Point[];
}

/** A float where it stands on the page. */
export interface PlacedFloat {
  readonly layout: FloatLayout;
  readonly depth: number;
  /** Where no text stands because of it. */
  readonly obstacle: Obstacle | undefined;
  /** Whether it goes up and down with its text. */
  readonly followsText: boolean;
  /** Whether it stands where there is text from before its own paragraph. */
  readonly reachesBack: boolean;
}

/** The page that a flow of text stands on, as far as floats are concerned. */
export interface Surroundings {
  readonly page: Box;
  /** What lies between the margins. */
  readonly body: Box;
  /** Even pages have their inner side at the right. */
  readonly isEvenPage: boolean;
  /** The corner of the flow. */
  readonly x: number;
  readonly y: number;
  /**
   * The floats that have their places already. One that reaches back stays where it is when the flow meets its anchor.
   */
  readonly floats: readonly PlacedFloat[];
  /** The floats that push their own anchor off the page. The text goes on elsewhere before them. */
  readonly deferred?: ReadonlySet<ModelTreeNode>;
}

/** Text that stands on no page of its own has itself for a page. */
export function ownSurroundings(width: number): Surroundings {
  const page = { x: 0, y: 0, width, height: Number.POSITIVE_INFINITY };
  return { page, body: page, isEvenPage: false, x: 0, y: 0, floats: [] };
}

export function moveFloat(float: PlacedFloat, x: number, y: number): PlacedFloat {
  const { layout, obstacle } = float;
  return {
    ...float,
    layout: { ...layout, x: layout.x + x, y: layout.y + y },
    obstacle: obstacle && {
      ...obstacle,
      left: obstacle.left + x,
      right: obstacle.right + x,
      top: obstacle.top + y,
      bottom: obstacle.bottom + y,
    },
  };
}

/** The floats of a text that has been moved down as a whole. */
export function lowerFloats(floats: readonly PlacedFloat[], distance: number): readonly PlacedFloat[] {
  return distance ? floats.map((float) => (float.followsText ? moveFloat(float, 0, distance) : float)) : floats;
}
