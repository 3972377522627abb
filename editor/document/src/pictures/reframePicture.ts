import type { Edges, Point, Size } from "@zorvy/graphics";
import { boundingBoxOf, moveFrameEdges, type PictureFrame, pictureAngleOf, rotateVector } from "@zorvy/mapper";
import { clamp, roundToStep } from "@zorvy/utils";
import { AnchorDrawingNode, type TreePictureNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";

/** No length in a file is more than 22 inches. */
export const LONGEST_SIDE = 2112;
/** A drag leaves enough of a picture to take hold of it again. */
const SHORTEST_DRAGGED = 8;

/** A corner or an edge of a frame: -1 for the left or the top, 1 for the right or the bottom, 0 for the middle. */
export type Handle = Point;

/** A side of a picture as it is stored: in whole pixels. */
export function toExtent(length: number): number {
  return clamp(Math.round(length), 1, LONGEST_SIDE);
}

/**
 * Gives a picture another width, height or both, and moves the corner of a floating one. Returns whether that is a
 * size.
 */
export const resizePicture = command(
  { actionName: "pictureResize", revisionsNotSupported: true },
  (picture: TreePictureNode, size: Partial<Size>, shift: Point = { x: 0, y: 0 }) => {
    const drawing = picture.drawing!;
    const { width = drawing.extent!.cx, height = drawing.extent!.cy } = size;
    if (![width, height].every((length) => Number.isFinite(length) && length > 0)) return false;
    const resized = (length: number, was: number) => (length === was ? was : toExtent(length));
    const [cx, cy] = [resized(width, drawing.extent!.cx), resized(height, drawing.extent!.cy)];
    edit().setNodeAsProperty(picture, { cx, cy }, ["drawing", "extent"]);
    if (picture.rot) {
      // Files say what a rotation adds to the frame as if it were a shadow.
      const { x, y } = boundingBoxOf({ x: 0, y: 0, width: cx, height: cy, angle: pictureAngleOf(picture) });
      const [l, t] = [Math.round(-x), Math.round(-y)];
      edit().setNodeAsProperty(picture, { l, t, r: l, b: t }, ["drawing", "effectExtent"]);
    }
    for (const [key, distance] of Object.entries({ positionH: shift.x, positionV: shift.y })) {
      // A picture that is aligned stays so.
      const offset = AnchorDrawingNode.is(drawing) ? drawing[key as "positionH"]?.posOffset : undefined;
      if (offset !== undefined) edit().setNodeAsProperty(picture, offset + distance, ["drawing", key, "posOffset"]);
    }
    return true;
  },
);

/** Moves the edges of a picture outwards by so many pixels, and stretches its image with them. */
export function stretchPicture(picture: TreePictureNode, edges: Edges): void {
  const { cx: width, cy: height } = picture.drawing!.extent!;
  const frame = moveFrameEdges({ x: 0, y: 0, width, height, angle: pictureAngleOf(picture) }, edges);
  resizePicture(picture, frame, frame);
}

/** Moves the edges of a picture outwards by so many pixels, over an image that stays as it lies. */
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

/** How many pixels of the image are cut off beyond each edge of the frame. */
export function hiddenEdgesOf(picture: TreePictureNode): Required<Edges> {
  const { cx, cy } = picture.drawing!.extent!;
  const shares = mirrored(picture.srcRect ?? {}, picture);
  const shown = { x: 1 - shares.l - shares.r, y: 1 - shares.t - shares.b };
  // A cut that leaves nothing is painted as none.
  if (shown.x <= 0 || shown.y <= 0) return mapEdges(() => 0);
  const whole = { x: cx / shown.x, y: cy / shown.y };
  return mapEdges((side) => shares[side] * whole[axisOf(side)]);
}

/** How the edges move when a handle is dragged along a way on the page. A corner keeps the proportions. */
export function edgesAfterResizeDrag(frame: PictureFrame, handle: Handle, way: Point): Edges {
  const { width, height } = frame;
  let { x, y } = growthOf(frame, handle, way);
  if (handle.x && handle.y) {
    // The corner follows the pointer along the diagonal.
    const wanted = 1 + (x * width + y * height) / (width ** 2 + height ** 2);
    const scale = clamp(wanted, leastOf(Math.min(width, height)), LONGEST_SIDE / Math.max(width, height));
    [x, y] = [width * (scale - 1), height * (scale - 1)];
  } else [x, y] = [limited(x, width, LONGEST_SIDE), limited(y, height, LONGEST_SIDE)];
  return edgesAt(handle, { x, y });
}

/** How the edges move when a handle is dragged to crop the picture. No edge goes beyond the image. */
export function edgesAfterCropDrag(frame: PictureFrame, handle: Handle, way: Point, hidden: Required<Edges>): Edges {
  const { x, y } = growthOf(frame, handle, way);
  const limit = (growth: number, length: number, room: number) =>
    limited(growth, length, Math.min(LONGEST_SIDE, length + Math.max(room, 0)));
  return edgesAt(handle, {
    x: limit(x, frame.width, handle.x < 0 ? hidden.l : hidden.r),
    y: limit(y, frame.height, handle.y < 0 ? hidden.t : hidden.b),
  });
}

function growthOf({ angle }: PictureFrame, handle: Handle, way: Point): Point {
  const { x, y } = rotateVector(way, -angle);
  return { x: x * handle.x, y: y * handle.y };
}

function limited(growth: number, length: number, longest: number): number {
  return growth && clamp(length + growth, length * leastOf(length), Math.max(length, longest)) - length;
}

/** The least share of a side that a drag leaves. */
function leastOf(length: number): number {
  return Math.min(1, SHORTEST_DRAGGED / length);
}

function edgesAt(handle: Handle, { x, y }: Point): Edges {
  return { [handle.x < 0 ? "l" : "r"]: x, [handle.y < 0 ? "t" : "b"]: y };
}

/** The edges of a mirrored image are the opposite ones of its frame. */
function mirrored({ l = 0, t = 0, r = 0, b = 0 }: Edges, { flipH, flipV }: TreePictureNode): Required<Edges> {
  return { l: flipH ? r : l, t: flipV ? b : t, r: flipH ? l : r, b: flipV ? t : b };
}

function mapEdges(value: (side: keyof Edges) => number): Required<Edges> {
  return { l: value("l"), t: value("t"), r: value("r"), b: value("b") };
}

function axisOf(side: keyof Edges): keyof Point {
  return side === "l" || side === "r" ? "x" : "y";
}
