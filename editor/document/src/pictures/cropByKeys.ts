import type { Action } from "@zorvy/editor-shared";
import type { Point } from "@zorvy/graphics";
import { type CroppedEdge, pictureStore } from "./PictureStore.ts";
import { cropPicture, edgesAfterCropDrag, type FrameHandle, hiddenEdgesOf } from "./reframePicture.ts";

const handles: Readonly<Record<CroppedEdge, FrameHandle>> = {
  n: { x: 0, y: -1 },
  e: { x: 1, y: 0 },
  s: { x: 0, y: 1 },
  w: { x: -1, y: 0 },
};
const edges = Object.keys(handles) as CroppedEdge[];

const ways: Readonly<Record<string, Point>> = {
  Up: { x: 0, y: -1 },
  Down: { x: 0, y: 1 },
  Left: { x: -1, y: 0 },
  Right: { x: 1, y: 0 },
};
/** In pixels, by modifier key. */
const steps = { "": 5, "Mod+": 1 };

const isEnabled = () => pictureStore.isCropping;

const stepTo = (name: string, key: string, by: 1 | -1): Action => ({
  name,
  keys: [key],
  isEnabled,
  run() {
    pictureStore.croppedEdge = edges.at((edges.indexOf(pictureStore.croppedEdge) + by) % edges.length)!;
  },
});

/** Moves the current edge like a drag with the pointer. Does nothing if the arrow is parallel to the edge. */
function move({ x, y }: Point): void {
  const { selectedPicture: picture, selectedFrame: frame } = pictureStore;
  const handle = handles[pictureStore.croppedEdge];
  if (!picture || !frame || !(x * handle.x + y * handle.y)) return;
  cropPicture(picture, edgesAfterCropDrag(frame, handle, { x, y }, hiddenEdgesOf(picture)));
}

/** Keys in crop mode: Tab selects the next edge, and the arrow keys move it. */
export const cropByKeys: readonly Action[] = [
  stepTo("nextCroppedEdge", "Tab", 1),
  stepTo("previousCroppedEdge", "Shift+Tab", -1),
  ...Object.entries(ways).flatMap(([way, { x, y }]) =>
    Object.entries(steps).map(
      ([held, step]): Action => ({
        name: `cropPicture${way}${step}`,
        keys: [`${held}Arrow${way}`],
        repeats: true,
        edits: true,
        isEnabled,
        run: () => move({ x: x * step, y: y * step }),
      }),
    ),
  ),
];
