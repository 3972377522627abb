import {
  type ComputedField,
  getTocLevelStyle,
  nodesBetween,
  PageReferenceIdentity,
  ParagraphIdentity,
  type ParagraphNode,
  type StyleClass,
  TabIdentity,
  type TabStop,
  type TocNode,
} from "@zorvy/zizove";
import { toWholeTwips } from "../../editing/toWholeTwips.ts";
import { availableWidth } from "../../positions/availableWidth.ts";
import { findUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { contentOfField, isUpdatable } from "../fieldsAround.ts";

/** Other applications put page numbers slightly inside or outside the edge of the text, in pixels. */
export const EDGE_TOLERANCE = 2;

/** Returns the visible paragraphs of a table of contents, without those marked as deleted. */
export function entryParagraphsOf(contents: TocNode): ParagraphNode[] {
  return [...new Set(contentOfField(contents).map(({ parent }) => parent))].filter(ParagraphIdentity.is);
}

export function pageNumbersIn(contents: TocNode): ComputedField[] {
  return [...nodesBetween(contents, contents.end)].filter(PageReferenceIdentity.is).filter(isUpdatable);
}

/** Returns the level of an entry according to the name of its style, or `undefined`. */
export function tocLevelOf({ styleId, root }: ParagraphNode): number | undefined {
  const level = /^toc ([1-9])( \(\d+\))?$/i.exec(root.styles?.getById(styleId)?.name ?? "")?.[1];
  return level ? Number(level) : undefined;
}

/** Returns the document's style for the entries of a level. */
export function findTocStyle(level: number): StyleClass | undefined {
  return findUniqueStyle(getTocLevelStyle(level));
}

/** Whether there is a tab before the page number of an entry. */
export function hasPageTab(entry: ParagraphNode): boolean {
  return [...entry.children].some((node) => PageReferenceIdentity.is(node) && TabIdentity.is(node.prevSibling));
}

/** Returns the tab stop for the page number of an entry, given the width of the text. */
export function pageTabStopOf(entry: ParagraphNode, width: number): TabStop | undefined {
  return hasPageTab(entry) ? pageStopAmong(entry.tabs, width) : undefined;
}

/** Returns the tab stop that a style defines for page numbers, given the width of the text. */
export function styledPageTabStop(style: StyleClass | undefined, width: number): TabStop | undefined {
  return pageStopAmong(style?.getParagraphStyle("tabs"), width);
}

/** Returns a tab stop at the right edge of the text around a table of contents. */
export function edgeTabStop(contents: TocNode, leader: string | undefined): TabStop {
  return { val: "right", pos: toWholeTwips(availableWidth(contents)), ...(leader && { leader }) };
}

/** Returns the last right-aligned tab stop that isn't beyond the edge of the text. */
function pageStopAmong(stops: readonly TabStop[] = [], width: number): TabStop | undefined {
  return stops
    .filter(({ val, pos }) => (val === "right" || val === "end") && pos < width + EDGE_TOLERANCE)
    .sort((a, b) => a.pos - b.pos)
    .at(-1);
}
