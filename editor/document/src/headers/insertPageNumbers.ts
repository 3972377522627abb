import {
  type HeaderFooterKind,
  type ModelTreeNode,
  nodesBetween,
  type PageKind,
  PageNumber,
  type ParagraphNode,
  Range,
  type SectionNode,
  TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { allSections } from "../pageSetup/sections.ts";
import { changeParagraphs } from "../paragraphs/formatParagraphs.ts";
import { noOwnProperties } from "../paragraphs/noOwnProperties.ts";
import { before, behind, isAtEndOfParagraph, startOf } from "../places/places.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { ensureStory, findStory, setDifferentFirstPage } from "./headerFooterParts.ts";

export interface PageNumberOptions {
  readonly place: HeaderFooterKind;
  readonly alignment: "start" | "center" | "end";
  readonly isOnFirstPage: boolean;
  /** If `undefined`, the numbering continues from the previous section. */
  readonly start: number | undefined;
}

/**
 * Adds page numbers to consecutive sections, and to others that share their headers or footers. Existing numbers only
 * change their alignment. Those in the header or footer `previousPlace` are moved to the new one.
 */
export const insertPageNumbers = command(
  { actionName: "insertPageNumbers", ignoresSelection: true },
  (
    sections: readonly SectionNode[],
    { place, alignment, isOnFirstPage, start }: PageNumberOptions,
    previousPlace: HeaderFooterKind = place,
  ) => {
    const first = sections[0]!;
    if (start !== first.getPgNumType()?.start) edit().updateSectionProperties(first, { pgNumType: { start } });
    if (!isOnFirstPage) setDifferentFirstPage(first, true);
    const numbered = previousPlace === place ? sections : takeNumbersFrom(sections, previousPlace);
    const stories = numbered.flatMap((section) =>
      pageKindsOf(section)
        .filter((kind) => isOnFirstPage || kind !== "first" || section !== first)
        .map((kind) => ensureStory(section, place, kind)),
    );
    const paragraphs = [...new Set(stories)].map((story) => (numbersIn(story)[0] ?? addNumber(story)).parent!);
    changeParagraphs(paragraphs as ParagraphNode[], () => ({ textAlign: alignment }));
    const title = isOnFirstPage ? undefined : findStory(first, place, "first");
    if (title) deleteNumbers(title);
  },
);

/**
 * Deletes the page numbers in the headers or footers of some sections. Returns all sections that have displayed them.
 */
function takeNumbersFrom(sections: readonly SectionNode[], place: HeaderFooterKind): SectionNode[] {
  const storiesOf = (section: SectionNode) =>
    pageKindsOf(section).flatMap((kind) => findStory(section, place, kind) ?? []);
  const stories = new Set(sections.flatMap(storiesOf).filter((story) => numbersIn(story).length));
  const concerned = allSections().filter(
    (section) => sections.includes(section) || storiesOf(section).some((story) => stories.has(story)),
  );
  for (const story of stories) deleteNumbers(story);
  return concerned;
}

function deleteNumbers(story: ModelTreeNode): void {
  for (const number of numbersIn(story)) deleteRange(new Range(before(number), behind(number)));
}

function pageKindsOf(section: SectionNode): PageKind[] {
  const kinds: PageKind[] = ["default"];
  if (commandManager.document.settings.evenAndOddHeaders) kinds.push("even");
  if (section.getTitlePg()) kinds.push("first");
  return kinds;
}

/** Returns the page number fields in a header or footer. */
export function numbersIn(story: ModelTreeNode): PageNumber[] {
  return [...nodesBetween(story.head!, story.tail!)].filter(
    (node): node is PageNumber => node instanceof PageNumber && !node.del,
  );
}

function beginPlainParagraph(end: ModelTreeNode): ParagraphNode {
  // The new paragraph is also after the content control that may be around the text.
  const paragraph = edit().splitElement(end, { unsupported: { __tags: undefined } }) as ParagraphNode;
  edit().updateParagraphStyles(paragraph, noOwnProperties(paragraph), false);
  edit().resetRunStyles(paragraph.glyphNode);
  return paragraph;
}

/** The number gets its own paragraph, so that its alignment affects nothing else. */
function addNumber(story: ModelTreeNode): PageNumber {
  const last = story.lastChild!;
  const paragraph = isAtEndOfParagraph(startOf(last)) ? last : beginPlainParagraph(last.tail!);
  const number = PageNumber.fromFormat();
  for (const node of [number, TextNode.new({ value: "1" }), number.end])
    edit().addToElement(paragraph.tail!, node, "prev");
  return number;
}
