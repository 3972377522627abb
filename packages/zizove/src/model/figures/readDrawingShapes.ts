/*
 * Turns the raw XML of a DrawingML drawing into a frame and a flat list of shapes for display. The
 * frame gives the size of the outermost shape, and the content is then walked recursively, with
 * the members of groups converted to the coordinates of the frame. Lengths become pixels, and
 * outlines become fractions of the size of their shape, so they stay valid when a group is scaled.
 * Anything that can't be read becomes `undefined`, on which callers fall back to a placeholder, a
 * theme style or another version of the drawing.
 */
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { unitRatios } from "@zorvy/utils";
import { dataSerialize, get } from "@zorvy/xsd-types";
import { readDrawingFrame } from "../drawings/frameElements.ts";
import { emusToPixels, findChildElement, isAttributeOn, percentageToFraction, readNumber } from "./attributeValues.ts";
import { findPresetGeometry, rectangleGeometry, type ShapeGeometry, type ShapePathStep } from "./geometries.ts";
import {
  defaultTextBoxInsets,
  type RelativeLength,
  type ShapeOutline,
  type ShapePosition,
  type TextBoxSettings,
} from "./Shape.ts";
import { middleColorOfGradient, readShapeColor, type ShapeColor } from "./ShapeColor.ts";
import { type FigureData, type ShapeData, ungroupShapes } from "./ShapeData.ts";

/**
 * Reads a `w:drawing`. Content without shapes, such as a chart or a diagram, becomes a single shape without geometry.
 */
export function readDrawingShapes(element: OOJSON): FigureData | undefined {
  // Without a frame there is nothing to place, and `readFigure` goes on to try the element as VML.
  const frame = findChildElement(element, "wp:anchor") ?? findChildElement(element, "wp:inline");
  if (!frame) return undefined;
  // Positions in percent of the page have a fallback in absolute units.
  const settings = (frame.c_ ?? [])
    .filter(({ t_ }) => t_ !== "a:graphic")
    .flatMap((setting) => findChildElement(setting, "mc:Fallback")?.c_ ?? setting);
  // The graphic isn't part of the settings, because its content is read from the raw element
  // further down.
  const type = frame.t_ === "wp:anchor" ? "wp:CT_Anchor" : "wp:CT_Inline";
  const drawing = readDrawingFrame(dataSerialize({ ...frame, c_: settings }, get(type)));
  drawing.unsupported = undefined;
  if (!drawing.extent) return undefined;
  const whole = { x: 0, y: 0, width: drawing.extent.cx, height: drawing.extent.cy };
  // `a:graphicData` is expected to hold one element: a shape, a picture, a group, a canvas or
  // something that isn't drawn.
  const content = findChildElement(frame, "a:graphic", "a:graphicData")?.c_?.[0];
  const relativeSize = {
    width: readRelativeLength(findChildElement(frame, "wp14:sizeRelH")),
    height: readRelativeLength(findChildElement(frame, "wp14:sizeRelV")),
  };
  return { drawing, relativeSize, shapes: (content && readShapes(content, whole)) ?? [{ place: whole }] };
}

function readRelativeLength(element: OOJSON | undefined): RelativeLength | undefined {
  // The value is the text of the first child, so 50000 becomes 0.5. A share of 0 counts as
  // missing, which leaves the absolute extent in use.
  const part = percentageToFraction(element?.c_?.[0]?.v_);
  return part ? { share: part, relativeFrom: String(element!.relativeFrom) } : undefined;
}

