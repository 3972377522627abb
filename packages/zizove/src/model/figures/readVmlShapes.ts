/*
 * Turns the VML in a picture or object element into the same frame and flat list of shapes that
 * DrawingML gives. The first visible shape determines the frame, and groups are read recursively
 * and mapped to the place of their parent. Attributes, child elements and the inline style can all
 * describe a shape, so the readers check them in a fixed order and end with the VML default. Lines
 * take their place and geometry from their points instead of the style.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { findChildElement, isAttributeOn, readNumber } from "./attributeValues.ts";
import { findPresetGeometry, polyline, type ShapeGeometry } from "./geometries.ts";
import { readVmlFrame } from "./readVmlFrame.ts";
import { defaultTextBoxInsets, type ShapeOutline, type ShapePosition, type TextBoxSettings } from "./Shape.ts";
import { type GradientStop, middleColorOfGradient, type ShapeColor } from "./ShapeColor.ts";
import { type FigureData, type ShapeData, ungroupShapes } from "./ShapeData.ts";
import {
  readVmlColor,
  readVmlFraction,
  readVmlLength,
  readVmlLengthInEmus,
  readVmlLengths,
  readVmlPath,
  readVmlStyle,
} from "./vmlValues.ts";

/** The numbers of the shape types that have elements of their own. */
const KINDS = new Map([
  ["v:rect", 1],
  ["v:roundrect", 2],
  ["v:oval", 3],
  ["v:line", 20],
  ["v:image", 75],
]);
const PICTURE_KIND = 75;

/** Reads the VML shape in a `w:pict`, or the preview of the object in a `w:object`. */
export function readVmlShapes(holder: OOJSON): FigureData | undefined {
  // Definitions such as `v:shapetype` and hidden shapes are passed over, and siblings after the
  // first match aren't read.
  const element = holder.c_?.find(isShownShape);
  if (!element) return undefined;
  const place = readPlace(element);
  const lineShare = readLineShare(element, place);
  // A rule that is sized by the line gets no width of its own in the frame.
  const drawing = readVmlFrame(element, lineShare ? { ...place, width: 0 } : place);
  // The offset already went into the frame, so the shape itself starts at 0. Otherwise a margin of
  // 8 pixels would count twice.
  return { drawing, shapes: readShapes(element, { ...place, x: 0, y: 0 }), lineShare };
}

/**
 * Returns the length of a horizontal rule as a fraction of the line, or `undefined` if it is absolute. Without a
 * length, the rule fills the line.
 */
function readLineShare(element: OOJSON, { width }: ShapePosition): number | undefined {
  if (!isAttributeOn(element["o:hr"])) return undefined;
  const thousandths = readNumber(element["o:hrpct"]);
  // A value of 500 is half the line. If it is 0 or missing, the width decides: a width of 0 means
  // the full line, and any other is absolute.
  return thousandths ? thousandths / 1000 : width ? undefined : 1;
}

function isShownShape(element: OOJSON): boolean {
  const isShape = KINDS.has(element.t_) || /^v:(shape|group|polyline|curve|arc)$/.test(element.t_);
  return isShape && readVmlStyle(element).get("visibility") !== "hidden";
}

function readShapes(element: OOJSON, place: ShapePosition): ShapeData[] {
  if (element.t_ !== "v:group") return [readShape(element, place)];
  // Members are measured in the units of the group, which these two attributes define. With an
  // origin of 100,0 and a size of 400,400 in a place of 200 by 100 pixels, a member at (100, 200)
  // that is 200 wide and 200 high ends up at (0, 50), 100 wide and 50 high.
  const [x = 0, y = 0] = readVmlLengths(element.coordorigin);
  const [width = 0, height = 0] = readVmlLengths(element.coordsize ?? "1000,1000");
  const members = (element.c_ ?? []).filter(isShownShape).flatMap((member) => readShapes(member, readPlace(member)));
  return ungroupShapes(members, { x, y, width, height }, place);
}

