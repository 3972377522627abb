import type { Box } from "@zorvy/graphics";
import type { AnchorPosition, ModelTreeNode } from "@zorvy/zizove";
import type { FigureLayout, FloatLayout, FlowLayout, Obstacle, Point, WrapSides } from "../PageLayout.ts";

/** A drawing, frame or table outside the flow of the text, before it is positioned. */
export interface Float {
  readonly node: ModelTreeNode;
  readonly width: number;
  readonly height: number;
  /** Clockwise around the centre, in degrees. */
  readonly rotation?: number;
  /** Without `relativeFrom`, positions are relative to the column and to the paragraph. */
  readonly horizontal: AnchorPosition;
  readonly vertical: AnchorPosition;
  /** `undefined` if text doesn't flow around it. */
  readonly wrap: FloatWrap | undefined;
  /** Floats with a higher value are in front. */
  readonly depth: number;
  readonly isBehindText?: boolean;
  /** Whether it is moved to avoid overlapping previous floats. */
  readonly avoidsOthers?: boolean;
  /** Whether its position is relative to the page even if its anchor is in a cell. */
  readonly leavesCell?: boolean;
  /** The text of the float, relative to its top left corner. */
  readonly content?: FlowLayout;
  readonly figure?: FigureLayout;
}

/** How text flows around a float. */
export interface FloatWrap {
  readonly sides: WrapSides;
  /** The distances to the text. */
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  /** An outline that replaces the frame, as fractions of the frame's width and height. */
  readonly outline?: readonly Point[];
}

/** A float with its position on the page. */
export interface PlacedFloat {
  readonly layout: FloatLayout;
  readonly depth: number;
  /** The area that text avoids, or `undefined` if text doesn't flow around the float. */
  readonly obstacle: Obstacle | undefined;
  /** Whether it moves vertically with its text. */
  readonly followsText: boolean;
  /** Whether it overlaps text from before its own paragraph. */
  readonly reachesBack: boolean;
}

/** The data of the page that is needed to position the floats of a flow. */
export interface PageSurroundings {
  readonly page: Box;
  /** The area between the margins. */
  readonly body: Box;
  /** On even pages, the inner side is the right one. */
  readonly isEvenPage: boolean;
  /** The top left corner of the flow. */
  readonly x: number;
  readonly y: number;
  /**
   * The floats that are already positioned. One with `reachesBack` keeps this position when the flow reaches its
   * anchor.
   */
  readonly floats: readonly PlacedFloat[];
  /** The floats that would move their own anchor to the next page. The text continues there before their anchor. */
  readonly deferred?: ReadonlySet<ModelTreeNode>;
}

/** Returns surroundings for text that isn't on a page: its own region is used as the page. */
export function createStandaloneSurroundings(width: number): PageSurroundings {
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

/** Returns the floats after their text was moved down by a distance. */
export function moveFloatsDown(floats: readonly PlacedFloat[], distance: number): readonly PlacedFloat[] {
  return distance ? floats.map((float) => (float.followsText ? moveFloat(float, 0, distance) : float)) : floats;
}
