import { sum, VError } from "@zorvy/utils";
import type {
  MathNode,
  ModelTreeNode,
  OMathDelimiterNode,
  OMathElementNode,
  OMathFractionNode,
  OMathMatrixNode,
  OMathRadicalNode,
  OMathScriptNode,
  OMathTextNode,
} from "@zorvy/zizove";
import { encloseBoxes, type MathBox, type PlacedMathBox, placeSideBySide } from "./MathBox.ts";

/** The measurements of the font, in ems, with the names that TeX uses for them. */
const fontParams = {
  /** Larger than the real x-height, so that the box of a text covers capital letters and digits. */
  x_height: 0.6,
  /** The height of a minus sign above the baseline. Fractions and brackets are centred on it. */
  axis_height: 0.33,
  rule_thickness: 0.06,
  surd_height: 0.15,
  sub_drop: 0.05,
  sub1: 0.2,
  sup_drop: 0.386,
  sup1: 0.45,
  sup2: 0.4,
};

const SCRIPT_SCALE = 0.7;
/** The width of a character in ems, and the factor by which a bold one is wider. */
const ADVANCE = 0.5;
const BOLD_FACTOR = 1.07;

export interface MathContext {
  /** The font size in pixels. */
  readonly fontSize: number;
  /** Whether the equation has more vertical space, as one on a line of its own does. */
  readonly displayStyle: boolean;
}

const templates: Record<string, ((node: any, context: MathContext) => MathBox) | undefined> = {
  text: layOutText,
  row: ({ childNodes }: OMathElementNode, context) =>
    placeSideBySide(childNodes.map((child) => computeLayout(child, context))),
  frac: layOutFraction,
  sup: layOutScripts,
  sub: layOutScripts,
  subsup: layOutScripts,
  sqrt: layOutRadical,
  root: layOutRadical,
  matrix: layOutMatrix,
  delimiter: layOutDelimiter,
};

/** Returns the box of a part of an equation. A missing part has an empty box. */
export function computeLayout(node: ModelTreeNode | undefined, context: MathContext): MathBox {
  if (!node) return encloseBoxes([]);
  const nodeType = (node as MathNode).type;
  const template = templates[nodeType];
  if (!template) throw new VError("Unknown node type: {nodeType}", { additional: { nodeType } });
  return template(node, context);
}

function layOutText(node: Pick<OMathTextNode, "value"> & Partial<OMathTextNode>, context: MathContext): MathBox {
  const { value: text, fontSize = context.fontSize, mathStyle, bold: isBold = /^bi?$/.test(mathStyle ?? "") } = node;
  return {
    w: text.length * fontSize * ADVANCE * (isBold ? BOLD_FACTOR : 1),
    h: fontParams.x_height * context.fontSize * 1.2,
    d: 0,
    glyph: { kind: "text", text, fontSize, isBold },
  };
}

/** Only this function makes subscripts and superscripts smaller. */
function layOutScript(node: ModelTreeNode | undefined, { fontSize }: MathContext): MathBox {
  return computeLayout(node, { fontSize: fontSize * SCRIPT_SCALE, displayStyle: false });
}

function layOutScripts(node: OMathScriptNode, context: MathContext): MathBox {
  const { x_height, rule_thickness, sub_drop, sub1, sup_drop, sup1, sup2 } = fontParams;
  const em = context.fontSize;
  const base = computeLayout(node.base, context);
  const slots: PlacedMathBox[] = [{ box: base, x: 0, y: 0 }];
  let ceiling = Infinity;
  if (node.superscript) {
    const box = layOutScript(node.superscript, context);
    const least = (context.displayStyle ? sup1 : sup2) * em;
    const y = Math.max(base.h - sup_drop * SCRIPT_SCALE * em, least, box.d + (x_height / 4) * em);
    slots.push({ box, x: base.w, y });
    ceiling = y - box.d - 4 * rule_thickness * em;
  }
  if (node.subscript) {
    const box = layOutScript(node.subscript, context);
    const top = Math.min(ceiling, x_height * 0.8 * em);
    slots.push({ box, x: base.w, y: -Math.max(base.d + sub_drop * SCRIPT_SCALE * em, sub1 * em, box.h - top) });
  }
  return encloseBoxes(slots);
}

