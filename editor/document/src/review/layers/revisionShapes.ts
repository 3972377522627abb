import { boxesToShapes, deletedColor, insertedColor, type OverlayShape } from "@zorvy/core";
import type { Box } from "@zorvy/graphics";
import {
  boundingBoxOf,
  cellBoxes,
  findPagePositions,
  findPictures,
  flowBoxToPage,
  type PageLayout,
  type PlacedLine,
} from "@zorvy/mapper";
import { type ModelTreeNode, ParagraphGlyphIdentity, type RevisionNode } from "@zorvy/zizove";
import { type RevisionKind, revisionKindOf, revisionsOn } from "../groups/revisionsOn.ts";
import { cellAreaRevisionState } from "./cellAreaRevisionState.ts";

/** The colour of each kind of revision, on the pages and cards. */
export const revisionColors: Readonly<Record<RevisionKind, string>> = {
  ins: insertedColor,
  del: deletedColor,
  change: "#7A4BC8",
};

/** The vertical line next to changed text: its distance from the text and its width, in pixels. */
const BAR = { gap: 12, width: 1.5, color: "#9AA0AB" };
/** Width of the paragraph sign, relative to the height of the line's characters. */
const SIGN_SHARE = 0.55;

/** Returns the markup that the text itself doesn't display, and a line in the margin next to all revisions. */
export function revisionMarkupOn(page: PageLayout): OverlayShape[] {
  const shapes: OverlayShape[] = [];
  for (const placed of linesOn(page)) {
    let isChanged = revisionsOn(placed.paragraph).length > 0;
    if (isChanged) shapes.push(marginBarOf(placed, revisionColors.change));
    for (const { node, box } of piecesOf(placed)) {
      const kind = shownKindOf(revisionsOn(node));
      if (!kind) continue;
      if (!isChanged) shapes.push(marginBarOf(placed, BAR.color));
      isChanged = true;
      const color = revisionColors[kind];
      if (!ParagraphGlyphIdentity.is(node)) {
        if (kind === "change") shapes.push({ ...flowBoxToPage(placed.flow, box), kind: "dotted", color });
      } else if (kind !== "change" && !placed.flow.rotatedCell)
        shapes.push(...paragraphSign(box, placed, color, kind === "del"));
    }
  }
  for (const { node, frame } of findPictures(page)) {
    const kind = node.destroyed ? undefined : shownKindOf(revisionsOn(node));
    if (kind) shapes.push(...boxesToShapes([boundingBoxOf(frame)], "outline", revisionColors[kind]));
  }
  return shapes;
}

/** Returns a background colour for inserted, deleted and reformatted cells. */
export function changedCellsOn(page: PageLayout): OverlayShape[] {
  return cellShapes(page, 8);
}

/** Returns a background colour for all content of the revisions for which `isMeant` is true. */
export function revisionHighlightOn(page: PageLayout, isMeant: (revision: RevisionNode) => boolean): OverlayShape[] {
  const shapes: OverlayShape[] = [];
  const add = (node: ModelTreeNode, box: Box) => {
    const kind = node.destroyed ? undefined : shownKindOf(revisionsOn(node).filter(isMeant));
    if (kind) shapes.push(...boxesToShapes([box], "fill", tint(kind, 14)));
  };
  for (const placed of linesOn(page)) {
    const { paragraph, flow, container, y, line } = placed;
    add(paragraph, flowBoxToPage(flow, { x: container.x, y, width: container.width, height: line.height }));
    for (const { node, box } of piecesOf(placed)) add(node, flowBoxToPage(flow, box));
  }
  for (const { node, frame } of findPictures(page)) add(node, boundingBoxOf(frame));
  return [...cellShapes(page, 10, isMeant), ...shapes];
}

function cellShapes(page: PageLayout, percent: number, isMeant = (_: RevisionNode) => true): OverlayShape[] {
  const cells: Record<RevisionKind, Set<ModelTreeNode>> = { ins: new Set(), del: new Set(), change: new Set() };
  for (const cell of findPagePositions(page).cells.keys()) {
    const state = cell.destroyed ? undefined : cellAreaRevisionState(cell, isMeant);
    const kind = state?.hasDelRevision ? "del" : state?.hasInsRevision ? "ins" : state?.hasUpdateRevision && "change";
    if (kind && state!.isSelected) cells[kind].add(cell);
  }
  return (["ins", "del", "change"] as const).flatMap((kind) =>
    boxesToShapes(cellBoxes(page, cells[kind]), "fill", tint(kind, percent)),
  );
}

function linesOn(page: PageLayout): PlacedLine[] {
  return [...findPagePositions(page).lines].flatMap(([paragraph, lines]) => (paragraph.destroyed ? [] : lines));
}

function* piecesOf({ line, x, y }: PlacedLine): Generator<{ node: ModelTreeNode; box: Box }> {
  const height = line.ascent + line.descent;
  for (const { node, kind, x: left, width } of line.pieces) {
    if (!node || node.destroyed) continue;
    yield {
      node,
      box: {
        x: x + left,
        y: y + line.baseline - line.ascent,
        width: kind === "mark" ? height * SIGN_SHARE : width,
        height,
      },
    };
  }
}

/** Returns the most important kind: deletions first, formatting changes last. */
function shownKindOf(revisions: readonly RevisionNode[]): RevisionKind | undefined {
  return revisions.length
    ? (["del", "ins", "change"] as const).find((kind) =>
        revisions.some((revision) => revisionKindOf(revision) === kind),
      )
    : undefined;
}

function marginBarOf({ page, column, container, flow, y, line }: PlacedLine, color: string): OverlayShape {
  const box = flowBoxToPage(flow, { x: container.x, y, width: container.width, height: line.height });
  return { ...box, x: (column ?? page.body).x - BAR.gap, width: BAR.width, kind: "fill", color };
}

/** Draws "¶" from basic shapes, because overlay layers can't contain text. */
function paragraphSign({ x, y, width }: Box, { line }: PlacedLine, color: string, isStruck: boolean): OverlayShape[] {
  const height = line.ascent * 0.72;
  const [left, top, unit] = [x + width * 0.15, y + line.ascent - height, width * 0.1];
  const box = (from: number, down: number, wide: number, high: number, radius = 0): OverlayShape => ({
    x: left + from * unit,
    y: top + down * height,
    width: wide * unit,
    height: high * height,
    kind: "fill",
    color,
    radii: [radius, radius],
  });
  const sign = [box(0, 0, 5, 0.55, height), box(2.5, 0, 5.5, 0.08), box(3.9, 0, 1.1, 1.1), box(6.2, 0, 1.1, 1.1)];
  return isStruck ? [...sign, box(-1.5, 0.62, 10.5, 0.09)] : sign;
}

/** A transparent colour drawn over the text. Blending it with the page would slow down typing. */
function tint(kind: RevisionKind, percent: number): string {
  return `color-mix(in srgb, ${revisionColors[kind]} ${percent}%, transparent)`;
}