/** `whole` is the area of the frame. It replaces the position and size of the outermost shape. */
function readShapes(element: OOJSON, whole?: ShapePosition): ShapeData[] | undefined {
  // Matches by local name, since the prefix depends on the element: `wps:spPr`, `pic:spPr` or
  // `wpg:grpSpPr`.
  const properties = element.c_?.find(({ t_ }) => /:(spPr|grpSpPr)$/.test(t_));
  // A `wpg:graphicFrame` has its transform as a direct child instead of inside properties.
  const transform = findChildElement(properties, "a:xfrm") ?? findChildElement(element, "wpg:xfrm");
  // `whole` is spread last but has no rotation or flips, so those of the outermost shape are kept.
  const place = { ...readPlace(transform, "a:off", "a:ext"), ...whole };
  // A function, so that children are visited just for groups and canvases. Members of an unknown
  // kind are left out.
  const members = () => (element.c_ ?? []).flatMap((member) => readShapes(member) ?? []);
  switch (element.t_) {
    case "wps:wsp":
    case "pic:pic":
      return [readShape(element, properties, place)];
    case "wpg:wgp":
    case "wpg:grpSp":
      // Maps the child area of the group to its place. With a child area of 100 by 100 at (10, 10)
      // and a place of 200 by 100, a member at (10, 30) moves to (0, 20) and doubles its width.
      return ungroupShapes(members(), readPlace(transform, "a:chOff", "a:chExt"), place);
    case "wpc:wpc":
      // The background comes first so that the members follow it in the list. Unlike those of a
      // group, they aren't rescaled.
      return [
        { place, geometry: rectangleGeometry, fill: readFill(findChildElement(element, "wpc:bg")) },
        ...members(),
      ];
    case "wpg:graphicFrame":
      return [{ place }];
    // At the top level, this makes `readDrawingShapes` use a single shape without geometry. Inside
    // a group, the member is skipped.
    default:
      return undefined;
  }
}

/**
 * `corner` and `size` choose between the place of an element in its parent and the child area of a
 * group. A missing transform gives zeros. Angles are in 60000ths of a degree, so a `rot` of
 * 5400000 is 90.
 */
function readPlace(transform: OOJSON | undefined, corner: string, size: string): ShapePosition {
  return {
    x: emusToPixels(findChildElement(transform, corner)?.x),
    y: emusToPixels(findChildElement(transform, corner)?.y),
    width: emusToPixels(findChildElement(transform, size)?.cx),
    height: emusToPixels(findChildElement(transform, size)?.cy),
    rotation: (readNumber(transform?.rot) ?? 0) / unitRatios.angleUnitsPerDegree,
    flipH: isAttributeOn(transform?.flipH),
    flipV: isAttributeOn(transform?.flipV),
  };
}

function readShape(element: OOJSON, properties: OOJSON | undefined, place: ShapePosition): ShapeData {
  const style = findChildElement(element, "wps:style");
  // A picture element has its own `pic:blipFill`, while a shape filled with a picture has an
  // `a:blipFill` among its properties. In both cases the picture takes the place of the fill.
  const picture = readPicture(findChildElement(element, "pic:blipFill") ?? findChildElement(properties, "a:blipFill"));
  const content = findChildElement(element, "wps:txbx", "w:txbxContent");
  return {
    place,
    geometry: readGeometry(properties, place),
    fill: picture ? undefined : readFill(properties, findChildElement(style, "a:fillRef")),
    outline: readOutline(findChildElement(properties, "a:ln"), findChildElement(style, "a:lnRef")),
    picture,
    content,
    textBox: content && readTextBox(findChildElement(element, "wps:bodyPr"), style),
  };
}

function readPicture(fill: OOJSON | undefined): ShapeData["picture"] {
  const embed = findChildElement(fill, "a:blip")?.["r:embed"];
  const cut = (side: string) => percentageToFraction(findChildElement(fill, "a:srcRect")?.[side]) ?? 0;
  // Without an embedded image there is no picture, and the shape keeps its ordinary fill.
  if (!embed) return undefined;
  return { embed: String(embed), srcRect: { l: cut("l"), t: cut("t"), r: cut("r"), b: cut("b") } };
}

/** Reads a fill. Patterns are displayed as their background colour. */
function readFill(properties: OOJSON | undefined, style?: OOJSON): ShapeColor | undefined {
  // An explicit "no fill" has to be checked first, or the style of the shape would fill it after
  // all.
  if (findChildElement(properties, "a:noFill")) return undefined;
  // Stops without a readable colour are dropped, and one without a position counts as the start.
  const stops = (findChildElement(properties, "a:gradFill", "a:gsLst")?.c_ ?? []).flatMap((stop) => {
    const color = readShapeColor(stop);
    return color ? { at: percentageToFraction(stop.pos) ?? 0, color } : [];
  });
  // Direct formatting wins over the style. A style index of 0 means no fill, so the style then
  // gives no colour.
  return (
    middleColorOfGradient(stops) ??
    readShapeColor(
      findChildElement(properties, "a:solidFill") ??
        findChildElement(properties, "a:pattFill", "a:bgClr") ??
        (readNumber(style?.idx) ? style : undefined),
    )
  );
}