function layOutFraction(node: OMathFractionNode, context: MathContext): MathBox {
  const em = context.fontSize;
  const inner = { ...context, displayStyle: false };
  const [above, below] = [computeLayout(node.numerator, inner), computeLayout(node.denominator, inner)];
  if (node.fractionType === "skw" || node.fractionType === "lin") {
    const shift = node.fractionType === "skw" ? em / 4 : 0;
    const moved = (box: MathBox, y: number) => encloseBoxes([{ box, x: 0, y }]);
    return placeSideBySide([moved(above, shift), layOutText({ value: "/" }, context), moved(below, -shift)]);
  }
  const [axis, half] = [fontParams.axis_height * em, (fontParams.rule_thickness * em) / 2];
  // The boxes don't cover the descenders of letters, which need space above the line.
  const gap = half + em / 4;
  const w = Math.max(above.w, below.w) + em / 4;
  return encloseBoxes([
    { box: above, x: (w - above.w) / 2, y: axis + gap + above.d },
    { box: { w, h: half, d: half, glyph: node.isBinomial ? undefined : { kind: "line" } }, x: 0, y: axis },
    { box: below, x: (w - below.w) / 2, y: axis - gap - below.h },
  ]);
}

function layOutRadical(node: OMathRadicalNode, context: MathContext): MathBox {
  const em = context.fontSize;
  const base = computeLayout(node.base, context);
  const [rule, space] = [fontParams.rule_thickness * em, fontParams.surd_height * em];
  const clearance = space + (context.displayStyle ? fontParams.x_height * em : rule) / 4;
  const height = base.h + base.d + rule + clearance;
  const w = 0.6 * em + (height > 1.5 * 1.2 * em ? (height - 1.2 * em) * 0.15 : 0);
  const surd: MathBox = { w, h: height - base.d, d: base.d, glyph: { kind: "surd", fontSize: em, bar: base.w } };
  const root = { ...placeSideBySide([surd, base]), h: surd.h + space };
  if (node.isSquareRoot) return root;
  // The degree is placed above the hook of the radical sign.
  const degree = layOutScript(node.degree, { ...context, fontSize: em * SCRIPT_SCALE });
  const start = w / 2 - degree.w;
  return encloseBoxes([
    { box: degree, x: Math.max(0, start), y: 0.6 * height - base.d + degree.d },
    { box: root, x: Math.max(0, -start), y: 0 },
  ]);
}

function layOutMatrix(node: OMathMatrixNode, context: MathContext): MathBox {
  const em = context.fontSize;
  const rows = node.rows.map((cells) => cells.map((cell) => computeLayout(cell, { ...context, displayStyle: false })));
  const widths: number[] = [];
  for (const cells of rows) for (const [at, { w }] of cells.entries()) widths[at] = Math.max(widths[at] ?? 0, w);
  const slots: PlacedMathBox[] = [];
  let y = 0;
  for (const cells of rows) {
    const { h, d } = placeSideBySide(cells);
    y -= h;
    for (const [at, box] of cells.entries()) {
      slots.push({ box, x: sum(widths.slice(0, at)) + at * em + (widths[at]! - box.w) / 2, y });
    }
    y -= d + (em / 2) * node.rowSpacing;
  }
  const grid = encloseBoxes(slots);
  const centred = encloseBoxes([{ box: grid, x: 0, y: fontParams.axis_height * em + grid.d / 2 }]);
  const bracket = delimiterFor([centred], context);
  return placeSideBySide([bracket("("), centred, bracket(")")]);
}

function layOutDelimiter(node: OMathDelimiterNode, context: MathContext): MathBox {
  const elements = node.elements.map((element) => computeLayout(element, context));
  const bracket = delimiterFor(node.grow ? elements : [], context);
  const separated = elements.flatMap((box, at) => (at ? [bracket(node.separatorChar), box] : [box]));
  return placeSideBySide([bracket(node.beginChar), ...separated, bracket(node.endChar)]);
}

/** Returns a function that makes brackets as high as `boxes`. They extend equally far above and below the axis. */
function delimiterFor(boxes: readonly MathBox[], { fontSize }: MathContext): (character: string) => MathBox {
  const axis = fontParams.axis_height * fontSize;
  const { h, d } = placeSideBySide(boxes);
  const half = Math.max(h - axis, d + axis, 0.4 * fontSize) + 0.1 * fontSize;
  const size = { w: ADVANCE * fontSize, h: half + axis, d: half - axis };
  return (character) => (character ? { ...size, glyph: { kind: "delimiter", character, fontSize } } : encloseBoxes([]));
}
