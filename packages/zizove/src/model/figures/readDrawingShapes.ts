import type { OOJSON } from "@zorvy/ooxml-transformer";
import { unitRatios } from "@zorvy/utils";
import { dataSerialize, get } from "@zorvy/xsd-types";
import { readFrame } from "../drawings/frameElements.ts";
import { type Geometry, type PathStep, presetGeometry, rectangle } from "./geometries.ts";
import { type ReadFigure, type ReadShape, ungroup } from "./ReadShape.ts";
import { child, isOn, number, pixels, share } from "./rawElements.ts";
import { defaultInsets, type Outline, type RelativeLength, type ShapePlace, type TextBox } from "./Shape.ts";
import { middleOfGradient, readShapeColor, type ShapeColor } from "./ShapeColor.ts";

/**
 * Reads a `w:drawing`. Content without shapes, such as a chart or a diagram, becomes a single shape without geometry.
 */
export function readDrawingShapes(element: OOJSON): ReadFigure | undefined {
  const frame = child(element, "wp:anchor") ?? child(element, "wp:inline");
  if (!frame) return undefined;
  // Positions in percent of the page have a fallback in absolute units.
  const settings = (frame.c_ ?? [])
    .filter(({ t_ }) => t_ !== "a:graphic")
    .flatMap((setting) => child(setting, "mc:Fallback")?.c_ ?? setting);
  const type = frame.t_ === "wp:anchor" ? "wp:CT_Anchor" : "wp:CT_Inline";
  const drawing = readFrame(dataSerialize({ ...frame, c_: settings }, get(type)));
  drawing.unsupported = undefined;
  if (!drawing.extent) return undefined;
  const whole = { x: 0, y: 0, width: drawing.extent.cx, height: drawing.extent.cy };
  const content = child(frame, "a:graphic", "a:graphicData")?.c_?.[0];
  const relativeSize = {
    width: readRelativeLength(child(frame, "wp14:sizeRelH")),
    height: readRelativeLength(child(frame, "wp14:sizeRelV")),
  };
  return { drawing, relativeSize, shapes: (content && readShapes(content, whole)) ?? [{ place: whole }] };
}

function readRelativeLength(element: OOJSON | undefined): RelativeLength | undefined {
  const part = share(element?.c_?.[0]?.v_);
  return part ? { share: part, relativeFrom: String(element!.relativeFrom) } : undefined;
}

/** `whole` is the area of the frame. It replaces the position and size of the outermost shape. */
function readShapes(element: OOJSON, whole?: ShapePlace): ReadShape[] | undefined {
  const properties = element.c_?.find(({ t_ }) => /:(spPr|grpSpPr)$/.test(t_));
  const transform = child(properties, "a:xfrm") ?? child(element, "wpg:xfrm");
  const place = { ...readPlace(transform, "a:off", "a:ext"), ...whole };
  const members = () => (element.c_ ?? []).flatMap((member) => readShapes(member) ?? []);
  switch (element.t_) {
    case "wps:wsp":
    case "pic:pic":
      return [readShape(element, properties, place)];
    case "wpg:wgp":
    case "wpg:grpSp":
      return ungroup(members(), readPlace(transform, "a:chOff", "a:chExt"), place);
    case "wpc:wpc":
      return [{ place, geometry: rectangle, fill: readFill(child(element, "wpc:bg")) }, ...members()];
    case "wpg:graphicFrame":
      return [{ place }];
    default:
      return undefined;
  }
}

function readPlace(transform: OOJSON | undefined, corner: string, size: string): ShapePlace {
  return {
    x: pixels(child(transform, corner)?.x),
    y: pixels(child(transform, corner)?.y),
    width: pixels(child(transform, size)?.cx),
    height: pixels(child(transform, size)?.cy),
    rotation: (number(transform?.rot) ?? 0) / unitRatios.angleUnitsPerDegree,
    flipH: isOn(transform?.flipH),
    flipV: isOn(transform?.flipV),
  };
}

function readShape(element: OOJSON, properties: OOJSON | undefined, place: ShapePlace): ReadShape {
  const style = child(element, "wps:style");
  const picture = readPicture(child(element, "pic:blipFill") ?? child(properties, "a:blipFill"));
  const content = child(element, "wps:txbx", "w:txbxContent");
  return {
    place,
    geometry: readGeometry(properties, place),
    fill: picture ? undefined : readFill(properties, child(style, "a:fillRef")),
    outline: readOutline(child(properties, "a:ln"), child(style, "a:lnRef")),
    picture,
    content,
    textBox: content && readTextBox(child(element, "wps:bodyPr"), style),
  };
}

