import { sum } from "@zorvy/utils";
import {
  AnchorEndNode,
  AnchorNode,
  type HeaderFooterKind,
  headerFooterKinds,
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
  UnsupportedRunChildIdentity,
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
 * Applies the changed options to the page numbers of some consecutive sections, and keeps everything else about each
 * number. Adds numbers only if these sections show none at all. The headers and footers of other sections stay as they
 * are. Headers and footers that the current settings don't show are changed, too, so that they fit when they are shown
 * again.
 */
export const insertPageNumbers = command(
  { actionName: "insertPageNumbers", ignoresSelection: true },
  (
    sections: readonly SectionNode[],
    options: PageNumberOptions,
    changedOptions: Partial<PageNumberOptions> = options,
  ) => {
    const first = sections[0]!;
    const isNumbered = sections.some((section) =>
      pageKinds.some((page) => hasPageKind(section, page) && isPageNumbered(section, page)),
    );
    const changed = isNumbered ? changedOptions : options;
    if ("start" in changed && changed.start !== first.getPgNumType()?.start)
      edit().updateSectionProperties(first, { pgNumType: { start: changed.start } });
    if (changed.isOnFirstPage === false) {
      setDifferentFirstPage(first, true);
      for (const kind of headerFooterKinds) deleteNumbers([first], kind, "first");
    }
    if (!isNumbered) {
      const [, ...others] = sections;
      for (const page of pageKinds)
        addNumbers(page === "first" && !options.isOnFirstPage ? others : sections, options.place, page);
    }
    if (changed.place) moveNumbers(sections, changed.place);
    if (changed.isOnFirstPage && !isPageNumbered(first, "first")) addNumbers([first], options.place, "first");
    if (changed.alignment) alignNumbers(sections, changed.alignment);
  },
);

/** The default comes first, because other pages without a number copy the text around the number from there. */
const pageKinds: readonly PageKind[] = ["default", "even", "first"];

function isPageNumbered(section: SectionNode, page: PageKind): boolean {
  return headerFooterKinds.some((kind) => hasPageNumber(findStory(section, kind, page)));
}

/** Returns the sections that show a header or footer for a kind of page, or have their own that isn't shown. */
function sectionsWith(sections: readonly SectionNode[], place: HeaderFooterKind, page: PageKind): SectionNode[] {
  return sections.filter((section) => hasPageKind(section, page) || section[place].getByType(page));
}

/** Adds numbers to the headers or footers of some consecutive sections that have none. */
function addNumbers(sections: readonly SectionNode[], place: HeaderFooterKind, page: PageKind): void {
  const concerned = sectionsWith(sections, place, page);
  if (concerned.every((section) => hasPageNumber(findStory(section, place, page)))) return;
  separateStories(concerned, place, page);
  for (const section of concerned) {
    const story = ensureStory(section, place, page);
    if (hasPageNumber(story)) continue;
    const models = [page, ...pageKinds].flatMap((kind) =>
      [place, oppositeOf(place)].map((position) => findStory(section, position, kind)),
    );
    addNumber(story, models);
  }
}

function oppositeOf(place: HeaderFooterKind): HeaderFooterKind {
  return place === "header" ? "footer" : "header";
}

/** Moves the numbers from the headers to the footers or back, with the words around them. */
function moveNumbers(sections: readonly SectionNode[], place: HeaderFooterKind): void {
  const source = oppositeOf(place);
  for (const page of pageKinds) {
    // Sections with different numbers must not inherit the same new header or footer.
    const groups: { story: ModelTreeNode | undefined; members: SectionNode[] }[] = [];
    for (const section of sections) {
      const story = findStory(section, source, page);
      if (groups.length && groups.at(-1)!.story === story) groups.at(-1)!.members.push(section);
      else groups.push({ story, members: [section] });
    }
    for (const { story, members } of groups) if (pageNumberFieldsIn(story).length) addNumbers(members, place, page);
    deleteNumbers(sections, source, page);
  }
}

function alignNumbers(sections: readonly SectionNode[], textAlign: PageNumberOptions["alignment"]): void {
  for (const kind of headerFooterKinds) {
    for (const page of pageKinds) {
      const unalignedIn = (section: SectionNode) =>
        pageNumberFieldsIn(findStory(section, kind, page))
          .map((number) => number.parent as ParagraphNode)
          .filter((paragraph) => settingsOf(paragraph).textAlign !== textAlign);
      const concerned = sectionsWith(sections, kind, page).filter((section) => unalignedIn(section).length);
      if (!concerned.length) continue;
      separateStories(concerned, kind, page);
      changeParagraphs([...new Set(concerned.flatMap(unalignedIn))], () => ({ textAlign }));
    }
  }
}

/** Deletes the numbers in the headers or footers of some consecutive sections, with the words around them. */
function deleteNumbers(sections: readonly SectionNode[], position: HeaderFooterKind, page: PageKind): void {
  const concerned = sectionsWith(sections, position, page);
  if (!concerned.some((section) => pageNumberFieldsIn(findStory(section, position, page)).length)) return;
  separateStories(concerned, position, page);
  for (const section of concerned) {
    for (const number of pageNumberFieldsIn(findStory(section, position, page))) {
      if (number.destroyed || number.del) continue;
      const phrase = phraseAround(number);
      deleteRange(new Range(cursorBefore(phrase[0]!), cursorAfter(phrase.at(-1)!)));
    }
  }
}

/** The maximum number of characters in a page number with the words around it. Longer lines say something else, too. */
const MAX_PHRASE_LENGTH = 30;

/**
 * The nodes of a number and of the words around it, as in "Page 2 of 5". Tabs, line breaks and pictures separate them
 * from the rest of the line. In a longer text, returns only the nodes of the number.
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
  const length = sum(phrase.map((word) => (TextIdentity.is(word) ? word.length : 0)));
  return length > MAX_PHRASE_LENGTH ? phrase.slice(phrase.indexOf(number), phrase.indexOf(number.end) + 1) : phrase;
}

/** Whether a node is the start or the end of a content control. */
function isControlEdge(node: ModelTreeNode): boolean {
  return node instanceof UnsupportedTreeNode && markerNestingOf(node) !== 0;
}

const wordKinds = [TextIdentity, NoBreakHyphenIdentity, SoftHyphenIdentity];

/** Whether a header or footer contains a page number, also in a text box, where it can't be edited. */
export function hasPageNumber(story: ModelTreeNode | undefined): boolean {
  if (!story) return false;
  return [...nodesBetween(story.head!, story.tail!)].some(
    (node) =>
      !node.del && (node instanceof PageNumber || (UnsupportedRunChildIdentity.is(node) && hasPageNumber(node.figure))),
  );
}

/** Returns the page number fields in a header or footer, without those in text boxes. */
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
 * Adds a number with the words and the alignment that it has in the first of `models` with a number. It gets its own
 * paragraph, so that its alignment affects nothing else.
 */
function addNumber(story: ModelTreeNode, models: readonly (ModelTreeNode | undefined)[]): void {
  const last = story.lastChild!;
  const paragraph = (isAtEndOfParagraph(startOf(last)) ? last : beginPlainParagraph(last.tail!)) as ParagraphNode;
  const model = models.find((model) => pageNumberFieldsIn(model).length);
  for (const node of model ? copyPhrase(model) : plainNumber()) edit().addToElement(paragraph.tail!, node, "prev");
  if (!model) return;
  const { textAlign } = settingsOf(pageNumberFieldsIn(model)[0]!.parent as ParagraphNode);
  changeParagraphs([paragraph], () => ({ textAlign }));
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
