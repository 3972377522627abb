import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { groupBySingle, groupTable, ungroupBySingle } from "../../elements/elementGroups.ts";
import { simplify, unsimplify } from "../../elements/simplify.ts";
import { exportBorder, exportRecord, exportShading, withImplied } from "./exportRecord.ts";
import type { TableCellStylingProps } from "./TableCellStylingProps.ts";
import { TableNodeLook } from "./TableNodeLook.ts";
import type { TableRowStylingProps } from "./TableRowStylingProps.ts";
import type { TableStylingProps } from "./TableStylingProps.ts";
import { withUnsupported } from "./withUnsupported.ts";

/** Makes what stands in the file for a member of a record. `tag` is the member's name. */
type Exporter = (value: any, tag: string) => unknown;

const plain: Exporter = (value) => value;
const width: Exporter = (value, tag) => exportRecord(value, "w:CT_TblWidth", tag);

/** `sides` has the names that files use by those of the model. Every program knows the older ones of left and right. */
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
  tblLook: (look, tag) => exportRecord(look, "w:CT_TblLook", tag),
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

/** Makes data for `TableStylingProps` of a `tblPr` element, whichever of its types it has. */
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

/** Makes a `tblPr` element of the type given. */
export function exportTableProperties(properties: TableStylingProps | Snapshot, type: TypeName): TypedElement {
  const { styleId: tblStyle, tblLayout } = properties;
  const record = exportMembers(properties, tableMembers);
  return unsimplify({ ...record, tblStyle, tblLayout: tblLayout && { type: tblLayout } }, type, "tblPr");
}

/**
 * Makes data for `TableCellStylingProps` of a `tcPr` element. What is not about the look stands as `unsupported`: how
 * the cell is merged, and the width that it asks for, since the grid of the table decides.
 */
export function importTableCellProperties(tcPr: TypedElement): Snapshot {
  const record = simplify(tcPr, "w:CT_TcPr");
  importBorders(record.tcBorders);
  importMargins(record.tcMar);
  return withUnsupported(record, cellMemberNames);
}

/** Makes a `tcPr` element of the type given. */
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

/** Makes data for `TableRowStylingProps` of a `trPr` element. */
export function importTableRowProperties({ children = [] }: TypedElement): Snapshot {
  const { children: others, ...record } = groupBySingle(children, rowPropertyGroups);
  if (others) record.unsupported = { children: others };
  return record;
}

/** Makes a `trPr` element of the type given. */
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

/** Files have two names for either side, the later of which say where a line of text begins and ends. */
function importBorders(record: Snapshot | undefined): void {
  if (!record) return;
  rename(record, "start", "left");
  rename(record, "end", "right");
}

/**
 * The node completes digits and flags from each other. A save has to say the same whether or not it has been made yet.
 */
function importLook(look: Snapshot): Snapshot {
  const complete = TableNodeLook.from(look).data({ withTypeName: false })!;
  return { ...withImplied(look, complete), ...complete };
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
