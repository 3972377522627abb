import { FeatureFlagKey } from "@zorvy/constants";
import { featureFlags } from "@zorvy/editor-shared";
import type { Point } from "@zorvy/graphics";
import { findPictureFrame, type PageLayout, type PlacedLine, projectCursor } from "@zorvy/mapper";
import { AnchorDrawingNode, type Snapshot, type TreePictureNode } from "@zorvy/zizove";
import { edit } from "../../editing/TrackingSwitch.ts";
import { before } from "../../places/places.ts";

/** Where the frame of a floating picture begins, in pixels from its origin. */
export interface PictureOffsets {
  readonly posOffsetH: number;
  readonly posOffsetV: number;
}

/** Whether a floating picture goes up and down with its paragraph, or keeps its place on that paragraph's page. */
export type Binding = "paragraph" | "page";

export function isPageBindingAvailable(): boolean {
  return featureFlags.isOn(FeatureFlagKey.PICTURE_TEXT_WRAP_PAGE);
}

/** What a picture is bound to. One in a line goes with its paragraph. */
export function bindingOf({ drawing }: TreePictureNode): Binding {
  return AnchorDrawingNode.is(drawing) && drawing.positionV?.relativeFrom === "page" ? "page" : "paragraph";
}

/**
 * The line with which a picture's paragraph begins in the column or cell that has the picture. Nothing on other pages.
 */
export function anchorLineOf(picture: TreePictureNode, page: PageLayout): PlacedLine | undefined {
  const line = findPictureFrame(picture, page) && projectCursor([page], before(picture))?.line;
  return line?.flow.parts.find((part): part is PlacedLine => "line" in part && part.paragraph === line.paragraph);
}

/** The point of the page that a picture's offsets count from, given the line with which its paragraph begins. */
export function getPictureDragOrigin({ container, flow, y }: PlacedLine, binding: Binding): Point {
  if (binding === "paragraph") return { x: container.x, y };
  // A cell is the page of what floats in it.
  return flow.cell ? container : { x: 0, y: 0 };
}

export function offsetsFrom(origin: Point, corner: Point): PictureOffsets {
  return { posOffsetH: corner.x - origin.x, posOffsetV: corner.y - origin.y };
}

/** The offsets of the place where a page shows a picture, be that an aligned one or one in a line. */
export function shownOffsets(picture: TreePictureNode, page: PageLayout): PictureOffsets | undefined {
  const line = anchorLineOf(picture, page);
  return line && offsetsFrom(getPictureDragOrigin(line, bindingOf(picture)), findPictureFrame(picture, page)!);
}

/** The members of a floating drawing that say where it stands. */
export function positionsOf({ posOffsetH, posOffsetV }: PictureOffsets, binding: Binding): Snapshot {
  // Sums of the same lengths differ in their last digits, which must not count as a change.
  // Adding 0 makes an end of -0, which JSON doesn't keep.
  const rounded = (offset: number) => Math.round(offset * 100) / 100 + 0;
  return {
    useSimplePosition: false,
    positionH: { relativeFrom: binding === "page" ? "page" : "column", posOffset: rounded(posOffsetH) },
    positionV: { relativeFrom: binding, posOffset: rounded(posOffsetV) },
  };
}

/** Within a command. */
export function writeOffsets(picture: TreePictureNode, offsets: PictureOffsets, binding: Binding): void {
  edit().updateElement(picture, positionsOf(offsets, binding), false, ["drawing"]);
}
