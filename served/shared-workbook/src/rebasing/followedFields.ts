import { type EditInstruction, mapContent, SheetOp, tagOf } from "@zorvy/instructions";
import { fromSqref, type Range, ShiftAxis } from "@zorvy/ranges";
import { isPlainObject } from "@zorvy/utils";

// What is said about cells outside their sheet's store, told by the trails of `mapFields`. An edit that moves cells makes all of
// it follow, and so has to be done to what another user's history still holds.

const FORMULAS =
  /(^|\.)(definedName|f|formula\w*|\w+Formula|location|textlink|fmla\w+|linkedCell|listFillRange|(cfvo|conditionalFormattingValueObject)\.val)$/i;
const LINES = {
  [ShiftAxis.Y]: /((from|to|clientData)\.|:)row$|\.(Row|rowBreaks\.brk\.id)$/,
  [ShiftAxis.X]: /((from|to|clientData)\.|:)col(umn)?$|\.(Column|colBreaks\.brk\.id)$/,
};
/** What lies on one cell, and doesn't call it its `ref`. */
const CELLS = /\.((inputCells|cellWatch|singleXmlCell|cellSmartTags)\.r|activeCell|filterColumn\.colId)$/;
/** Nodes that name a sheet beside their range. */
const SOURCE = /\.(worksheetSource|dataRef|rangeSet)$/;

export function isFormulaField(trail: string, value: unknown): value is string {
  return typeof value === "string" && FORMULAS.test(trail);
}

/** Whether a number, or the text of one, is that of a row for `Y`, or of a column for `X`. */
export function isLineField(trail: string, value: unknown, axis: ShiftAxis): value is number | string {
  return (typeof value === "number" || typeof value === "string") && LINES[axis].test(trail);
}

/** Whether it is the field by which a filter's condition finds its column. */
export function isFilteredColumn(trail: string): boolean {
  return trail.endsWith(".filterColumn.colId");
}

/** Whether the line is that of the cell that a note belongs to. Other shapes stay when it is deleted. */
export function isOfNote(trail: string): boolean {
  return /\.(clientData\.(row|column)|Row|Column)$/.test(trail);
}

/** What ties the box of a note to its cell. */
export interface NoteData {
  readonly row: { readonly v_: number };
  readonly column: { readonly v_: number };
  readonly anchor?: { readonly v_: string };
}

export function isNoteData(value: unknown): value is NoteData {
  return isPlainObject(value) && value.ObjectType === "Note" && !!value.row && !!value.column;
}

/** The box of a note goes with the note's cell, and stays as far from it. */
export function noteDataAt(data: NoteData, row: number, col: number): NoteData {
  const place = { row: { v_: row }, column: { v_: col } };
  if (!data.anchor) return { ...data, ...place };
  const corners = data.anchor.v_.split(",").map(Number);
  const [right, down] = [Math.max(col - data.column.v_, -corners[0]!), Math.max(row - data.row.v_, -corners[2]!)];
  const anchor = corners.map((number, at) => number + ([right, 0, down, 0][at % 4] ?? 0)).join(", ");
  return { ...data, ...place, anchor: { v_: anchor } };
}

/** A node that says what a pivot table or a consolidation reads. */
export function isSource(trail: string, value: unknown): value is { readonly sheet?: string; readonly ref?: string } {
  return isPlainObject(value) && SOURCE.test(trail);
}

/** The corners of a shape: the columns, rows and offsets of the first and the last. */
export function isShapeAnchor(trail: string, value: unknown): value is string {
  return typeof value === "string" && /\.(clientData\.anchor|Anchor)$/.test(trail);
}

/** The cells that an element lies on, if this is the field that says so. */
export function rangesIn(field: string, value: unknown, trail = field): Range[] {
  const isList = Array.isArray(value) && /(^|\.)sqref$/.test(trail) && value.every((ref) => typeof ref === "string");
  const isText = typeof value === "string" && (field === "ref" ? !SOURCE.test(trail.slice(0, -4)) : CELLS.test(trail));
  return isText || isList ? fromSqref(value as string | string[]) : [];
}

/**
 * Whether a step only writes what an edit that moves cells, or names sheets, has made of such a field. Where cells have been cut,
 * only formulas follow by themselves.
 */
export function onlyFollows(step: EditInstruction, isCut = false): boolean {
  if (step.t !== SheetOp.UpdateElement || step.v === undefined || step.v === null) return false;
  let follows = false;
  mapContent(step, (name, value, trail) => {
    // Another whole node may bring more.
    const isKnown = isSource(trail, value) || isNoteData(value);
    if (value === step.v && isPlainObject(value) && !isKnown && !tagOf(value)) return 0;
    follows ||= refersToCells(trail, value) || (!isCut && liesOnCells(name, value, trail));
    return value;
  });
  return follows;
}

/** Whether a field says on which cells something lies, or which it reads. */
export function followsCells(name: string, value: unknown, trail: string): boolean {
  return refersToCells(trail, value) || liesOnCells(name, value, trail);
}

function refersToCells(trail: string, value: unknown): boolean {
  return isSource(trail, value) || isFormulaField(trail, value);
}

function liesOnCells(name: string, value: unknown, trail: string): boolean {
  return (
    isShapeAnchor(trail, value) ||
    isFilteredColumn(trail) ||
    [ShiftAxis.X, ShiftAxis.Y].some((axis) => isLineField(trail, value, axis)) ||
    rangesIn(name, value, trail).length > 0
  );
}

/** Says where an element is that has gone with its cells, or with its row where that was sorted. Nobody has worked on it. */
type Following = EditInstruction & { readonly goesWith: "cells" | "row" };

export function withPlaceOf(step: EditInstruction, goesWith: Following["goesWith"]): EditInstruction {
  return onlyFollows(step) ? ({ ...step, goesWith } as Following) : step;
}

export function goesWithCells(step: EditInstruction): step is Following {
  return "goesWith" in step;
}

export function goesWithRow(step: EditInstruction): boolean {
  return goesWithCells(step) && step.goesWith === "row";
}
