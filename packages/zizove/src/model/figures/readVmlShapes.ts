import type { OOJSON } from "@zorvy/ooxml-transformer";
import { type Geometry, polyline, presetGeometry } from "./geometries.ts";
import { type ReadFigure, type ReadShape, ungroup } from "./ReadShape.ts";
import { child, isOn, number } from "./rawElements.ts";
import { readVmlFrame } from "./readVmlFrame.ts";
import { defaultInsets, type Outline, type ShapePlace, type TextBox } from "./Shape.ts";
import { type GradientStop, middleOfGradient, type ShapeColor } from "./ShapeColor.ts";
import { color, fineLength, fraction, length, lengths, readPath, readStyle } from "./vmlValues.ts";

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
export function readVmlShapes(holder: OOJSON): ReadFigure | undefined {
  const element = holder.c_?.find(isShownShape);
  if (!element) return undefined;
  const place = readPlace(element);
  const lineShare = readLineShare(element, place);
  const drawing = readVmlFrame(element, lineShare ? { ...place, width: 0 } : place);
  return { drawing, shapes: readShapes(element, { ...place, x: 0, y: 0 }), lineShare };
}

/**
 * Returns the length of a horizontal rule as a fraction of the line, or `undefined` if it is absolute. Without a
 * length, the rule fills the line.
 */
function readLineShare(element: OOJSON, { width }: ShapePlace): number | undefined {
  if (!isOn(element["o:hr"])) return undefined;
  const thousandths = number(element["o:hrpct"]);
  return thousandths ? thousandths / 1000 : width ? undefined : 1;
}

function isShownShape(element: OOJSON): boolean {
  const isShape = KINDS.has(element.t_) || /^v:(shape|group|polyline|curve|arc)$/.test(element.t_);
  return isShape && readStyle(element).get("visibility") !== "hidden";
}

function readShapes(element: OOJSON, place: ShapePlace): ReadShape[] {
  if (element.t_ !== "v:group") return [readShape(element, place)];
  const [x = 0, y = 0] = lengths(element.coordorigin);
  const [width = 0, height = 0] = lengths(element.coordsize ?? "1000,1000");
  const members = (element.c_ ?? []).filter(isShownShape).flatMap((member) => readShapes(member, readPlace(member)));
  return ungroup(members, { x, y, width, height }, place);
}

function readPlace(element: OOJSON): ShapePlace {
  const style = readStyle(element);
  const flip = style.get("flip") ?? "";
  const place = {
    x: length(style.get("left")) + length(style.get("margin-left")),
    y: length(style.get("top")) + length(style.get("margin-top")),
    width: length(style.get("width")),
    height: length(style.get("height")),
    rotation: fraction(style.get("rotation")) ?? 0,
    flipH: flip.includes("x"),
    flipV: flip.includes("y"),
  };
  return { ...place, ...boundsOf(pointsOf(element)) };
}

/** Lines are positioned by their points, as alternating x and y coordinates. Other shapes have none. */
function pointsOf({ t_, from = "0,0", to = "10,10", points }: OOJSON): number[] {
  if (t_ === "v:line") return [...lengths(from), ...lengths(to)];
  return t_ === "v:polyline" ? lengths(String(points).trim().replace(/\s+/g, ",")) : [];
}

function boundsOf(points: readonly number[]): ShapePlace | undefined {
  if (points.length < 4) return undefined;
  const xs = points.filter((_, at) => at % 2 === 0).sort((a, b) => a - b);
  const ys = points.filter((_, at) => at % 2 === 1).sort((a, b) => a - b);
  return { x: xs[0]!, y: ys[0]!, width: xs.at(-1)! - xs[0]!, height: ys.at(-1)! - ys[0]! };
}

