import type { Box } from "@zorvy/graphics";
import { boundingBoxOf, findPictureFrame, type PageLayout, type PictureFrame, type PlacedLine } from "@zorvy/mapper";
import type { TreePictureNode } from "@zorvy/zizove";
import { hasTextWrapping } from "../wrapping.ts";
import { anchorLineOf, bindingOf, getPictureDragOrigin, offsetsFrom, type PictureOffsets } from "./offsets.ts";

/** Moves a frame to the nearest allowed position for a picture on a page. */
export function constrainGhostToPage(picture: TreePictureNode, ghost: PictureFrame, page: PageLayout): PictureFrame {
  const { width, height, body } = page;
  // If the picture extended below the text area, its anchor paragraph would move to the next page.
  const staysInText = hasTextWrapping(picture) && bindingOf(picture) === "paragraph" && picture.closestRoot.isRoot;
  return movedInto(ghost, { x: 0, y: 0, width, height: staysInText ? body.y + body.height : height });
}

/**
 * Moves a frame into the cell that contains `line`, if text wraps around its picture. The height isn't limited, because
 * the cell grows.
 */
export function fitIntoCell(picture: TreePictureNode, frame: PictureFrame, { flow }: PlacedLine): PictureFrame {
  return flow.cell && hasTextWrapping(picture)
    ? movedInto(frame, { ...flow, height: Number.POSITIVE_INFINITY })
    : frame;
}

/**
 * Returns the nearest offsets that keep a picture on its page and in its cell. Returns `offsets` unchanged if the page
 * doesn't display the picture.
 */
export function clampPictureOffsets(
  picture: TreePictureNode,
  offsets: PictureOffsets,
  page: PageLayout,
): PictureOffsets {
  const line = anchorLineOf(picture, page);
  if (!line) return offsets;
  const origin = getPictureDragOrigin(line, bindingOf(picture));
  const wanted = {
    ...findPictureFrame(picture, page)!,
    x: origin.x + offsets.posOffsetH,
    y: origin.y + offsets.posOffsetV,
  };
  return offsetsFrom(origin, fitIntoCell(picture, constrainGhostToPage(picture, wanted, page), line));
}

/** A frame that is too large begins at the top left corner of the area. */
function movedInto(frame: PictureFrame, area: Box): PictureFrame {
  const { x, y, width, height } = boundingBoxOf(frame);
  return {
    ...frame,
    x: frame.x + Math.max(area.x, Math.min(x, area.x + area.width - width)) - x,
    y: frame.y + Math.max(area.y, Math.min(y, area.y + area.height - height)) - y,
  };
}
