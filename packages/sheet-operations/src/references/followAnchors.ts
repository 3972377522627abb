import { containsSpan, lastLine, lengthOf, otherAxis, type RangePath, ShiftAxis, spanOf } from "@zorvy/ranges";
import type { AnchorNode, PartNode } from "@zorvy/workbook";
import type { CellChange, ChangeOfCells } from "./Change.ts";
import type { Site } from "./Site.ts";

/** The top left corner and the bottom right one, each with the four numbers of `MARKER`. */
type Corners = number[];

const MARKER = ["col", "colOff", "row", "rowOff"] as const;

/** Pictures, charts and shapes move with their cells, and some are stretched with them. */
export function followDrawingAnchor(site: Site<AnchorNode>, { cells }: ChangeOfCells): void {
  const anchor = site.value;
  const isStretched = anchor.t_ === "xdr_twoCellAnchor" && (anchor.editAs ?? "twoCell") === "twoCell";
  followMarkers(site, cells, isStretched);
}

/** The anchor of a control, of an embedded object or of a note. */
export function followObjectAnchor(site: Site<PartNode<"s:CT_ObjectAnchor">>, { cells }: ChangeOfCells): void {
  followMarkers(site, cells, !!site.value.sizeWithCells);
}

/** The box of a note keeps its distance from the note's cell, and goes with it. Other shapes are controls. */
export function followShape(site: Site<PartNode<"v:CT_Shape">>, { cells }: ChangeOfCells): void {
  const { ObjectType, anchor, row, column, sizeWithCells } = site.value.clientData ?? {};
  const corners = anchor?.v_.split(",").map(Number) ?? [];
  const hasCorners = corners.length === 8 && corners.every(Number.isInteger);
  let next = corners;
  if (ObjectType !== "Note") {
    // This element says that the shape does *not* take its size from the cells.
    if (hasCorners) next = cornersAfter(site.sheet, corners, cells, !sizeWithCells || sizeWithCells.v_ === false);
  } else if (cells.shift && row?.v_ !== undefined && column?.v_ !== undefined) {
    const [top, left] = [row.v_, column.v_];
    const cell = cells.place([site.sheet, top, left, top, left]);
    if (!cell) {
      site.remove();
      return;
    }
    site.at("clientData", "row", "v_").set(cell[1]);
    site.at("clientData", "column", "v_").set(cell[2]);
    if (hasCorners) next = moveCorners(moveCorners(corners, ShiftAxis.Y, cell[1] - top), ShiftAxis.X, cell[2] - left);
  }
  if (next.join() !== corners.join()) site.at("clientData", "anchor", "v_").set(next.join(", "));
}

function followMarkers(site: Site, cells: CellChange, isStretched: boolean): void {
  const [from] = site.each("from|xdr:from");
  if (!from) return;
  const markers = [from, ...site.each("to|xdr:to")];
  const corners = [from, markers.at(-1)!].flatMap(({ value }) => MARKER.map((name) => value[name]?.v_ ?? 0));
  const next = cornersAfter(site.sheet, corners, cells, isStretched);
  for (const [corner, marker] of markers.entries()) {
    for (const [index, name] of MARKER.entries()) {
      const at = corner * MARKER.length + index;
      if (next[at] !== corners[at]) marker.at(name).set({ v_: next[at] });
    }
  }
}

/** An object moves if all the cells under it do. It never goes with them, nor to another sheet. */
function cornersAfter(sheet: number, corners: Corners, { shift, place }: CellChange, isStretched: boolean): Corners {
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
    return t === "ac" ? Math.min(line + lengthOf(band), lastLine(md)) : Math.max(line - lengthOf(band), band[0]);
  };
  const span = spanOf(box, md);
  if (!isStretched || (t === "dc" && containsSpan(band, span)))
    return moveCorners(corners, md, lineAfter(span[0]) - span[0]);
  const next = [...corners];
  for (const at of linesOf(md)) {
    const line = corners[at]!;
    // An end that lies on the line between two cells belongs to the one before it.
    const endsAtBand = at >= MARKER.length && line === band[0] && line > span[0] && corners[at + 1] === 0;
    if (!endsAtBand) next[at] = lineAfter(line);
    if (t === "dc" && containsSpan(band, [line, line])) next[at + 1] = 0;
  }
  return next;
}

/** Moves a box by rows or columns, but not off the sheet. */
export function moveCorners(corners: Corners, axis: ShiftAxis, distance: number): Corners {
  const [start, end] = linesOf(axis);
  const possible = Math.max(Math.min(distance, lastLine(axis) - corners[end]!), -corners[start]!);
  return corners.map((number, at) => (distance && (at === start || at === end) ? number + possible : number));
}

/** Where the corners have their columns or rows. The offsets follow them. */
function linesOf(axis: ShiftAxis): [number, number] {
  return axis === ShiftAxis.X ? [0, 4] : [2, 6];
}
