import type { Box } from "@zorvy/graphics";
import { boundingBoxOf, findPictureFrame, type PageLayout, type PictureFrame, type PlacedLine } from "@zorvy/mapper";
import type { TreePictureNode } from "@zorvy/zizove";
import { takesSpace } from "../wrapping.ts";
import { anchorLineOf, bindingOf, getPictureDragOrigin, offsetsFrom, type PictureOffsets } from "./offsets.ts";

/** Moves a ghost to the nearest place on a page where its picture can stand. */
export function constrainGhostToPage(picture: TreePictureNode, ghost: PictureFrame, page: PageLayout): PictureFrame {
  const { width, height, body } = page;
  // Below the text, such a picture would take its paragraph to the next page.
  const staysInText = takesSpace(picture) && bindingOf(picture) === "paragraph" && picture.closestRoot.isRoot;
  return movedInto(ghost, { x: 0, y: 0, width, height: staysInText ? body.y + body.height : height });
}

/** Moves a frame into the cell in which a line stands, if text makes way for its picture. The cell grows downwards. */
export function fitIntoCell(picture: TreePictureNode, frame: PictureFrame, { flow }: PlacedLine): PictureFrame {
  return flow.cell && takesSpace(picture) ? movedInto(frame, { ...flow, height: Number.POSITIVE_INFINITY }) : frame;
}

/**
 * The nearest offsets that keep a picture on its page and in its cell. They stay as they are if the page doesn't have
 * it.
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

/** What is too large for the area begins where that does. */
function movedInto(frame: PictureFrame, area: Box): PictureFrame {
  const { x, y, width, height } = boundingBoxOf(frame);
  return {
    ...frame,
    x: frame.x + Math.max(area.x, Math.min(x, area.x + area.width - width)) - x,
    y: frame.y + Math.max(area.y, Math.min(y, area.y + area.height - height)) - y,
  };
}