function readPicture(fill: OOJSON | undefined): ReadShape["picture"] {
  const embed = child(fill, "a:blip")?.["r:embed"];
  const cut = (side: string) => share(child(fill, "a:srcRect")?.[side]) ?? 0;
  if (!embed) return undefined;
  return { embed: String(embed), srcRect: { l: cut("l"), t: cut("t"), r: cut("r"), b: cut("b") } };
}

/** Reads a fill. Patterns are displayed as their background colour. */
function readFill(properties: OOJSON | undefined, style?: OOJSON): ShapeColor | undefined {
  if (child(properties, "a:noFill")) return undefined;
  const stops = (child(properties, "a:gradFill", "a:gsLst")?.c_ ?? []).flatMap((stop) => {
    const color = readShapeColor(stop);
    return color ? { at: share(stop.pos) ?? 0, color } : [];
  });
  return (
    middleOfGradient(stops) ??
    readShapeColor(
      child(properties, "a:solidFill") ??
        child(properties, "a:pattFill", "a:bgClr") ??
        (number(style?.idx) ? style : undefined),
    )
  );
}

export function readOutline(line: OOJSON | undefined, style: OOJSON | undefined): Outline | undefined {
  const color = readFill(line, style);
  const hasArrow = (end: string) => (child(line, end)?.type ?? "none") !== "none";
  return (
    color && {
      color,
      width: pixels(line?.w, 1),
      themeLine: line?.w === undefined ? number(style?.idx) : undefined,
      isDashed: (child(line, "a:prstDash")?.val ?? "solid") !== "solid",
      hasStartArrow: hasArrow("a:headEnd"),
      hasEndArrow: hasArrow("a:tailEnd"),
    }
  );
}

function readTextBox(body: OOJSON | undefined, style: OOJSON | undefined): TextBox {
  const inset = (side: "l" | "t" | "r" | "b") => pixels(body?.[`${side}Ins`], defaultInsets[side]);
  return {
    insets: { l: inset("l"), t: inset("t"), r: inset("r"), b: inset("b") },
    anchor: body?.anchor === "b" ? 1 : body?.anchor === "ctr" ? 0.5 : 0,
    turn: body?.vert === "vert270" ? -90 : body?.vert === "vert" ? 90 : 0,
    isUpright: isOn(body?.upright),
    grows: child(body, "a:spAutoFit") !== undefined,
    breaksLines: body?.wrap !== "none",
    isWhite: readShapeColor(child(style, "a:fontRef"))?.base === "lt1",
  };
}

function readGeometry(properties: OOJSON | undefined, place: ShapePlace): Geometry | undefined {
  const paths = child(properties, "a:custGeom", "a:pathLst")?.c_;
  if (paths) {
    const path = paths.flatMap((element) => (element.c_ ?? []).map((step) => readStep(step, element, place)));
    return path.every((step) => step !== undefined) ? { path } : undefined;
  }
  const preset = child(properties, "a:prstGeom");
  const radius = share(String(child(preset, "a:avLst", "a:gd")?.fmla).replace("val ", ""));
  if (preset?.prst === "roundRect" && radius !== undefined) return { cornerRadius: radius };
  return presetGeometry(String(preset?.prst ?? "rect"));
}

/** The steps of a path, each with its number of points. */
const steps = new Map<string, [PathStep[0], number]>([
  ["a:moveTo", ["move", 1]],
  ["a:lnTo", ["line", 1]],
  ["a:cubicBezTo", ["curve", 3]],
  ["a:close", ["close", 0]],
]);

/** Returns `undefined` for arcs, and for points defined by formulas. */
function readStep({ t_, c_ = [] }: OOJSON, path: OOJSON, place: ShapePlace): PathStep | undefined {
  const [kind, count] = steps.get(t_) ?? [];
  const width = number(path.w) || place.width * unitRatios.emusPerPixel || 1;
  const height = number(path.h) || place.height * unitRatios.emusPerPixel || 1;
  const numbers = c_.flatMap(({ x, y }) => [Number(x) / width, Number(y) / height]);
  return c_.length === count && numbers.every(Number.isFinite)
    ? ([kind, ...numbers] as unknown as PathStep)
    : undefined;
}
