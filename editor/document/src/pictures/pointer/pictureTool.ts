/*
 * Decides what a mouse press on a picture does. The main button selects the picture and, if it is
 * floating and editable, starts `dragFloatingPicture`. Other buttons prepare the selection for the
 * context menu.
 */
import { appStore } from "@zorvy/editor-shared";
import type { PlacedPicture } from "@zorvy/mapper";
import { TreePictureNode } from "@zorvy/zizove";
import type { HitTarget } from "../../selection/pointer/HitTarget.ts";
import type { PointerGesture, PointerTool } from "../../selection/pointer/PointerTool.ts";
import { isInSelection, readOnlyTextAt, selectForContextMenu } from "../../selection/pointer/textSelectionTool.ts";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { pictureStore } from "../PictureStore.ts";
import { selectPicture } from "../selectPicture.ts";
import { dragFloatingPicture } from "./gestures.ts";

/** Selects pictures and shapes, and drags floating ones. Inline ones are dragged like text. */
export const pictureTool: PointerTool = {
  order: 50,
  cursorAt: (hit) => hit.picture && (isMovable(hit) ? "move" : "default"),
  press(hit) {
    if (hit.originalEvent.button !== 0) return selectUnderMenu(hit);
    const { picture } = hit;
    const extendsText = hit.originalEvent.shiftKey && picture?.layer === "inline";
    // These presses are declined before anything is selected, so Shift can extend a text selection
    // across an inline picture.
    if (!picture || extendsText || readOnlyTextAt(hit)) return undefined;
    select(picture);
    const node = picture.node as TreePictureNode;
    // A picture that can't be dragged is still selected by now, and gets a gesture without
    // handlers.
    return isMovable(hit) && node.isAnchor ? dragFloatingPicture(node, hit) : {};
  },
};

function selectUnderMenu(hit: HitTarget): PointerGesture {
  const { picture, pictureBehindText } = hit;
  const isAmongSelectedText = picture?.layer === "inline" && isInSelection(hit);
  // A picture behind the text counts only if it is already selected, so opening the menu over it
  // keeps it selected.
  const covered = pictureBehindText?.node === pictureStore.selectedNode ? pictureBehindText : undefined;
  if (!isAmongSelectedText && (picture ?? covered)) select(picture ?? covered!);
  else if (!isAmongSelectedText) selectForContextMenu(hit, "caret");
  // Remembers a picture behind the text only if the press selected or hit no other one, and
  // otherwise clears the previous value.
  pictureStore.behindTextTopMostPicture = picture || covered ? undefined : pictureBehindText?.node;
  return {};
}

function select({ node }: PlacedPicture): void {
  selectPicture(node);
  // The picture's anchor may be out of view.
  selectionReveal.cancel();
}

function isMovable({ picture }: HitTarget): boolean {
  return TreePictureNode.is(picture?.node) && !appStore.isReadonly;
}
