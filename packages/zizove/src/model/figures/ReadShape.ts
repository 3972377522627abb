import type { Edges } from "@zorvy/graphics";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { InlineDrawingNode } from "../drawings/InlineDrawingNode.ts";
import type { RelativeSize, Shape, ShapePlace } from "./Shape.ts";

/** A figure as the readers of both generations of drawings return it. */
export interface ReadFigure {
  readonly drawing: InlineDrawingNode;
  readonly shapes: readonly ReadShape[];
  readonly lineShare?: number;
  readonly relativeSize?: RelativeSize;
}

export interface ReadShape extends Shape {
  readonly picture?: { readonly embed: string; readonly srcRect: Edges };
  /** The element with its paragraphs. */
  readonly content?: OOJSON;
}

/** Moves the members of a group to where the group stands. `inner` is the group's own room as its members count. */
export function ungroup(members: readonly ReadShape[], inner: ShapePlace, group: ShapePlace): ReadShape[] {
  const { rotation: turn = 0, flipH = false, flipV = false } = group;
  const scaleX = inner.width ? group.width / inner.width : 1;
  const scaleY = inner.height ? group.height / inner.height : 1;
  const cos = Math.cos((turn * Math.PI) / 180);
  const sin = Math.sin((turn * Math.PI) / 180);
  return members.map((member) => {
    const { place } = member;
    const { rotation = 0 } = place;
    // A member that lies on its side has its width along the group's height.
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
