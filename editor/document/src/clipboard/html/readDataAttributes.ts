/*
 * Rebuilds pictures and sections of pasted HTML from their data attributes and CSS, as plain
 * snapshots for the model. Lengths in data attributes pass through `lengthOf` and names through
 * `oneOf`, so a damaged attribute leads to a default value or `undefined` instead of an exception.
 */
import { cssLength, type Declarations } from "@zorvy/editor-shared/css";
import { clamp } from "@zorvy/utils";
import {
  AnchorDrawingNode,
  AnchorWrapNoneSettings,
  AnchorWrapSquareSettings,
  AnchorWrapTopAndBottomSettings,
  InlineDrawingNode,
  type Snapshot,
} from "@zorvy/zizove";
import { MAX_PAGE_COLUMNS, MIN_CONTENT_SIZE } from "../../pageSetup/geometry.ts";
import { squareWrapSides } from "../../pictures/wrapping.ts";
import { distanceNames, marginNames } from "./clipboardHtml.ts";
import { limitLength } from "./readFormatting.ts";

/**
 * The order matters in these lists: `oneOf` falls back to the first entry, so an unknown
 * horizontal origin becomes "column".
 */
const horizontalOrigins = ["column", "margin", "page", "character"];
const verticalOrigins = ["paragraph", "margin", "page", "line"];
const sectionTypes = ["nextPage", "continuous", "evenPage", "oddPage", "nextColumn"];

/** Returns the frame and rotation of a picture. A width or height that isn't defined is `undefined`. */
export function readPicture(image: HTMLElement, css: Declarations): Snapshot {
  const side = (name: string) => {
    // The attribute counts only if the CSS has no readable length. A CSS length of 0 still wins,
    // and then makes the side `undefined`.
    const length = cssLength(css.get(name)) ?? cssLength(image.getAttribute(name));
    return length && length > 0 ? length : undefined;
  };
  const degrees = Math.round(Number(/rotate\((-?[\d.]{1,12})deg\)/.exec(css.get("transform") ?? "")?.[1]));
  // Brings the angle into 0 to 359 before scaling: -90 becomes 270, then 16,200,000. Without a
  // rotation, `degrees` is NaN, which ends as `undefined`, just like 0 or 360.
  const rot = (((degrees % 360) + 360) % 360) * 60_000 || undefined;
  return { rot, drawing: { ...wrapToDrawing(image.dataset), extent: { cx: side("width"), cy: side("height") } } };
}

function wrapToDrawing(data: DOMStringMap): Snapshot {
  const distances = Object.fromEntries(distanceNames.map((name) => [name, Math.max(0, lengthOf(data[name]) ?? 0)]));
  const position = (axis: "H" | "V", origins: string[]) => ({
    relativeFrom: oneOf(origins, data[`relativeFrom${axis}`]),
    posOffset: lengthOf(data[`posOffset${axis}`]) ?? 0,
  });
  const floating = {
    _typeName: AnchorDrawingNode._typeName,
    positionH: position("H", horizontalOrigins),
    positionV: position("V", verticalOrigins),
  };
  switch (data.wrapType) {
    case "wrapTopAndBottom": {
      const { distT, distB } = distances;
      return { ...floating, wrap: { _typeName: AnchorWrapTopAndBottomSettings._typeName, distT, distB } };
    }
    case "wrapSquare": {
      const wrapText = oneOf(squareWrapSides, data.wrapText);
      return { ...floating, wrap: { _typeName: AnchorWrapSquareSettings._typeName, ...distances, wrapText } };
    }
    case "inFrontOfText":
    case "behindText": {
      const behindDoc = data.wrapType === "behindText";
      // Here the distances belong to the drawing itself, whereas square wrapping keeps them in
      // `wrap`.
      return { ...floating, ...distances, behindDoc, wrap: { _typeName: AnchorWrapNoneSettings._typeName } };
    }
    default:
      // Without a known wrap type, the picture is inline, and its position and distances are
      // dropped.
      return { _typeName: InlineDrawingNode._typeName };
  }
}

/**
 * Returns the page setup of a section, or `undefined` if the element isn't a section or its pages have no space for
 * text.
 */
export function readSection({ dataset: data }: HTMLElement): Snapshot | undefined {
  if (data.section !== "true") return undefined;
  // The orientation comes first, then width and height. Missing sizes count as 0, which leaves no
  // space for text.
  const [orient, ...size] = data.pgSz?.split(" ") ?? [];
  const [w = 0, h = 0] = size.map(lengthOf);
  const margins = data.pgMar?.split(" ") ?? [];
  const pgMar = Object.fromEntries(marginNames.map((name, at) => [name, Math.max(0, lengthOf(margins[at]) ?? 0)]));
  // The gutter takes width only: a page 800 wide with side margins of 100 and a gutter of 20 keeps
  // 580.
  if (Math.min(w - pgMar.left! - pgMar.right! - pgMar.gutter!, h - pgMar.top! - pgMar.bottom!) < MIN_CONTENT_SIZE)
    return undefined;
  const pgSz = { w, h, orient: oneOf(["portrait", "landscape"], orient) };
  return { type: oneOf(sectionTypes, data.type), pgSz, pgMar, cols: readSectionColumns(data) };
}

function readSectionColumns({
  colsEqualWidth,
  colsNum,
  colsSpace,
  colsSep,
  colsColWidths,
  colsColSpaces,
}: DOMStringMap) {
  // Negative sizes become 0, but missing ones stay `undefined`, so that the filter and the default
  // space below can detect them.
  const size = (text: string | undefined) => (lengthOf(text) === undefined ? undefined : Math.max(0, lengthOf(text)!));
  const spaces = colsColSpaces?.split(" ") ?? [];
  // Widths and spaces are paired by index before empty columns are removed, otherwise later spaces
  // would move to the wrong column.
  const col = (colsColWidths?.split(" ", MAX_PAGE_COLUMNS) ?? [])
    .map((width, at) => ({ w: size(width), space: size(spaces[at]) }))
    .filter(({ w, space }) => w !== undefined || space !== undefined);
  // Missing, unreadable or zero counts become 1.
  const num = clamp(Math.round(Number(colsNum)) || 1, 1, MAX_PAGE_COLUMNS);
  return { equalWidth: colsEqualWidth !== "0", num, space: size(colsSpace) ?? 48, sep: colsSep === "1", col };
}

function lengthOf(text: string | undefined): number | undefined {
  return limitLength(cssLength(text));
}

/** Returns `value` if it is one of `values`, otherwise the first of them. */
function oneOf(values: readonly string[], value: string | undefined): string {
  return values.find((known) => known === value) ?? values[0]!;
}
