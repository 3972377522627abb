import type { Point } from "@zorvy/graphics";
import { getCursorByOffset, type PageLayout } from "@zorvy/mapper";
import { ComplexFieldHyperlinkIdentity, type ModelTreeNode, type TreePictureNode } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { command } from "../../editing/command.ts";
import { isOpening, linksAround, partnerOf } from "../../editing/pairs.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { isAtStartOfParagraph, startOf, toCaret } from "../../places/places.ts";
import { makeRoomAt } from "../../typing/insertion.ts";
import { selectPicture } from "../selectPicture.ts";
import { computePictureDropTarget, type DropRequest } from "./computePictureDropTarget.ts";
import { clampPictureOffsets } from "./limits.ts";
import { anchorLineOf, bindingOf, type PictureOffsets, shownOffsets, writeOffsets } from "./offsets.ts";

/**
 * The text that closes up behind a picture may take its new paragraph to another page, and so call for one more try.
 */
const REANCHORINGS = 2;

/**
 * Moves a floating picture to where its ghost is, as one step of undo. `layOutPage` returns the ghost's page as the
 * document is at that moment: the paragraph that the picture is dropped on moves up when the picture has left the text
 * above it.
 */
export function movePictureOnDrop(request: DropRequest, layOutPage: () => PageLayout | undefined): void {
  commandManager.finishGrouping();
  let wanted: DropRequest | undefined = request;
  for (let pass = 0; wanted && pass <= REANCHORINGS; pass++) {
    const page = layOutPage();
    wanted = page && reanchorPictureAtPosition(wanted, page, pass > 0);
  }
  commandManager.finishGrouping();
}

/** Anchors a picture in the text under its ghost, and returns the request for the very place that it has got. */
const reanchorPictureAtPosition = command(
  { actionName: "movePicture", revisionsNotSupported: true, forceGroup: true },
  (request: DropRequest, page: PageLayout, keepsParagraph: boolean): DropRequest | undefined => {
    const { picture } = request;
    const own = anchorLineOf(picture, page);
    const target = computePictureDropTarget(request, page, keepsParagraph ? own : undefined);
    if (!target) return undefined;
    const { line, binding, frame } = target;
    if (line !== own) {
      const start = toCaret(getCursorByOffset(line.line, Number.NEGATIVE_INFINITY) ?? startOf(line.paragraph));
      // A paragraph that has begun on another page or in another column holds the picture where it goes on.
      const links = linksAround(start.node);
      moveWhole(picture, links, () =>
        isAtStartOfParagraph(start)
          ? edit().moveToChildElement(line.paragraph, picture)
          : edit().moveToElement(makeRoomAt(start), picture, "prev"),
      );
    }
    writeOffsets(picture, target, binding);
    selectPicture(picture);
    return { ...request, ghostLocation: frame };
  },
);

/** Sets where a floating picture stands beside its paragraph, as far as its page and its cell allow. */
export const setPictureOffsets = command(
  { actionName: "setPictureOffsets", revisionsNotSupported: true, nature: "nudging" },
  (picture: TreePictureNode, offsets: Partial<PictureOffsets>, page: PageLayout) => {
    const shown = shownOffsets(picture, page);
    if (shown) writeOffsets(picture, clampPictureOffsets(picture, { ...shown, ...offsets }, page), bindingOf(picture));
  },
);

/** Moves a floating picture by a step. Several in a row are undone together. */
export function nudgePicture(picture: TreePictureNode, { x, y }: Point, page: PageLayout): void {
  const shown = shownOffsets(picture, page);
  if (shown) setPictureOffsets(picture, { posOffsetH: shown.posOffsetH + x, posOffsetV: shown.posOffsetV + y }, page);
}

/**
 * Moves a picture, and with it the links, comments and the like that hold nothing else. `links` stand around its new
 * place.
 */
function moveWhole(picture: TreePictureNode, links: readonly ModelTreeNode[], move: () => void): void {
  const pairs: (readonly [ModelTreeNode, ModelTreeNode])[] = [];
  let [start, end] = [picture.prevSibling!, picture.nextSibling!];
  while (isOpening(start) && partnerOf(start) === end) {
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
