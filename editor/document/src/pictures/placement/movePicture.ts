import type { Point } from "@zorvy/graphics";
import { getCursorByOffset, type PageLayout } from "@zorvy/mapper";
import { ComplexFieldHyperlinkIdentity, type ModelTreeNode, type TreePictureNode } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { isStartMarker, linksAround, otherMarkerOf } from "../../editing/markers.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { isAtStartOfParagraph, startOf, toCaretPosition } from "../../positions/positions.ts";
import { splitAtCaret } from "../../typing/insertion.ts";
import { selectPicture } from "../selectPicture.ts";
import { computePictureDropTarget, type DropRequest } from "./computePictureDropTarget.ts";
import { clampPictureOffsets } from "./limits.ts";
import { anchorLineOf, bindingOf, type PictureOffsets, shownOffsets, writeOffsets } from "./offsets.ts";

/**
 * After a picture was moved, its new anchor paragraph may move to another page. Then the position is corrected, up to
 * this many times.
 */
const MAX_REANCHORINGS = 2;

/**
 * Moves a floating picture to a new frame, as one undo step. `layOutPage` returns the page of that frame with an
 * up-to-date layout: moving the picture can also move the text around its new position.
 */
export function movePictureOnDrop(request: DropRequest, layOutPage: () => PageLayout | undefined): void {
  commandManager.finishGrouping();
  let wanted: DropRequest | undefined = request;
  for (let pass = 0; wanted && pass <= MAX_REANCHORINGS; pass++) {
    const page = layOutPage();
    wanted = page && reanchorPictureAtPosition(wanted, page, pass > 0);
  }
  commandManager.finishGrouping();
}

/**
 * Anchors a picture in the text below its new frame. Returns a request for the same position if it has to be repeated.
 */
const reanchorPictureAtPosition = command(
  { actionName: "movePicture", revisionsNotSupported: true, forceGroup: true },
  (request: DropRequest, page: PageLayout, keepsParagraph: boolean): DropRequest | undefined => {
    const { picture } = request;
    const own = anchorLineOf(picture, page);
    const target = computePictureDropTarget(request, page, keepsParagraph ? own : undefined);
    if (!target) return undefined;
    const { line, binding, frame } = target;
    if (line !== own) {
      const start = toCaretPosition(getCursorByOffset(line.line, Number.NEGATIVE_INFINITY) ?? startOf(line.paragraph));
      // If the paragraph begins on another page or in another column, the picture is anchored where the paragraph
      // continues.
      const links = linksAround(start.node);
      moveWithMarkers(picture, links, () =>
        isAtStartOfParagraph(start)
          ? edit().moveToChildElement(line.paragraph, picture)
          : edit().moveToElement(splitAtCaret(start), picture, "prev"),
      );
    }
    writeOffsets(picture, target, binding);
    selectPicture(picture);
    return { ...request, ghostLocation: frame };
  },
);

/** Sets the offsets of a floating picture from its origin, limited to its page and cell. */
export const setPictureOffsets = command(
  { actionName: "setPictureOffsets", revisionsNotSupported: true, nature: "nudging" },
  (picture: TreePictureNode, offsets: Partial<PictureOffsets>, page: PageLayout) => {
    const shown = shownOffsets(picture, page);
    if (shown) writeOffsets(picture, clampPictureOffsets(picture, { ...shown, ...offsets }, page), bindingOf(picture));
  },
);

/** Moves a floating picture by a step. Several consecutive steps are undone together. */
export function nudgePicture(picture: TreePictureNode, { x, y }: Point, page: PageLayout): void {
  const shown = shownOffsets(picture, page);
  if (shown) setPictureOffsets(picture, { posOffsetH: shown.posOffsetH + x, posOffsetV: shown.posOffsetV + y }, page);
}

/**
 * Moves a picture with the links, comments and bookmarks that contain nothing else. `links` are those around its new
 * position.
 */
function moveWithMarkers(picture: TreePictureNode, links: readonly ModelTreeNode[], move: () => void): void {
  const pairs: (readonly [ModelTreeNode, ModelTreeNode])[] = [];
  let [start, end] = [picture.prevSibling!, picture.nextSibling!];
  while (isStartMarker(start) && otherMarkerOf(start) === end) {
    pairs.push([start, end]);
    [start, end] = [start.prevSibling!, end.nextSibling!];
  }
  const isInLink = links.some((link) => pairs.every(([start]) => start !== link));
  move();
  let [first, last]: [ModelTreeNode, ModelTreeNode] = [picture, picture];
  for (const [start, end] of pairs) {
    if (isInLink && ComplexFieldHyperlinkIdentity.is(start)) edit().deleteElement(start);
    else [first, last] = [edit().moveToElement(first, start, "prev"), edit().moveToElement(last, end)];
  }
}
