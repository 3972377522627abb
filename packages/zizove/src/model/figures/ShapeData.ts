import type { Edges } from "@zorvy/graphics";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import type { RelativeSize, Shape, ShapePosition } from "./Shape.ts";

/** A figure, as read from either DrawingML or VML. */
export interface FigureData {
  readonly drawing: InlineDrawingNode;
  readonly shapes: readonly ShapeData[];
  readonly lineShare?: number;
  readonly relativeSize?: RelativeSize;
}

export interface ShapeData extends Shape {
  readonly picture?: { readonly embed: string; readonly srcRect: Edges };
  /** The element that contains the paragraphs of the shape. */
  readonly content?: OOJSON;
}

/**
 * Converts the coordinates of a group's members to those of the group's parent. `inner` is the area of the group in its
 * members' coordinates.
 */
export function ungroupShapes(members: readonly ShapeData[], inner: ShapePosition, group: ShapePosition): ShapeData[] {
  const { rotation: turn = 0, flipH = false, flipV = false } = group;
  const scaleX = inner.width ? group.width / inner.width : 1;
  const scaleY = inner.height ? group.height / inner.height : 1;
  const cos = Math.cos((turn * Math.PI) / 180);
  const sin = Math.sin((turn * Math.PI) / 180);
  return members.map((member) => {
    const { place } = member;
    const { rotation = 0 } = place;
    // If a member is rotated by about 90 degrees, its width follows the height of the group.
    const liesOnSide = Math.round(rotation / 90) % 2 !== 0;
    const width = place.width * (liesOnSide ? scaleY : scaleX);
    const height = place.height * (liesOnSide ? scaleX : scaleY);
    const dx = (place.x + place.width / 2 - inner.x - inner.width / 2) * (flipH ? -scaleX : scaleX);
    const dy = (place.y + place.height / 2 - inner.y - inner.height / 2) * (flipV ? -scaleY : scaleY);
    return {
      ...member,
      place: {
        x: group.x + (group.width - width) / 2 + dx * cos - dy * sin,
        y: group.y + (group.height - height) / 2 + dx * sin + dy * cos,
        width,
        height,
        rotation: turn + (flipH === flipV ? rotation : -rotation),
        flipH: flipH !== Boolean(place.flipH),
        flipV: flipV !== Boolean(place.flipV),
      },
    };
  });
}
