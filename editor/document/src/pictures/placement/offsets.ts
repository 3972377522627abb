import { FeatureFlagKey } from "@zorvy/constants";
import { featureFlags } from "@zorvy/editor-shared";
import type { Point } from "@zorvy/graphics";
import { findPictureFrame, type PageLayout, type PlacedLine, projectCursor } from "@zorvy/mapper";
import { AnchorDrawingNode, type Snapshot, type TreePictureNode } from "@zorvy/zizove";
import { edit } from "../../editing/TrackingSwitch.ts";
import { cursorBefore } from "../../positions/positions.ts";

/** The position of a floating picture relative to its origin, in pixels. */
export interface PictureOffsets {
  readonly posOffsetH: number;
  readonly posOffsetV: number;
}

/**
 * Whether a floating picture moves vertically with its anchor paragraph, or has a fixed position on that paragraph's
 * page.
 */
export type Binding = "paragraph" | "page";

export function isPageBindingAvailable(): boolean {
  return featureFlags.isOn(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE);
}

/** Returns the binding of a picture. An inline picture belongs to its paragraph. */
export function bindingOf({ drawing }: TreePictureNode): Binding {
  return AnchorDrawingNode.is(drawing) && drawing.positionV?.relativeFrom === "page" ? "page" : "paragraph";
}

/**
 * Returns the first line of a picture's anchor paragraph in the column or cell that contains the picture, or
 * `undefined` if the page doesn't display it.
 */
export function anchorLineOf(picture: TreePictureNode, page: PageLayout): PlacedLine | undefined {
  const line = findPictureFrame(picture, page) && projectCursor([page], cursorBefore(picture))?.line;
  return line?.flow.parts.find((part): part is PlacedLine => "line" in part && part.paragraph === line.paragraph);
}

/**
 * Returns the point on the page that the offsets of a picture are relative to. The argument is the first line of its
 * anchor paragraph.
 */
export function getPictureDragOrigin({ container, flow, y }: PlacedLine, binding: Binding): Point {
  if (binding === "paragraph") return { x: container.x, y };
  // Objects in a cell are positioned relative to the cell instead of the page.
  return flow.cell ? container : { x: 0, y: 0 };
}

export function offsetsFrom(origin: Point, corner: Point): PictureOffsets {
  return { posOffsetH: corner.x - origin.x, posOffsetV: corner.y - origin.y };
}

/** Returns the offsets that correspond to a picture's displayed position, even if it is aligned or inline. */
export function shownOffsets(picture: TreePictureNode, page: PageLayout): PictureOffsets | undefined {
  const line = anchorLineOf(picture, page);
  return line && offsetsFrom(getPictureDragOrigin(line, bindingOf(picture)), findPictureFrame(picture, page)!);
}

/** Returns the position data of a floating drawing. */
export function positionDataOf({ posOffsetH, posOffsetV }: PictureOffsets, binding: Binding): Snapshot {
  // Rounding avoids changes that are only floating-point errors. Adding 0 turns -0 into 0, which JSON preserves.
  const rounded = (offset: number) => Math.round(offset * 100) / 100 + 0;
  return {
    useSimplePosition: false,
    positionH: { relativeFrom: binding === "page" ? "page" : "column", posOffset: rounded(posOffsetH) },
    positionV: { relativeFrom: binding, posOffset: rounded(posOffsetV) },
  };
}

/** Only valid within a command. */
export function writeOffsets(picture: TreePictureNode, offsets: PictureOffsets, binding: Binding): void {
  edit().updateElement(picture, positionDataOf(offsets, binding), false, ["drawing"]);
}
