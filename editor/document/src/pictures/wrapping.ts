import type { PageLayout } from "@zorvy/mapper";
import { VUnreachableError } from "@zorvy/utils";
import {
  AnchorDrawingNode,
  AnchorWrapNoneSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
  InlineDrawingNode,
  type Snapshot,
  type TreePictureNode,
} from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { toData } from "../instructions/snapshots.ts";
import { nextPictureRelativeHeight } from "./nextPictureRelativeHeight.ts";
import { positionDataOf, shownOffsets } from "./placement/offsets.ts";
import { selectPicture } from "./selectPicture.ts";

/** The ways in which text wraps around a picture, in the order of the menu. */
export const wrapModes = ["inline", "wrapSquare", "wrapTopAndBottom", "behindText", "inFrontOfText"] as const;
export type WrapMode = (typeof wrapModes)[number];

/** The sides of a picture on which text can be. */
export const squareWrapSides = ["bothSides", "left", "right", "largest"] as const;
export type SquareWrapSide = (typeof squareWrapSides)[number];

const distanceKeys = { top: "distT", bottom: "distB", left: "distL", right: "distR" } as const;
export type IndentSide = keyof typeof distanceKeys;

/** One eighth of an inch, so that the text doesn't touch the picture. */
const SIDE_DISTANCE = 12;

export function wrapModeOf({ drawing }: TreePictureNode): WrapMode {
  if (!AnchorDrawingNode.is(drawing)) return "inline";
  if (AnchorWrapSquareSettings.is(drawing.wrap)) return "wrapSquare";
  if (AnchorWrapTopAndBottomSettings.is(drawing.wrap)) return "wrapTopAndBottom";
  return drawing.behindDoc ? "behindText" : "inFrontOfText";
}

/** Whether text wraps around a floating picture. */
export function hasTextWrapping(picture: TreePictureNode): boolean {
  const mode = wrapModeOf(picture);
  return mode === "wrapSquare" || mode === "wrapTopAndBottom";
}

/** Returns the distances between a picture and the text that its wrap mode supports, in pixels. */
export function textDistancesOf(picture: TreePictureNode): Partial<Record<IndentSide, number>> {
  const wrap = wrapOf(picture);
  if (!AnchorWrapSquareSettings.is(wrap) && !AnchorWrapTopAndBottomSettings.is(wrap)) return {};
  const adjacent = AnchorWrapSquareSettings.is(wrap) && { left: wrap.distL, right: wrap.distR };
  return { top: wrap.distT, bottom: wrap.distB, ...adjacent };
}

/** Returns `undefined` unless the wrap mode is "wrapSquare". */
export function squareWrapSideOf(picture: TreePictureNode): SquareWrapSide | undefined {
  const wrap = wrapOf(picture);
  return AnchorWrapSquareSettings.is(wrap) ? (wrap.wrapText as SquareWrapSide) : undefined;
}

function wrapOf({ drawing }: TreePictureNode) {
  return AnchorDrawingNode.is(drawing) ? drawing.wrap : undefined;
}

/** Sets the wrap mode of a picture, and selects it. A picture that becomes floating keeps its position on `page`. */
export const setPictureWrapMode = command(
  { actionName: "setPictureWrapMode", revisionsNotSupported: true },
  (picture: TreePictureNode, mode: WrapMode, page?: PageLayout) => {
    if (mode === wrapModeOf(picture)) return;
    const { _typeName, ...current } = toData(picture.drawing!);
    const { extent, effectExtent, unsupported } = current;
    const kept = { extent, effectExtent, unsupported };
    const drawing =
      mode === "inline"
        ? InlineDrawingNode.new(kept)
        : AnchorDrawingNode.new({
            ...(picture.isAnchor ? current : { ...kept, ...newAnchoring(picture, page) }),
            behindDoc: mode === "behindText",
            wrap: newWrap(mode, textDistancesOf(picture)),
          });
    edit().setNodeAsProperty(picture, drawing, ["drawing"]);
    selectPicture(picture);
  },
);

function newAnchoring(picture: TreePictureNode, page: PageLayout | undefined): Snapshot {
  const { posOffsetH = 0, posOffsetV = 0 } = (page && shownOffsets(picture, page)) ?? {};
  return { ...positionDataOf({ posOffsetH, posOffsetV }, "paragraph"), relativeHeight: nextPictureRelativeHeight() };
}

function newWrap(mode: Exclude<WrapMode, "inline">, { top: distT = 0, bottom: distB = 0 }) {
  switch (mode) {
    case "wrapSquare":
      return AnchorWrapSquareSettings.new({ distT, distB, distL: SIDE_DISTANCE, distR: SIDE_DISTANCE });
    case "wrapTopAndBottom":
      return AnchorWrapTopAndBottomSettings.new({ distT, distB });
    case "behindText":
    case "inFrontOfText":
      return new AnchorWrapNoneSettings();
    default:
      throw new VUnreachableError(mode, "Unexpected picture wrap mode");
  }
}

/** Has no effect unless the wrap mode is "wrapSquare". */
export const setSquareWrapSide = command(
  { actionName: "setSquareWrapSide", revisionsNotSupported: true },
  (picture: TreePictureNode, side: SquareWrapSide) => {
    if (squareWrapSideOf(picture)) edit().setNodeAsProperty(picture, side, ["drawing", "wrap", "wrapText"]);
  },
);

/** Sets one of the distances returned by `textDistancesOf`. */
export const setPictureIndent = command(
  { actionName: "setPictureIndent", revisionsNotSupported: true },
  (picture: TreePictureNode, side: IndentSide, distance: number) => {
    if (side in textDistancesOf(picture))
      edit().setNodeAsProperty(picture, distance, ["drawing", "wrap", distanceKeys[side]]);
  },
);
