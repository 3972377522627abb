import type { Edges, Point, Size } from "@zorvy/graphics";
import { boundingBoxOf, moveFrameEdges, type PictureFrame, pictureAngleOf, rotateVector } from "@zorvy/mapper";
import { clamp, roundToStep } from "@zorvy/utils";
import { AnchorDrawingNode, type TreePictureNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/** Files can't store lengths above 22 inches. */
export const MAX_PICTURE_SIDE = 2112;
/** Minimum length of a side after dragging, so that the picture can be dragged again. */
const MIN_DRAGGED_SIDE = 8;

/** A corner or edge of a frame: -1 for left or top, 1 for right or bottom, 0 for the middle. */
export type FrameHandle = Point;

/** Rounds the length of a picture's side to whole pixels, as it is stored. */
export function toStoredLength(length: number): number {
  return clamp(Math.round(length), 1, MAX_PICTURE_SIDE);
}

/**
 * Changes the width or height of a picture, and moves the corner of a floating one by `shift`. Returns `false` if the
 * size is invalid.
 */
export const resizePicture = command(
  { actionName: "pictureResize", revisionsNotSupported: true },
  (picture: TreePictureNode, size: Partial<Size>, shift: Point = { x: 0, y: 0 }) => {
    const drawing = picture.drawing!;
    const { width = drawing.extent!.cx, height = drawing.extent!.cy } = size;
    if (![width, height].every((length) => Number.isFinite(length) && length > 0)) return false;
    const resized = (length: number, was: number) => (length === was ? was : toStoredLength(length));
    const [cx, cy] = [resized(width, drawing.extent!.cx), resized(height, drawing.extent!.cy)];
    edit().setNodeAsProperty(picture, { cx, cy }, ["drawing", "extent"]);
    if (picture.rot) {
      // Files store the additional space for a rotated picture like that for a shadow.
      const { x, y } = boundingBoxOf({ x: 0, y: 0, width: cx, height: cy, angle: pictureAngleOf(picture) });
      const [l, t] = [Math.round(-x), Math.round(-y)];
      edit().setNodeAsProperty(picture, { l, t, r: l, b: t }, ["drawing", "effectExtent"]);
    }
    for (const [key, distance] of Object.entries({ positionH: shift.x, positionV: shift.y })) {
      // An aligned picture stays aligned.
      const offset = AnchorDrawingNode.is(drawing) ? drawing[key as "positionH"]?.posOffset : undefined;
      if (offset !== undefined) edit().setNodeAsProperty(picture, offset + distance, ["drawing", key, "posOffset"]);
    }
    return true;
  },
);

/** Moves the edges of a picture outwards by the given distances in pixels, and stretches the image accordingly. */
export function stretchPicture(picture: TreePictureNode, edges: Edges): void {
  const { cx: width, cy: height } = picture.drawing!.extent!;
  const frame = moveFrameEdges({ x: 0, y: 0, width, height, angle: pictureAngleOf(picture) }, edges);
  resizePicture(picture, frame, frame);
}

/** Moves the edges of a picture outwards by the given distances in pixels, without moving or stretching the image. */
export const cropPicture = command(
  { actionName: "cropPicture", revisionsNotSupported: true },
  (picture: TreePictureNode, edges: Edges) => {
    const { cx, cy } = picture.drawing!.extent!;
    const hidden = hiddenEdgesOf(picture);
    const left = mapEdges((side) => hidden[side] - (edges[side] ?? 0));
    const whole = { x: cx + hidden.l + hidden.r, y: cy + hidden.t + hidden.b };
    const shares = mapEdges((side) => roundToStep(left[side] / whole[axisOf(side)], 0.000_01));
    const srcRect = Object.values(shares).some(Boolean) ? mirrored(shares, picture) : undefined;
    edit().setNodeAsProperty(picture, srcRect, ["srcRect"]);
    stretchPicture(picture, edges);
  },
);

/** Returns how many pixels of the image are cropped at each edge. */
export function hiddenEdgesOf(picture: TreePictureNode): Required<Edges> {
  const { cx, cy } = picture.drawing!.extent!;
  const shares = mirrored(picture.srcRect ?? {}, picture);
  const shown = { x: 1 - shares.l - shares.r, y: 1 - shares.t - shares.b };
  // An image that is cropped completely is displayed uncropped.
  if (shown.x <= 0 || shown.y <= 0) return mapEdges(() => 0);
  const whole = { x: cx / shown.x, y: cy / shown.y };
  return mapEdges((side) => shares[side] * whole[axisOf(side)]);
}

/** Returns how far the edges move when a handle is dragged by `way`. A corner keeps the aspect ratio. */
export function edgesAfterResizeDrag(frame: PictureFrame, handle: FrameHandle, way: Point): Edges {
  const { width, height } = frame;
  let { x, y } = growthOf(frame, handle, way);
  if (handle.x && handle.y) {
    // The corner moves along the diagonal, as close to the pointer as possible.
    const wanted = 1 + (x * width + y * height) / (width ** 2 + height ** 2);
    const scale = clamp(wanted, minScaleOf(Math.min(width, height)), MAX_PICTURE_SIDE / Math.max(width, height));
    [x, y] = [width * (scale - 1), height * (scale - 1)];
  } else [x, y] = [limited(x, width, MAX_PICTURE_SIDE), limited(y, height, MAX_PICTURE_SIDE)];
  return edgesAt(handle, { x, y });
}

/** Returns how far the edges move when a handle is dragged in crop mode. They never go beyond the image. */
export function edgesAfterCropDrag(
  frame: PictureFrame,
  handle: FrameHandle,
  way: Point,
  hidden: Required<Edges>,
): Edges {
  const { x, y } = growthOf(frame, handle, way);
  const limit = (growth: number, length: number, space: number) =>
    limited(growth, length, Math.min(MAX_PICTURE_SIDE, length + Math.max(space, 0)));
  return edgesAt(handle, {
    x: limit(x, frame.width, handle.x < 0 ? hidden.l : hidden.r),
    y: limit(y, frame.height, handle.y < 0 ? hidden.t : hidden.b),
  });
}

function growthOf({ angle }: PictureFrame, handle: FrameHandle, way: Point): Point {
  const { x, y } = rotateVector(way, -angle);
  return { x: x * handle.x, y: y * handle.y };
}

function limited(growth: number, length: number, longest: number): number {
  return growth && clamp(length + growth, length * minScaleOf(length), Math.max(length, longest)) - length;
}

/** Returns the smallest factor by which a drag can scale a side. */
function minScaleOf(length: number): number {
  return Math.min(1, MIN_DRAGGED_SIDE / length);
}

function edgesAt(handle: FrameHandle, { x, y }: Point): Edges {
  return { [handle.x < 0 ? "l" : "r"]: x, [handle.y < 0 ? "t" : "b"]: y };
}

/** Converts between the edges of a mirrored image and those of its frame, which are opposite. */
function mirrored({ l = 0, t = 0, r = 0, b = 0 }: Edges, { flipH, flipV }: TreePictureNode): Required<Edges> {
  return { l: flipH ? r : l, t: flipV ? b : t, r: flipH ? l : r, b: flipV ? t : b };
}

function mapEdges(value: (side: keyof Edges) => number): Required<Edges> {
  return { l: value("l"), t: value("t"), r: value("r"), b: value("b") };
}

function axisOf(side: keyof Edges): keyof Point {
  return side === "l" || side === "r" ? "x" : "y";
}
