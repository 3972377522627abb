import { SheetOp } from "@zorvy/instructions";
import {
  type CellPath,
  containsSpan,
  lastRowOrColumn,
  otherAxis,
  type RangePath,
  ShiftAxis,
  spanLength,
  spanOf,
} from "@zorvy/ranges";
import { unitRatios } from "@zorvy/utils";
import { cloneFrom } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "./EditedField.ts";
import type { CellMovement, CellMovementChange } from "./ReferenceChange.ts";

/** The top left and the bottom right corner, each with the four numbers of `MARKER`. */
type Corners = number[];

const MARKER = ["col", "colOff", "row", "rowOff"] as const;

/** Called with the fields of one or both corners of an anchor. They contain numbers, or strings in raw XML elements. */
type AnchorVisit = (fields: EditedField[], anchor: Record<string, unknown>, isRaw: boolean) => void;

/** Adjusts the anchor of a picture, chart, shape, control, embedded object or note. */
export function adjustAnchor(edited: EditedField, { cells }: CellMovementChange): void {
  visitAnchor(edited, (fields, anchor) => adjustCorners(fields, cells, isStretched(anchor), Number));
}

/**
 * Adjusts the anchors in all branches of alternate content. It is only saved while it matches its nodes, and controls
 * have no nodes.
 */
export function adjustRawAnchors(edited: EditedField, { cells }: CellMovementChange): void {
  visitRawAnchors(edited, (fields, anchor) => adjustCorners(fields, cells, isStretched(anchor), String));
}

/**
 * Changes the corners of drawings and note shapes that don't resize with cells. `change` gets offsets in pixels, and
 * `isAbsolute` for drawings that don't move with cells, either.
 */
export function updateFixedAnchors(
  context: InstructionContext,
  sheet: number,
  change: (corners: readonly number[], isAbsolute: boolean) => readonly number[],
): void {
  const visit: AnchorVisit = (fields, { t_: tag, editAs }, isRaw) => {
    if (!/twoCellAnchor$/.test(`${tag}`) || !/^(oneCell|absolute)$/.test(`${editAs}`)) return;
    const unitOf = (at: number) => (isRaw && at % 2 ? unitRatios.emusPerPixel : 1);
    const corners = fields.map(({ value }, at) => Number(value) / unitOf(at));
    if (!areCorners(corners)) return;
    for (const [at, number] of change(corners, editAs === "absolute").entries()) {
      if (number !== corners[at]) fields[at]!.set(isRaw ? `${Math.round(number * unitOf(at))}` : number);
    }
  };
  const drawing = new EditedField(context, ["worksheet", sheet, "drawing", "wsDr"]);
  for (const anchor of drawing.each("anchors.*")) visitAnchor(anchor, visit);
  for (const raw of [...drawing.each("anchors.*.source_"), ...drawing.each("unsupported_.children_.*.__source")])
    visitRawAnchors(raw, visit);
  for (const shape of new EditedField(context, ["worksheet", sheet, "legacyDrawing", "vml"]).each("shapes.*")) {
    const data = clientDataOf(shape);
    if (!data?.anchor.value || data.isStretched) continue;
    data.anchor.set(anchorAfter(data.anchor, (corners) => change(corners, false).map(Math.round)));
  }
}

function visitAnchor(edited: EditedField, visit: AnchorVisit): void {
  const markers = edited.each("from|xdr:from|to|xdr:to").reverse();
  const fields = markers.flatMap((marker) => MARKER.map((name) => marker.at(name, "v_")));
  visit(fields, edited.value, false);
}

function visitRawAnchors(edited: EditedField, visit: AnchorVisit): void {
  const { t_: tag } = edited.value;
  const children = edited.each("c_.*").reverse();
  if (!/:(twoCellAnchor|oneCellAnchor|anchor)$/.test(tag)) {
    for (const child of children) visitRawAnchors(child, visit);
    return;
  }
  const markers = children.filter(({ value }) => /:(from|to)$/.test(value.t_));
  const fields = markers.flatMap((marker) => marker.each("c_.*.v_").reverse());
  visit(fields, edited.value, true);
}

function isStretched({ t_: tag, editAs = "twoCell", sizeWithCells }: Record<string, unknown>): boolean {
  return /twoCellAnchor$/.test(`${tag}`) ? editAs === "twoCell" : /^(1|true)$/.test(`${sizeWithCells}`);
}

function adjustCorners(
  fields: EditedField[],
  cells: CellMovement,
  isStretched: boolean,
  write: (number: number) => unknown,
): void {
  const numbers = fields.map(({ value }) => Number(value));
  const corners = numbers.length === MARKER.length ? [...numbers, ...numbers] : numbers;
  if (!areCorners(corners)) return;
  const next = cornersAfter(fields[0]!.sheet, corners, cells, isStretched);
  for (const [at, field] of fields.entries()) if (next[at] !== corners[at]) field.set(write(next[at]!));
}

/**
 * Adjusts a shape. The shape of a note moves with the cell of the note. Other shapes are controls, or groups that
 * contain shapes.
 */
export function adjustShape(edited: EditedField, change: CellMovementChange): void {
  const { cells } = change;
  if (edited.value.__tag === "group") for (const inner of edited.each("children.*")) adjustShape(inner, change);
  const data = clientDataOf(edited);
  // A shape in a group moves with the group and may have no anchor.
  if (data?.anchor.value && !data.isNote) {
    data.anchor.set(
      anchorAfter(data.anchor, (corners) => cornersAfter(edited.sheet, corners, cells, data.isStretched)),
    );
  }
  const [row, col] = noteCellOf(edited) ?? [];
  if (!cells.shift || row === undefined || col === undefined) return;
  const cell = cells.place([edited.sheet, row, col, row, col]);
  if (cell) moveNoteShape(edited, [cell[0], cell[1], cell[2]]);
  else edited.remove();
}

