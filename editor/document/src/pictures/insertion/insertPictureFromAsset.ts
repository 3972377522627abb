import type { PictureInsertion } from "@zorvy/editor-shared/pictures";
import type { Size } from "@zorvy/graphics";
import { InlineDrawingNode, type ModelTreeNode, ParagraphIdentity, TreePictureNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { availableWidth, pageSetupAround } from "../../places/availableWidth.ts";
import { paragraphOf } from "../../places/places.ts";
import { deleteSelection, insertAtCaret, typingProps } from "../../typing/insertion.ts";
import { withRunProps } from "../../typing/typeText.ts";
import { toExtent } from "../reframePicture.ts";
import { embedImage } from "./embedImage.ts";

/** So wide may a picture be, in pixels, where the indents leave no room at all. */
const LEAST_WIDTH = 8;

/**
 * Puts a picture in the place of the selection, and the caret behind it. One that doesn't fit there is made smaller.
 */
export const insertPictureFromAsset = command({ actionName: "insertPicture" }, (insertion: PictureInsertion) => {
  const { node } = deleteSelection({ isReplaced: true });
  return insertAtCaret(withRunProps(newPicture(node, insertion), typingProps()));
});

/**
 * Makes a picture for the text beside a node, within a command: no wider than the lines there, nor higher than its
 * page.
 */
export function newPicture(place: ModelTreeNode, { asset, ...size }: PictureInsertion): TreePictureNode {
  const extent = fitterAt(place)(size);
  return TreePictureNode.new({ embed: embedImage(place, asset), drawing: InlineDrawingNode.new({ extent }) });
}

/** Returns what fits pictures into the text beside a node, as it is now. */
export function fitterAt(place: ModelTreeNode): (size: Size) => { cx: number; cy: number } {
  const page = pageSetupAround(place);
  const { start, end, firstLineHanging } = (
    ParagraphIdentity.is(place) ? place : paragraphOf({ node: place, index: 0 })
  ).ind;
  const indents = start + end + Math.max(0, firstLineHanging);
  const room = {
    width: Math.max(LEAST_WIDTH, Math.floor(availableWidth(place) - indents)),
    height: page.height - Math.abs(page.top) - Math.abs(page.bottom),
  };
  return ({ width, height }) => {
    const scale = Math.min(1, room.width / width, room.height / height);
    return { cx: toExtent(width * scale), cy: toExtent(height * scale) };
  };
}
