import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { groupBySingle, groupTable, ungroupBySingle } from "../../elements/elementGroups.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { addImpliedValues, exportBorder, exportRecord, exportShading } from "./exportRecord.ts";
import type { TableCellStylingProps } from "./TableCellStylingProps.ts";
import { TableNodeLook } from "./TableNodeLook.ts";
import type { TableRowStylingProps } from "./TableRowStylingProps.ts";
import type { TableStylingProps } from "./TableStylingProps.ts";
import { withUnsupported } from "./withUnsupported.ts";

/** Returns the value of a member in the file. `tag` is the name of the member. */
type Exporter = (value: any, tag: string) => unknown;

const plain: Exporter = (value) => value;
const width: Exporter = (value, tag) => exportRecord(value, "w:CT_TblWidth", tag);

/**
 * `sides` maps the names in the model to those in files. Uses the older names for left and right, which all programs
 * support.
 */
function sidesOf(type: TypeName, exportSide: Exporter, sides: Readonly<Record<string, string>>): Exporter {
  return (record, tag) => {
    const element: TypedElement = { ...record.unsupported, __type: type, __tag: tag };
    for (const side in sides) if (record[side]) element[sides[side]!] = exportSide(record[side], sides[side]!);
    return element;
  };
}

const margins = { top: "top", start: "left", bottom: "bottom", end: "right" };
const borders = {
  top: "top",
  left: "left",
  bottom: "bottom",
  right: "right",
  insideH: "insideH",
  insideV: "insideV",
};

const tableMembers: Readonly<Record<string, Exporter>> = {
  tblStyleRowBandSize: plain,
  tblStyleColBandSize: plain,
  tblW: width,
  jc: plain,
  tblCellSpacing: width,
  tblInd: width,
  tblBorders: sidesOf("w:CT_TblBorders", exportBorder, borders),
  shd: exportShading,
  tblCellMar: sidesOf("w:CT_TblCellMar", width, margins),
  tblLook: (formatting, tag) => exportRecord(formatting, "w:CT_TblLook", tag),
  tblCaption: plain,
};

const cellMembers: Readonly<Record<string, Exporter>> = {
  tcBorders: sidesOf("w:CT_TcBorders", exportBorder, { ...borders, tl2br: "tl2br", tr2bl: "tr2bl" }),
  shd: exportShading,
  noWrap: plain,
  tcMar: sidesOf("w:CT_TcMar", width, margins),
  textDirection: plain,
  tcFitText: plain,
  vAlign: plain,
  hideMark: plain,
};

const tableMemberNames = new Set(Object.keys(tableMembers));
const cellMemberNames = new Set(Object.keys(cellMembers));

/** Converts a `tblPr` element of any of its types to data for `TableStylingProps`. */
export function importTableProperties(tblPr: TypedElement): Snapshot {
  const { tblStyle, tblLayout, ...record } = simplify(tblPr, "w:CT_TblPr");
  importBorders(record.tblBorders);
  importMargins(record.tblCellMar);
  record.tblLook &&= importLook(record.tblLook);
  const data = withUnsupported(record, tableMemberNames);
  if (tblStyle !== undefined) data.styleId = tblStyle;
  if (tblLayout) data.tblLayout = tblLayout.type;
  return data;
}

/** Creates a `tblPr` element of the given type. */
export function exportTableProperties(properties: TableStylingProps | Snapshot, type: TypeName): TypedElement {
  const { styleId: tblStyle, tblLayout } = properties;
  const record = exportMembers(properties, tableMembers);
  return unsimplify({ ...record, tblStyle, tblLayout: tblLayout && { type: tblLayout } }, type, "tblPr");
}

/**
 * Converts a `tcPr` element to data for `TableCellStylingProps`. Members that aren't formatting become `unsupported`:
 * merging, and the preferred width, because the table grid determines the actual width.
 */
export function importTableCellProperties(tcPr: TypedElement): Snapshot {
  const record = simplify(tcPr, "w:CT_TcPr");
  importBorders(record.tcBorders);
  importMargins(record.tcMar);
  return withUnsupported(record, cellMemberNames);
}

/** Creates a `tcPr` element of the given type. */
export function exportTableCellProperties(properties: TableCellStylingProps | Snapshot, type: TypeName): TypedElement {
  const record = exportMembers(properties, cellMembers);
  if (properties.tcW) record.tcW = width(properties.tcW, "tcW");
  return unsimplify(record, type, "tcPr");
}

const rowPropertyGroups = groupTable({
  gridBefore: "w:CT_DecimalNumber gridBefore",
  gridAfter: "w:CT_DecimalNumber gridAfter",
  wBefore: "w:CT_TblWidth wBefore",
  wAfter: "w:CT_TblWidth wAfter",
  cantSplit: "w:CT_OnOff cantSplit",
  trHeight: "w:CT_Height trHeight",
  tblHeader: "w:CT_OnOff tblHeader",
  tblCellSpacing: "w:CT_TblWidth tblCellSpacing",
  jc: "w:CT_JcTable jc",
  hidden: "w:CT_OnOff hidden",
});

/** Converts a `trPr` element to data for `TableRowStylingProps`. */
export function importTableRowProperties({ children = [] }: TypedElement): Snapshot {
  const { children: others, ...record } = groupBySingle(children, rowPropertyGroups);
  if (others) record.unsupported = { children: others };
  return record;
}

/** Creates a `trPr` element of the given type. */
export function exportTableRowProperties(properties: TableRowStylingProps | Snapshot, type: TypeName): TypedElement {
  const record: Snapshot = { children: properties.unsupported?.children };
  for (const { name, entry } of rowPropertyGroups.fields) {
    const value = (properties as Snapshot)[name];
    record[name] = value && entry.__type === "w:CT_TblWidth" ? width(value, name) : value;
  }
  return { __type: type, __tag: "trPr", children: ungroupBySingle(record, rowPropertyGroups) };
}

function exportMembers(properties: Snapshot, members: Readonly<Record<string, Exporter>>): Snapshot {
  const record: Snapshot = { ...properties.unsupported };
  for (const name in members) {
    const value = properties[name];
    if (value !== undefined && value !== null) record[name] = members[name]!(value, name);
  }
  return record;
}

/** Files have two names for the left and right side. The newer ones refer to the start and end of a line of text. */
function importBorders(record: Snapshot | undefined): void {
  if (!record) return;
  rename(record, "start", "left");
  rename(record, "end", "right");
}

/**
 * Adds the members that the node would derive from each other, so that a save is the same whether or not the node has
 * been created.
 */
function importLook(formatting: Snapshot): Snapshot {
  const complete = TableNodeLook.from(formatting).data({ withTypeName: false })!;
  return { ...addImpliedValues(formatting, complete), ...complete };
}

function importMargins(record: Snapshot | undefined): void {
  if (!record) return;
  rename(record, "left", "start");
  rename(record, "right", "end");
}

function rename(record: Snapshot, from: string, to: string): void {
  if (record[from] === undefined) return;
  record[to] ??= record[from];
  delete record[from];
}