/**
 * An `a:ln` holds its colour in the same elements as a shape holds its fill, so `readFill` serves
 * both. Without a colour there is no outline. If the line has no width of its own, it gets 1 pixel
 * and `themeLine` keeps the style index; a width of 19050 EMUs gives 2 pixels and no `themeLine`.
 */
export function readOutline(line: OOJSON | undefined, style: OOJSON | undefined): ShapeOutline | undefined {
  const color = readFill(line, style);
  const hasArrow = (end: string) => (findChildElement(line, end)?.type ?? "none") !== "none";
  return (
    color && {
      color,
      width: emusToPixels(line?.w, 1),
      themeLine: line?.w === undefined ? readNumber(style?.idx) : undefined,
      isDashed: (findChildElement(line, "a:prstDash")?.val ?? "solid") !== "solid",
      hasStartArrow: hasArrow("a:headEnd"),
      hasEndArrow: hasArrow("a:tailEnd"),
    }
  );
}

function readTextBox(body: OOJSON | undefined, style: OOJSON | undefined): TextBoxSettings {
  // An inset of 0 is kept; the default applies just to a missing or unreadable one.
  const inset = (side: "l" | "t" | "r" | "b") => emusToPixels(body?.[`${side}Ins`], defaultTextBoxInsets[side]);
  return {
    insets: { l: inset("l"), t: inset("t"), r: inset("r"), b: inset("b") },
    anchor: body?.anchor === "b" ? 1 : body?.anchor === "ctr" ? 0.5 : 0,
    turn: body?.vert === "vert270" ? -90 : body?.vert === "vert" ? 90 : 0,
    isUpright: isAttributeOn(body?.upright),
    grows: findChildElement(body, "a:spAutoFit") !== undefined,
    breaksLines: body?.wrap !== "none",
    isWhite: readShapeColor(findChildElement(style, "a:fontRef"))?.base === "lt1",
  };
}

function readGeometry(properties: OOJSON | undefined, place: ShapePosition): ShapeGeometry | undefined {
  const paths = findChildElement(properties, "a:custGeom", "a:pathLst")?.c_;
  if (paths) {
    // The steps of separate paths are joined into one outline. A single unreadable step discards
    // it, as the rest would give a wrong shape.
    const path = paths.flatMap((element) => (element.c_ ?? []).map((step) => readStep(step, element, place)));
    return path.every((step) => step !== undefined) ? { path } : undefined;
  }
  const preset = findChildElement(properties, "a:prstGeom");
  // The first adjustment has a form such as "val 25000", which gives 0.25. Without one, the result
  // is `undefined` and a rounded rectangle gets the preset radius.
  const radius = percentageToFraction(String(findChildElement(preset, "a:avLst", "a:gd")?.fmla).replace("val ", ""));
  if (preset?.prst === "roundRect" && radius !== undefined) return { cornerRadius: radius };
  // Properties without a preset give a rectangle. An unknown preset has no geometry, so
  // `readFigure` may prefer the older version of the drawing.
  return findPresetGeometry(String(preset?.prst ?? "rect"));
}

/** The steps of a path, each with its number of points. */
const steps = new Map<string, [ShapePathStep[0], number]>([
  ["a:moveTo", ["move", 1]],
  ["a:lnTo", ["line", 1]],
  ["a:cubicBezTo", ["curve", 3]],
  ["a:close", ["close", 0]],
]);

/** Returns `undefined` for arcs, and for points defined by formulas. */
function readStep({ t_, c_ = [] }: OOJSON, path: OOJSON, place: ShapePosition): ShapePathStep | undefined {
  // An unknown step leaves `count` undefined, which never equals the number of points below.
  const [kind, count] = steps.get(t_) ?? [];
  // Coordinates are in the units of the path's own size: with a `w` of 200, an x of 50 becomes
  // 0.25. A path without a size uses the EMUs of the shape, and the final 1 prevents a division by
  // zero.
  const width = readNumber(path.w) || place.width * unitRatios.emusPerPixel || 1;
  const height = readNumber(path.h) || place.height * unitRatios.emusPerPixel || 1;
  // The name of a formula turns into `NaN` here and fails the check that follows.
  const numbers = c_.flatMap(({ x, y }) => [Number(x) / width, Number(y) / height]);
  return c_.length === count && numbers.every(Number.isFinite)
    ? ([kind, ...numbers] as unknown as ShapePathStep)
    : undefined;
}
