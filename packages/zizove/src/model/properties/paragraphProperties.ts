import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { exportBorder, exportRecord, exportShading } from "./exportRecord.ts";
import type { NumberingProps } from "./NumberingProps.ts";
import type { ParagraphBorders } from "./ParagraphBorders.ts";
import type { Indentation, ParagraphStylingProps } from "./ParagraphStylingProps.ts";
import { withUnsupported } from "./withUnsupported.ts";

/** Converts a `pPr` element of any of its types to data for `ParagraphStylingProps`. */
export function importParagraphProperties(pPr: TypedElement): Snapshot {
  const { pStyle, ind, numPr, framePr, ...properties } = simplify(pPr, "w:CT_PPrBase");
  const record = withUnsupported(properties, importedMembers);
  if (pStyle !== undefined) record.styleId = pStyle;
  if (ind) record.ind = importIndentation(ind);
  if (numPr) record.numPr = withUnsupported(numPr, numberingMembers);
  if (framePr) {
    const { lines, ...frame } = framePr;
    record.framePr = lines === undefined ? frame : { ...frame, unsupported: { ...frame.unsupported, lines } };
  }
  return record;
}

/** Creates a `pPr` element of the given type from a record or its data. */
export function exportParagraphProperties(
  properties: ParagraphStylingProps | Snapshot,
  type: TypeName,
  tag = "pPr",
): TypedElement {
  const { styleId, spacing, ind, shd, pBdr, numPr, framePr, unsupported } = properties as ParagraphStylingProps;
  const record: Snapshot = { ...unsupported, pStyle: styleId };
  for (const name of plainMembers) record[name] = (properties as Snapshot)[name];
  if (spacing) {
    const { lineLayout, ...others } = spacing;
    record.spacing = others;
  }
  if (ind) record.ind = exportIndentation(ind);
  const element: TypedElement = unsimplify(record, type, tag);
  if (shd) element.shd = exportShading(shd);
  if (pBdr) element.pBdr = exportParagraphBorders(pBdr);
  if (numPr) element.numPr = exportNumbering(numPr);
  if (framePr) element.framePr = exportRecord(framePr, "w:CT_FramePr", "framePr");
  return element;
}

function exportNumbering({ ilvl, numId, unsupported }: NumberingProps): TypedElement {
  return unsimplify({ ...unsupported, ilvl, numId }, "w:CT_NumPr", "numPr");
}

const plainMembers = [
  "jc",
  "keepLines",
  "keepNext",
  "pageBreakBefore",
  "widowControl",
  "contextualSpacing",
  "textDirection",
  "textAlignment",
  "wordWrap",
  "outlineLvl",
  "tabs",
] as const;

const importedMembers: ReadonlySet<string> = new Set([...plainMembers, "spacing", "shd", "pBdr"]);
const numberingMembers: ReadonlySet<string> = new Set(["ilvl", "numId"]);

/** Files have two names for each side, and separate ones for positive and negative first-line indents. */
function importIndentation({ left, right, hanging, firstLine, ...ind }: Snapshot): Snapshot {
  if (left !== undefined) ind.start ??= left;
  if (right !== undefined) ind.end ??= right;
  const firstLineHanging = hanging === undefined ? firstLine : 0 - hanging;
  if (firstLineHanging !== undefined) ind.firstLineHanging = firstLineHanging;
  return ind;
}

/** Uses the older names for the sides, which all programs support. */
function exportIndentation({ start, end, firstLineHanging, ...ind }: Indentation): Snapshot {
  const record: Snapshot = { left: start, right: end, ...ind };
  if (firstLineHanging === undefined) return record;
  if (firstLineHanging < 0) record.hanging = -firstLineHanging;
  else record.firstLine = firstLineHanging;
  return record;
}

const sides = ["top", "left", "bottom", "right", "between", "bar"] as const;

export function exportParagraphBorders(borders: ParagraphBorders, tag = "pBdr"): TypedElement {
  const element: TypedElement = { ...borders.unsupported, __type: "w:CT_PBdr", __tag: tag };
  for (const side of sides) if (borders[side]) element[side] = exportBorder(borders[side], side);
  return element;
}