function readShape(element: OOJSON, place: ShapePlace): ReadShape {
  // A shape type is defined only once in a file, possibly elsewhere. Its name ends with its number.
  const kind = KINDS.get(element.t_) ?? number(element["o:spt"] ?? /_t(\d+)$/.exec(String(element.type))?.[1]);
  const picture = readPicture(child(element, "v:imagedata") ?? element);
  const isBare = picture !== undefined || kind === PICTURE_KIND;
  const box = child(element, "v:textbox");
  const content = child(box, "w:txbxContent");
  const letters = child(element, "v:textpath");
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

function readGeometry(element: OOJSON, kind: number | undefined): Geometry | undefined {
  const points = pointsOf(element);
  const bounds = boundsOf(points);
  if (bounds) {
    const { x, y, width, height } = bounds;
    return { path: polyline(...points.map((value, at) => (at % 2 ? (value - y) / height : (value - x) / width) || 0)) };
  }
  if (element.t_ === "v:roundrect") return { cornerRadius: fraction(element.arcsize) ?? 0.2 };
  return readPath(element) ?? presetGeometry(kind ?? (element.t_ === "v:shape" && !element.path ? "rect" : 0));
}

function readPicture(image: OOJSON): ReadShape["picture"] {
  const embed = image["r:id"] ?? image["o:relid"];
  const cut = (side: string) => fraction(image[`crop${side}`]) ?? 0;
  if (!embed) return undefined;
  return { embed: String(embed), srcRect: { l: cut("left"), t: cut("top"), r: cut("right"), b: cut("bottom") } };
}

function readFill(element: OOJSON): ShapeColor | undefined {
  const fill = child(element, "v:fill");
  if (!isOn(fill?.on ?? element.filled ?? true)) return undefined;
  const first = { base: color(fill?.color ?? element.fillcolor) ?? "#FFFFFF", opacity: fraction(fill?.opacity) };
  return String(fill?.type).startsWith("gradient") ? middleOfGradient(readStops(fill!, first)) : first;
}

/** Reads a gradient: either two colours, or a list of colours with positions, as in "0 red;.5 #ff0;1 lime". */
function readStops({ color2, colors }: OOJSON, first: ShapeColor): GradientStop[] {
  const stops = String(colors ?? "")
    .split(";")
    .flatMap((stop) => {
      const [place, name] = stop.trim().split(/\s+/);
      const base = name && color(name);
      return base ? { at: fraction(place) ?? 0, color: { ...first, base } } : [];
    });
  if (stops.length) return stops;
  return [
    { at: 0, color: first },
    { at: 1, color: { ...first, base: color(color2 ?? "white") ?? first.base } },
  ];
}

function readOutline(element: OOJSON, isUsual: boolean): Outline | undefined {
  const stroke = child(element, "v:stroke");
  if (!isOn(stroke?.on ?? element.stroked ?? isUsual)) return undefined;
  return {
    color: { base: color(stroke?.color ?? element.strokecolor) ?? "#000000", opacity: fraction(stroke?.opacity) },
    width: fineLength(stroke?.weight ?? element.strokeweight, 1),
    isDashed: (stroke?.dashstyle ?? "solid") !== "solid",
    hasStartArrow: (stroke?.startarrow ?? "none") !== "none",
    hasEndArrow: (stroke?.endarrow ?? "none") !== "none",
  };
}

function readTextBox(box: OOJSON, shape: OOJSON): TextBox {
  const style = readStyle(box);
  const anchor = readStyle(shape).get("v-text-anchor") ?? "top";
  const insets = String(box.inset ?? "").split(",");
  const inset = (side: "l" | "t" | "r" | "b") => fineLength(insets["ltrb".indexOf(side)], defaultInsets[side]);
  const turn = style.get("mso-layout-flow-alt") === "bottom-to-top" ? -90 : 90;
  return {
    insets: { l: inset("l"), t: inset("t"), r: inset("r"), b: inset("b") },
    anchor: anchor.startsWith("bottom") ? 1 : anchor.startsWith("middle") ? 0.5 : 0,
    turn: style.get("layout-flow")?.startsWith("vertical") ? turn : 0,
    isUpright: !isOn(style.get("mso-rotate-with-shape")),
    grows: isOn(style.get("mso-fit-shape-to-text")),
    breaksLines: readStyle(shape).get("mso-wrap-style") !== "none",
  };
}