function readPlace(element: OOJSON): ShapePosition {
  // The position is the sum of the plain offset and the margin, as a style may have either or
  // both.
  const style = readVmlStyle(element);
  const flip = style.get("flip") ?? "";
  const place = {
    x: readVmlLength(style.get("left")) + readVmlLength(style.get("margin-left")),
    y: readVmlLength(style.get("top")) + readVmlLength(style.get("margin-top")),
    width: readVmlLength(style.get("width")),
    height: readVmlLength(style.get("height")),
    rotation: readVmlFraction(style.get("rotation")) ?? 0,
    flipH: flip.includes("x"),
    flipV: flip.includes("y"),
  };
  // For lines, the bounds replace the position and size from the style but leave rotation and
  // flips. For other shapes, the bounds are `undefined` and the spread adds nothing.
  return { ...place, ...boundsOf(pointsOf(element)) };
}

/** Lines are positioned by their points, as alternating x and y coordinates. Other shapes have none. */
function pointsOf({ t_, from = "0,0", to = "10,10", points }: OOJSON): number[] {
  if (t_ === "v:line") return [...readVmlLengths(from), ...readVmlLengths(to)];
  // Points may be separated by spaces, so "0,0 10,5" becomes "0,0,10,5" before it is split.
  return t_ === "v:polyline" ? readVmlLengths(String(points).trim().replace(/\s+/g, ",")) : [];
}

function boundsOf(points: readonly number[]): ShapePosition | undefined {
  // Two points are the least that make a line.
  if (points.length < 4) return undefined;
  // Even indexes are x and odd ones y. For 100,400 to 300,200, this gives x 100, y 200 and a size
  // of 200 by 200. `filter` returns new arrays, so sorting leaves the points in their order.
  const xs = points.filter((_, at) => at % 2 === 0).sort((a, b) => a - b);
  const ys = points.filter((_, at) => at % 2 === 1).sort((a, b) => a - b);
  return { x: xs[0]!, y: ys[0]!, width: xs.at(-1)! - xs[0]!, height: ys.at(-1)! - ys[0]! };
}

