import type { PictureInsertion } from "@zorvy/editor-shared/pictures";
import type { Size } from "@zorvy/graphics";
import { InlineDrawingNode, type ModelTreeNode, ParagraphIdentity, TreePictureNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { leaveToc } from "../../fields/contents/leaveToc.ts";
import { availableWidth, pageSetupAround } from "../../positions/availableWidth.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import { paragraphOf } from "../../positions/positions.ts";
import { deleteSelection, insertAtCaret, typingProps } from "../../typing/insertion.ts";
import { withRunProps } from "../../typing/typeText.ts";
import { toStoredLength } from "../reframePicture.ts";
import { embedImage } from "./embedImage.ts";

/** Minimum width of a picture in pixels, if the indents leave no space. */
const MIN_PICTURE_WIDTH = 8;

/** Replaces the selection by a picture, and moves the caret after it. Scales the picture down if it doesn't fit. */
export const insertPictureFromAsset = command({ actionName: "insertPicture" }, (insertion: PictureInsertion) => {
  const caret = deleteSelection({ isReplaced: true });
  const outside = leaveToc(caret);
  if (outside !== caret) editorSelection.setCaret(outside);
  return insertAtCaret(withRunProps(createPicture(outside.node, insertion), typingProps()));
});

/**
 * Creates a picture for the text next to a node, within a command. Scales it down to the width of the lines and the
 * height of the page.
 */
export function createPicture(position: ModelTreeNode, { asset, ...size }: PictureInsertion): TreePictureNode {
  const extent = createPictureFitter(position)(size);
  return TreePictureNode.new({ embed: embedImage(position, asset), drawing: InlineDrawingNode.new({ extent }) });
}

/** Returns a function that scales pictures down to the space in the text next to a node. */
export function createPictureFitter(position: ModelTreeNode): (size: Size) => { cx: number; cy: number } {
  const page = pageSetupAround(position);
  const { start, end, firstLineHanging } = (
    ParagraphIdentity.is(position) ? position : paragraphOf({ node: position, index: 0 })
  ).ind;
  const indents = start + end + Math.max(0, firstLineHanging);
  const space = {
    width: Math.max(MIN_PICTURE_WIDTH, Math.floor(availableWidth(position) - indents)),
    height: page.height - Math.abs(page.top) - Math.abs(page.bottom),
  };
  return ({ width, height }) => {
    const scale = Math.min(1, space.width / width, space.height / height);
    return { cx: toStoredLength(width * scale), cy: toStoredLength(height * scale) };
  };
}
