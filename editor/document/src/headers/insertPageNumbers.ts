import {
  AnchorEndNode,
  AnchorNode,
  type HeaderFooterKind,
  type ModelTreeNode,
  NoBreakHyphenIdentity,
  nodesBetween,
  type PageKind,
  PageNumber,
  type ParagraphNode,
  Range,
  type SectionNode,
  SoftHyphenIdentity,
  TextIdentity,
  TextNode,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { isMarker } from "../editing/markers.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { createFormattingRemoval } from "../paragraphs/createFormattingRemoval.ts";
import { changeParagraphs } from "../paragraphs/formatParagraphs.ts";
import { settingsOf } from "../paragraphs/ParagraphSettings.ts";
import { cursorAfter, cursorBefore, isAtEndOfParagraph, startOf } from "../positions/positions.ts";
import { deleteRange, markerNestingOf } from "../typing/deleteRange.ts";
import { copyStory } from "./copyStory.ts";
import { ensureStory, findStory, hasPageKind, separateStories, setDifferentFirstPage } from "./headerFooterParts.ts";

export interface PageNumberOptions {
  readonly place: HeaderFooterKind;
  readonly alignment: "start" | "center" | "end";
  readonly isOnFirstPage: boolean;
  /** If `undefined`, the numbering continues from the previous section. */
  readonly start: number | undefined;
}

/**
 * Numbers the pages of some consecutive sections. The headers and footers of other sections stay as they are. Numbers
 * that exist already are aligned, those at `previousPlace` move to `place` with the words around them. Headers and
 * footers that the current settings don't show are changed, too, so that they fit when they are shown again.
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
    if (!isOnFirstPage) {
      setDifferentFirstPage(first, true);
      deleteNumbers([first], place, "first");
    }
    for (const page of pageKinds) {
      const numbered = sections.filter(
        (section) =>
          (isOnFirstPage || page !== "first" || section !== first) &&
          (hasPageKind(section, page) || section[place].getByType(page)),
      );
      const isDone = (section: SectionNode) => {
        const paragraph = pageNumberFieldsIn(findStory(section, place, page))[0]?.parent as ParagraphNode | undefined;
        return paragraph !== undefined && settingsOf(paragraph).textAlign === alignment;
      };
      if (numbered.every(isDone)) continue;
      separateStories(numbered, place, page);
      const paragraphs = numbered.map((section) => {
        const story = ensureStory(section, place, page);
        const models = [page, ...pageKinds].map((kind) => findStory(section, previousPlace, kind));
        return (pageNumberFieldsIn(story)[0] ?? addNumber(story, models)).parent as ParagraphNode;
      });
      changeParagraphs([...new Set(paragraphs)], () => ({ textAlign: alignment }));
    }
    if (previousPlace !== place) for (const page of pageKinds) deleteNumbers(sections, previousPlace, page);
  },
);

/** The default comes first, because other pages without a number copy the text around the number from there. */
const pageKinds: readonly PageKind[] = ["default", "even", "first"];

/** Deletes the numbers in the headers or footers of some consecutive sections, with the words around them. */
function deleteNumbers(sections: readonly SectionNode[], position: HeaderFooterKind, page: PageKind): void {
  const hasNumber = (section: SectionNode) => pageNumberFieldsIn(findStory(section, position, page)).length > 0;
  const concerned = sections.filter((section) => hasPageKind(section, page) || section[position].getByType(page));
  if (!concerned.some(hasNumber)) return;
  separateStories(concerned, position, page);
  for (const section of concerned) {
    for (const number of pageNumberFieldsIn(findStory(section, position, page))) {
      if (number.destroyed || number.del) continue;
      const phrase = phraseAround(number);
      deleteRange(new Range(cursorBefore(phrase[0]!), cursorAfter(phrase.at(-1)!)));
    }
  }
}

/**
 * The nodes of a number and of the words around it, as in "Page 2 of 5". Tabs, line breaks and pictures separate them
 * from the rest of the line.
 */
function phraseAround(number: PageNumber): ModelTreeNode[] {
  const isWords = (node: ModelTreeNode | undefined): node is ModelTreeNode =>
    node !== undefined && (isMarker(node) || isControlEdge(node) || wordKinds.some((kind) => kind.is(node)));
  let node: ModelTreeNode = number;
  while (isWords(node.prevSibling)) node = node.prevSibling;
  const phrase = [node];
  while (isWords(node.nextSibling)) {
    node = node.nextSibling;
    phrase.push(node);
  }
  return phrase;
}

/** Whether a node is the start or the end of a content control. */
function isControlEdge(node: ModelTreeNode): boolean {
  return node instanceof UnsupportedTreeNode && markerNestingOf(node) !== 0;
}

const wordKinds = [TextIdentity, NoBreakHyphenIdentity, SoftHyphenIdentity];

/** Returns the page number fields in a header or footer. */
export function pageNumberFieldsIn(story: ModelTreeNode | undefined): PageNumber[] {
  if (!story) return [];
  return [...nodesBetween(story.head!, story.tail!)].filter(
    (node): node is PageNumber => node instanceof PageNumber && !node.del,
  );
}

function beginPlainParagraph(end: ModelTreeNode): ParagraphNode {
  // The new paragraph is also after the content control that may be around the text.
  const paragraph = edit().splitElement(end, { unsupported: { __tags: undefined } }) as ParagraphNode;
  edit().updateParagraphStyles(paragraph, createFormattingRemoval(paragraph), false);
  edit().resetRunStyles(paragraph.glyphNode);
  return paragraph;
}

/**
 * Adds a number with the words that it has in the first of `models` with a number. It gets its own paragraph, so
 * that its alignment affects nothing else.
 */
function addNumber(story: ModelTreeNode, models: readonly (ModelTreeNode | undefined)[]): PageNumber {
  const last = story.lastChild!;
  const paragraph = isAtEndOfParagraph(startOf(last)) ? last : beginPlainParagraph(last.tail!);
  const model = models.find((model) => pageNumberFieldsIn(model).length);
  for (const node of model ? copyPhrase(model) : plainNumber()) edit().addToElement(paragraph.tail!, node, "prev");
  return pageNumberFieldsIn(story)[0]!;
}

function plainNumber(): ModelTreeNode[] {
  const number = PageNumber.fromFormat();
  return [number, TextNode.new({ value: "1" }), number.end];
}

function copyPhrase(story: ModelTreeNode): ModelTreeNode[] {
  const phrase = phraseAround(pageNumberFieldsIn(copyStory(story))[0]!);
  // A field that also covers other parts of the line stays there, and so do content controls.
  return phrase.filter((node) => {
    if (isControlEdge(node)) return false;
    const otherMarker = node instanceof AnchorNode ? node.end : node instanceof AnchorEndNode ? node.start : node;
    return otherMarker && phrase.includes(otherMarker);
  });
}