function readShape(element: OOJSON, place: ShapePosition): ShapeData {
  // A shape type is defined only once in a file, possibly elsewhere. Its name ends with its number.
  const kind = KINDS.get(element.t_) ?? readNumber(element["o:spt"] ?? /_t(\d+)$/.exec(String(element.type))?.[1]);
  // A `v:image` has the image attributes on itself, other shapes on a child.
  const picture = readPicture(findChildElement(element, "v:imagedata") ?? element);
  // Pictures are never filled, and get an outline just when a stroke is turned on explicitly.
  const isBare = picture !== undefined || kind === PICTURE_KIND;
  const box = findChildElement(element, "v:textbox");
  const content = findChildElement(box, "w:txbxContent");
  const letters = findChildElement(element, "v:textpath");
  // Takes the name up to a quote, comma-free or not, as far as the next semicolon.
  const family = /font-family:\s*["']?([^"';]+)/.exec(String(letters?.style))?.[1] ?? "Arial";
  return {
    place,
    geometry: readGeometry(element, kind),
    fill: isBare ? undefined : readFill(element),
    outline: readOutline(element, !isBare),
    picture,
    content,
    textBox: content && readTextBox(box!, element),
    lettering: letters?.string ? { text: String(letters.string).replace(/\s+/g, " "), family } : undefined,
  };
}

function readGeometry(element: OOJSON, kind: number | undefined): ShapeGeometry | undefined {
  const points = pointsOf(element);
  const bounds = boundsOf(points);
  if (bounds) {
    const { x, y, width, height } = bounds;
    // Makes the points relative to their bounds: the line from 100,400 to 300,200 runs from (0, 1)
    // to (1, 0). A horizontal or vertical line divides 0 by 0, and `|| 0` turns that `NaN` into 0.
    return { path: polyline(...points.map((value, at) => (at % 2 ? (value - y) / height : (value - x) / width) || 0)) };
  }
  if (element.t_ === "v:roundrect") return { cornerRadius: readVmlFraction(element.arcsize) ?? 0.2 };
  // The path of the shape itself wins over the preset for its number. A `v:shape` with neither
  // number nor path is drawn as a rectangle; 0 matches no preset, so the rest have no geometry.
  return readVmlPath(element) ?? findPresetGeometry(kind ?? (element.t_ === "v:shape" && !element.path ? "rect" : 0));
}

function readPicture(image: OOJSON): ShapeData["picture"] {
  const embed = image["r:id"] ?? image["o:relid"];
  // Crops are fractions of the image: "16384f" is 16384 / 65536 = 0.25.
  const cut = (side: string) => readVmlFraction(image[`crop${side}`]) ?? 0;
  if (!embed) return undefined;
  return { embed: String(embed), srcRect: { l: cut("left"), t: cut("top"), r: cut("right"), b: cut("bottom") } };
}

function readFill(element: OOJSON): ShapeColor | undefined {
  const fill = findChildElement(element, "v:fill");
  // The child element wins over the attribute, and a shape that has neither is filled.
  if (!isAttributeOn(fill?.on ?? element.filled ?? true)) return undefined;
  const first = {
    base: readVmlColor(fill?.color ?? element.fillcolor) ?? "#FFFFFF",
    opacity: readVmlFraction(fill?.opacity),
  };
  // The prefix also covers radial gradients. Without a colour, the gradient starts white.
  return String(fill?.type).startsWith("gradient") ? middleColorOfGradient(readStops(fill!, first)) : first;
}

/** Reads a gradient: either two colours, or a list of colours with positions, as in "0 red;.5 #ff0;1 lime". */
function readStops({ color2, colors }: OOJSON, first: ShapeColor): GradientStop[] {
  const stops = String(colors ?? "")
    .split(";")
    .flatMap((stop) => {
      // "16384f red" gives red at 0.25. Entries without a readable colour are skipped, and the
      // others take the opacity of the first colour.
      const [place, name] = stop.trim().split(/\s+/);
      const base = name && readVmlColor(name);
      return base ? { at: readVmlFraction(place) ?? 0, color: { ...first, base } } : [];
    });
  // A list of stops replaces the second colour, which is used just when the list gives none.
  if (stops.length) return stops;
  return [
    { at: 0, color: first },
    { at: 1, color: { ...first, base: readVmlColor(color2 ?? "white") ?? first.base } },
  ];
}

function readOutline(element: OOJSON, isUsual: boolean): ShapeOutline | undefined {
  const stroke = findChildElement(element, "v:stroke");
  // `isUsual` decides if neither the child element nor the attribute does; it is false for
  // pictures.
  if (!isAttributeOn(stroke?.on ?? element.stroked ?? isUsual)) return undefined;
  return {
    color: {
      base: readVmlColor(stroke?.color ?? element.strokecolor) ?? "#000000",
      opacity: readVmlFraction(stroke?.opacity),
    },
    width: readVmlLengthInEmus(stroke?.weight ?? element.strokeweight, 1),
    isDashed: (stroke?.dashstyle ?? "solid") !== "solid",
    hasStartArrow: (stroke?.startarrow ?? "none") !== "none",
    hasEndArrow: (stroke?.endarrow ?? "none") !== "none",
  };
}

function readTextBox(box: OOJSON, shape: OOJSON): TextBoxSettings {
  const style = readVmlStyle(box);
  const anchor = readVmlStyle(shape).get("v-text-anchor") ?? "top";
  // The order is left, top, right, bottom, and blank entries keep their default: ",0,,3pt" sets
  // the top to 0 and the bottom to 4 pixels.
  const insets = String(box.inset ?? "").split(",");
  const inset = (side: "l" | "t" | "r" | "b") =>
    readVmlLengthInEmus(insets["ltrb".indexOf(side)], defaultTextBoxInsets[side]);
  // This is the direction for vertical text; it has no effect unless `layout-flow` is vertical.
  const turn = style.get("mso-layout-flow-alt") === "bottom-to-top" ? -90 : 90;
  // The anchor and the line breaking come from the style of the shape, the other settings from
  // that of the text box. `startsWith` also accepts anchors such as "middle-center".
  return {
    insets: { l: inset("l"), t: inset("t"), r: inset("r"), b: inset("b") },
    anchor: anchor.startsWith("bottom") ? 1 : anchor.startsWith("middle") ? 0.5 : 0,
    turn: style.get("layout-flow")?.startsWith("vertical") ? turn : 0,
    isUpright: !isAttributeOn(style.get("mso-rotate-with-shape")),
    grows: isAttributeOn(style.get("mso-fit-shape-to-text")),
    breaksLines: readVmlStyle(shape).get("mso-wrap-style") !== "none",
  };
}