/** Returns the cell whose note a shape shows, or `undefined` for other shapes. */
export function noteCellOf(shape: EditedField): readonly [row: number, col: number] | undefined {
  const data = clientDataOf(shape);
  const [row, col] = [Number(data?.row.value), Number(data?.column.value)];
  return data?.isNote && row >= 0 && col >= 0 ? [row, col] : undefined;
}

/** Moves the shape of a note to another cell of its sheet, and keeps its distance from the cell. */
export function moveNoteShape(shape: EditedField, [, row, col]: CellPath): void {
  const data = clientDataOf(shape)!;
  const [top, left] = noteCellOf(shape)!;
  if (row === top && col === left) return;
  const anchor = anchorAfter(data.anchor, (corners) =>
    moveCorners(moveCorners(corners, ShiftAxis.Y, row - top), ShiftAxis.X, col - left),
  );
  if (data.isNode) {
    // Set as one value, because the row and the column together decide whether another user's insertion moves the cell.
    const place = { row: { v_: row }, column: { v_: col }, ...(data.anchor.value && { anchor: { v_: anchor } }) };
    data.edited.set(cloneFrom(data.edited.value, place));
    return;
  }
  if (row !== top) data.row.set(`${row}`);
  if (col !== left) data.column.set(`${col}`);
  if (data.anchor.value) data.anchor.set(anchor);
}

function anchorAfter({ value }: EditedField, change: (corners: Corners) => Corners): string {
  const corners = `${value}`.split(",").map(Number);
  const next = areCorners(corners) ? change(corners) : corners;
  return next.join() === corners.join() ? value : next.join(", ");
}

/**
 * Returns the fields that connect a shape to cells. Only plain shapes are nodes. Others, such as rounded boxes and
 * lines, are raw XML elements.
 */
function clientDataOf(shape: EditedField) {
  const childOf = (parent: EditedField, tag: string) =>
    parent.at("children", parent.value?.children?.findIndex(({ __tag }: { __tag: string }) => __tag === tag) ?? -1);
  const isNode = !shape.value.__tag;
  const data = isNode ? shape.at("clientData") : childOf(shape, "ClientData");
  const field = (name: string, tag: string) => (isNode ? data.at(name, "v_") : childOf(data, tag).at("content"));
  // Despite its name, this element means that the shape does *not* resize with cells.
  const keepsSize = field("sizeWithCells", "SizeWithCells");
  if (!data.value) return undefined;
  return {
    isNote: data.value.ObjectType === "Note",
    isStretched: !keepsSize.parent.value || /^f/i.test(keepsSize.value ?? ""),
    anchor: field("anchor", "Anchor"),
    row: field("row", "Row"),
    column: field("column", "Column"),
    isNode,
    edited: data,
  };
}

function areCorners(numbers: number[]): boolean {
  return numbers.length === 2 * MARKER.length && numbers.every(Number.isFinite);
}

/**
 * Returns the corners of an object after a change. It moves if all cells below it are shifted, but isn't moved to
 * another sheet.
 */
function cornersAfter(sheet: number, corners: Corners, { shift, place }: CellMovement, isStretched: boolean): Corners {
  const box: RangePath = [sheet, corners[2]!, corners[0]!, corners[6]!, corners[4]!];
  if (!shift) {
    const next = place(box);
    if (next?.[0] !== sheet) return corners;
    return moveCorners(moveCorners(corners, ShiftAxis.Y, next[1] - box[1]), ShiftAxis.X, next[2] - box[2]);
  }
  const { t, path, md } = shift;
  if (!containsSpan(spanOf(path, otherAxis(md)), spanOf(box, otherAxis(md)))) return corners;
  const band = spanOf(path, md);
  const lineAfter = (line: number) => {
    if (line < band[0]) return line;
    return t === SheetOp.InsertCells
      ? Math.min(line + spanLength(band), lastRowOrColumn(md))
      : Math.max(line - spanLength(band), band[0]);
  };
  const span = spanOf(box, md);
  if (!isStretched || (t === SheetOp.DeleteCells && containsSpan(band, span)))
    return moveCorners(corners, md, lineAfter(span[0]) - span[0]);
  const next = [...corners];
  for (const at of linesOf(md)) {
    const line = corners[at]!;
    // An end on the edge between two cells belongs to the first one.
    const endsAtBand = at >= MARKER.length && line === band[0] && line > span[0] && corners[at + 1] === 0;
    if (!endsAtBand) next[at] = lineAfter(line);
    if (t === SheetOp.DeleteCells && containsSpan(band, [line, line])) next[at + 1] = 0;
  }
  return next;
}

/** Moves a box by rows or columns, within the sheet. */
function moveCorners(corners: Corners, axis: ShiftAxis, distance: number): Corners {
  const [start, end] = linesOf(axis);
  const possible = Math.max(Math.min(distance, lastRowOrColumn(axis) - corners[end]!), -corners[start]!);
  return corners.map((number, at) => (distance && (at === start || at === end) ? number + possible : number));
}

/** Returns the indexes of the columns or rows in the corners. Each is followed by its offset. */
function linesOf(axis: ShiftAxis): [number, number] {
  return axis === ShiftAxis.X ? [0, 4] : [2, 6];
}
