import type { PictureInsertion } from "@zorvy/editor-shared/pictures";
import { InlineDrawingNode, type ModelTreeNode, TreePictureNode } from "@zorvy/zizove";
import { command } from "../../editing/command.ts";
import { availableWidth, pageSetupAround } from "../../places/availableWidth.ts";
import { deleteSelection, insertAtCaret, typingProps } from "../../typing/insertion.ts";
import { withRunProps } from "../../typing/typeText.ts";
import { toExtent } from "../reframePicture.ts";
import { embedImage } from "./embedImage.ts";

/** Puts a picture in the place of the selection, and the caret behind it. One that doesn't fit there is made smaller. */
export const insertPictureFromAsset = command({ actionName: "insertPicture" }, (insertion: PictureInsertion) => {
  const { node } = deleteSelection({ isReplaced: true });
  return insertAtCaret(withRunProps(newPicture(node, insertion), typingProps()));
});

/** Makes a picture for the text beside a node, within a command: no wider than its column or cell, nor higher than its page. */
export function newPicture(place: ModelTreeNode, { asset, width, height }: PictureInsertion): TreePictureNode {
  const page = pageSetupAround(place);
  const scale = Math.min(
    1,
    Math.floor(availableWidth(place)) / width,
    (page.height - Math.abs(page.top) - Math.abs(page.bottom)) / height,
  );
  const extent = { cx: toExtent(width * scale), cy: toExtent(height * scale) };
  return TreePictureNode.new({ embed: embedImage(place, asset), drawing: InlineDrawingNode.new({ extent }) });
}
