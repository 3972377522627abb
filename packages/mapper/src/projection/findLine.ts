import type { ModelTreeNode } from "@zorvy/zizove";
import type { PageLayout } from "../layout/PageLayout.ts";
import { containsPoint, distanceToRange, type PagePoint, toCellCoordinates } from "./boxes.ts";
import { findPagePositions, type PlacedFlow, type PlacedLine, type PlacedPart } from "./findPagePositions.ts";

/** Tolerance for rounding errors, in pixels. */
const TOLERANCE = 0.5;

/** A line, and a point in the coordinates of this line. */
export interface LineHit {
  readonly line: PlacedLine;
  readonly point: PagePoint;
}

/**
 * Whether a displayed node belongs to `story`: the document for its body, or a header or footer. The node can be
 * destroyed if the page isn't up to date.
 */
export function isInStory(node: ModelTreeNode, story: ModelTreeNode): boolean {
  return !node.destroyed && node.closestRoot === story;
}

/** Returns the line at a point of a page. Margins and gaps belong to the nearest line or cell. */
export function findLineAt(page: PageLayout, point: PagePoint, story: ModelTreeNode): LineHit | undefined {
  const { flows } = findPagePositions(page);
  const frames = page.floats.filter(({ node, content }) => content && isInStory(node, story)).reverse();
  const aimed = frames.filter((frame) => containsPoint(frame, point));
  const [first, last] = [aimed, frames].map((floats) => floats.map((float) => flows.get(float)!));
  return firstFound([...first!, ...flowsNear(page, point, story), ...last!], (flow) => findLineIn(flow, point));
}

/**
 * Returns the line that the caret moves to from another line, downwards for `step` 1 and upwards for -1. `x` is
 * relative to the left edge of the column, so that it also applies in the next column.
 */
export function findLineAboveOrBelow(
  pages: readonly PageLayout[],
  from: PlacedLine,
  x: number,
  step: 1 | -1,
): PlacedLine | undefined {
  const own = columnOfLine(from);
  const edgeOf = (part: PlacedPart) => (step > 0 ? part.y + heightOf(part) : part.y);
  let edge = 0;
  for (let part: PlacedPart | undefined = from; part; part = part.flow.cell) {
    const found = firstLineBeyond(part.flow, own.x + x, (edge = edgeOf(part)), step);
    if (found) return found;
  }
  const story = from.paragraph.closestRoot;
  const flows = flowsOf(from.page, story);
  // From a frame, the caret moves to the text around it.
  const around = own === outerFlowOf(from) ? undefined : firstLineBeyond(own, own.x + x, edge, step);
  const enter = (others: PlacedFlow[]) =>
    firstFound(step > 0 ? others : others.reverse(), (flow) =>
      firstLineBeyond(flow, flow.x + x, -step * Infinity, step),
    );
  let found =
    around ?? enter(step > 0 ? flows.slice(flows.indexOf(own) + 1) : flows.slice(0, Math.max(flows.indexOf(own), 0)));
  // Headers and footers don't continue on the next page.
  if (story !== story.root) return found;
  for (let index = pages.indexOf(from.page) + step; !found && pages[index]; index += step) {
    found = enter(flowsOf(pages[index]!, story));
  }
  return found;
}

/** Returns the first line of the body, or of a header or footer, on a page. */
export function findFirstLine(page: PageLayout, story: ModelTreeNode): PlacedLine | undefined {
  return firstFound(flowsOf(page, story), (flow) => firstLineBeyond(flow, -page.width, -Infinity, 1));
}

/**
 * Returns the column or header that contains a line, including in a table. For a line in a frame, returns the nearest
 * one.
 */
export function columnOfLine(line: PlacedLine): PlacedFlow {
  const outer = outerFlowOf(line);
  const flows = flowsNear(line.page, outer, line.paragraph.closestRoot);
  return flows.includes(outer) ? outer : (flows[0] ?? outer);
}

function outerFlowOf({ flow }: PlacedPart): PlacedFlow {
  return flow.cell ? outerFlowOf(flow.cell) : flow;
}

function flowsOf(page: PageLayout, story: ModelTreeNode): PlacedFlow[] {
  const layouts =
    story === story.root ? page.columns : [page.header, page.footer].filter((edge) => edge?.node === story);
  return layouts.map((layout) => findPagePositions(page).flows.get(layout!)!);
}

/** Returns the flows by their distance from a point. Columns of the same section count as having the same height. */
function flowsNear(page: PageLayout, { x, y }: PagePoint, story: ModelTreeNode): PlacedFlow[] {
  const flows = flowsOf(page, story);
  const down = (flow: PlacedFlow) =>
    distanceToRange(flow.y, Math.max(...flows.map((other) => (other.y === flow.y ? other.height : 0))), y);
  const across = (flow: PlacedFlow) => distanceToRange(flow.x, flow.width, x);
  return flows.toSorted((a, b) => down(a) - down(b) || across(a) - across(b));
}

function findLineIn(flow: PlacedFlow, point: PagePoint): LineHit | undefined {
  const parts = byDistance(flow.parts, point.x, (part) => distanceToRange(part.y, heightOf(part), point.y));
  return firstFound(parts, (part) =>
    "line" in part ? { line: part, point } : findLineIn(part.content, toCellCoordinates(part, point)),
  );
}

function firstLineBeyond(flow: PlacedFlow, x: number, edge: number, step: 1 | -1): PlacedLine | undefined {
  const nearEdgeOf = (part: PlacedPart) => step * (step > 0 ? part.y : part.y + heightOf(part));
  const beyond = flow.parts.filter((part) => nearEdgeOf(part) >= step * edge - TOLERANCE);
  const parts = byDistance(beyond, x, (part) => Math.round(nearEdgeOf(part)));
  // A cell can be empty in this part of its row. The search then continues below it.
  const below = parts.filter((part) => !distanceAcross(part, x));
  const enter = (part: PlacedPart) =>
    "line" in part ? part : firstLineBeyond(part.content, x, -step * Infinity, step);
  return (parts[0] && enter(parts[0])) ?? firstFound([...below, ...parts], enter);
}

/** Omits lines that can't display the caret. */
function byDistance(parts: readonly PlacedPart[], x: number, down: (part: PlacedPart) => number): PlacedPart[] {
  return parts
    .filter((part) => !("line" in part) || (part.line.height > 0 && part.line.pieces.some(({ node }) => node)))
    .sort((a, b) => down(a) - down(b) || distanceAcross(a, x) - distanceAcross(b, x));
}

function distanceAcross(part: PlacedPart, x: number): number {
  return "line" in part ? 0 : distanceToRange(part.x, part.width, x);
}

function heightOf(part: PlacedPart): number {
  return "line" in part ? part.line.height : part.height;
}

function firstFound<Item, Found>(items: readonly Item[], find: (item: Item) => Found | undefined): Found | undefined {
  for (const item of items) {
    const found = find(item);
    if (found) return found;
  }
  return undefined;
}
