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
import { availableWidth } from "../../places/availableWidth.ts";
import { findUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { contentOfField, isUpdatable } from "../fieldsAround.ts";

/** The paragraphs that a table of contents shows, without those that tracked changes have deleted. */
export function paragraphsOf(contents: TocNode): ParagraphNode[] {
  return [...new Set(contentOfField(contents).map(({ parent }) => parent))].filter(ParagraphIdentity.is);
}

export function pageNumbersIn(contents: TocNode): ComputedField[] {
  return [...nodesBetween(contents, contents.end)].filter(PageReferenceIdentity.is).filter(isUpdatable);
}

/** The level of an entry, by the name of its style. */
export function tocLevelOf({ styleId, root }: ParagraphNode): number | undefined {
  const level = /^toc ([1-9])( \(\d+\))?$/i.exec(root.styles?.getById(styleId)?.name ?? "")?.[1];
  return level ? Number(level) : undefined;
}

/** The style that the document has for the entries of a level. */
export function findTocStyle(level: number): StyleClass | undefined {
  return findUniqueStyle(getTocLevelStyle(level));
}

/** The stop at which an entry's page number stands, if a tab leads there. */
export function pageTabStopOf(entry: ParagraphNode): TabStop | undefined {
  const hasTab = [...entry.children].some((node) => PageReferenceIdentity.is(node) && TabIdentity.is(node.prevSibling));
  return hasTab ? lastStopOf(entry.tabs) : undefined;
}

/** The stop for page numbers that a style has. */
export function styledPageTabStop(style: StyleClass | undefined): TabStop | undefined {
  const stops: readonly TabStop[] | undefined = style?.getParagraphStyle("tabs");
  return lastStopOf(stops?.filter(({ val }) => val === "right" || val === "end"));
}

/** A stop at the right edge of the text around a table of contents. */
export function edgeTabStop(contents: TocNode, leader: string | undefined): TabStop {
  return { val: "right", pos: toWholeTwips(availableWidth(contents)), ...(leader && { leader }) };
}

function lastStopOf(stops: readonly TabStop[] = []): TabStop | undefined {
  return stops
    .filter(({ val }) => val !== "bar")
    .sort((a, b) => a.pos - b.pos)
    .at(-1);
}
