import type { Edges } from "@zorvy/graphics";
import { type Point, viewport } from "@zorvy/graphics";
import { findPictureFrame, moveFrameEdges } from "@zorvy/mapper";
import type { TreePictureNode } from "@zorvy/zizove";
import { showsSelection } from "../../selection/activeStory.ts";
import type { HitTarget } from "../../selection/pointer/HitTarget.ts";
import type { PointerGesture } from "../../selection/pointer/PointerTool.ts";
import { layOutPage } from "../../selection/screen/findOnPages.ts";
import { selectionReveal } from "../../selection/screen/SelectionReveal.ts";
import { documentView } from "../../view/DocumentView.ts";
import { type PagedFrame, pictureStore } from "../PictureStore.ts";
import { computePictureDropTarget } from "../placement/computePictureDropTarget.ts";
import { movePictureOnDrop } from "../placement/movePicture.ts";
import {
  cropPicture,
  edgesAfterCropDrag,
  edgesAfterResizeDrag,
  type FrameHandle,
  hiddenEdgesOf,
  stretchPicture,
} from "../reframePicture.ts";

/** Drags a floating picture, and displays the frame that it would get. */
export function dragFloatingPicture(picture: TreePictureNode, press: HitTarget): PointerGesture {
  const frame = findPictureFrame(picture, press.page)!;
  const ghostAt = ({ modelXY: { x, y }, page, pageIndex }: HitTarget) => {
    const ghostLocation = { ...frame, x: frame.x + x - press.modelXY.x, y: frame.y + y - press.modelXY.y };
    const target = showsSelection(pageIndex) ? computePictureDropTarget({ picture, ghostLocation }, page) : undefined;
    return target && { ...target.frame, pageIndex };
  };
  const gesture = createGhostGesture(picture, ghostAt, (_, ghostLocation) =>
    movePictureOnDrop({ picture, ghostLocation }, () => layOutPage(ghostLocation.pageIndex)),
  );
  return { ...gesture, movesContent: true };
}

/** Resizes or crops the selected picture by a handle. `press` is relative to the window. */
export function dragHandle(
  picture: TreePictureNode,
  frame: PagedFrame,
  handle: FrameHandle,
  press: Point,
): PointerGesture {
  const start = documentView.pages!.fromScreen(press);
  const { isCropping } = pictureStore;
  const edgesAt = ({ scrollPaneXY: { x, y } }: HitTarget): Edges => {
    const zoom = viewport.zoom.value;
    const way = { x: (x - start.x) / zoom, y: (y - start.y) / zoom };
    return isCropping
      ? edgesAfterCropDrag(frame, handle, way, hiddenEdgesOf(picture))
      : edgesAfterResizeDrag(frame, handle, way);
  };
  return createGhostGesture(
    picture,
    (hit) => ({ ...frame, ...moveFrameEdges(frame, edgesAt(hit)) }),
    (hit) => (isCropping ? cropPicture : stretchPicture)(picture, edgesAt(hit)),
  );
}

/**
 * Returns a gesture that only displays a ghost frame, and runs the command on release. Does nothing if there is no
 * ghost.
 */
function createGhostGesture(
  picture: TreePictureNode,
  ghostAt: (hit: HitTarget) => PagedFrame | undefined,
  finish: (hit: HitTarget, ghost: PagedFrame) => void,
): PointerGesture {
  const { drawing } = picture;
  // During the drag, the user may delete the picture by a key, or undo the command that made it floating.
  const find = (hit: HitTarget) => (!picture.destroyed && picture.drawing === drawing ? ghostAt(hit) : undefined);
  return {
    move: (hit) => (pictureStore.ghost = find(hit)),
    cancel: () => (pictureStore.ghost = undefined),
    drop(hit) {
      pictureStore.ghost = undefined;
      const ghost = find(hit);
      if (ghost) finish(hit, ghost);
      selectionReveal.cancel();
    },
  };
}
