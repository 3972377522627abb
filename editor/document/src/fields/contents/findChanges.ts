import {
  BreakIdentity,
  ComplexFieldHyperlinkIdentity,
  type ModelTreeNode,
  PageReferenceIdentity,
  type ParagraphNode,
  type ResultInline,
  type ResultParagraph,
  TabIdentity,
  TextIdentity,
  type TextNode,
  type TocNode,
} from "@zorvy/zizove";
import { availableWidth } from "../../positions/availableWidth.ts";
import { findUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { fieldsAround } from "../fieldsAround.ts";
import { EDGE_TOLERANCE, entryParagraphsOf, hasPageTab, pageTabStopOf, styledPageTabStop } from "./entries.ts";

/** Consecutive lines of a table of contents, and the entries that replace them. One of the two may be empty. */
export interface LineChange {
  /** The previous line, which stays unchanged. */
  readonly above: ParagraphNode | undefined;
  readonly lines: readonly ParagraphNode[];
  readonly entries: readonly ResultParagraph[];
  /** The text nodes of the line if only its text has to change. */
  readonly words?: readonly TextNode[] | undefined;
}

/**
 * Matches a line whose heading has neither tabs nor line breaks: an optional link, the text and an optional page
 * number.
 */
const AROUND_WORDS = /^(\0link .*?\0)?[^\0\t\n]+(\t?\0page .*?\0)?$/;

/**
 * Returns the lines of a table of contents that have to change. A line is matched with the heading that it links to,
 * whatever its text is. A line without a valid link is matched by its text.
 */
export function findChanges(contents: TocNode, entries: readonly ResultParagraph[]): LineChange[] {
  const lines = entryParagraphsOf(contents);
  const readings = lines.map((line) => [...line.children].map((node) => readShown(node, contents)).join(""));
  const subjects = readings.map(subjectOf);
  const width = availableWidth(contents);
  const hasLookOf = (index: number, { paragraphStyle }: ResultParagraph) => {
    const line = lines[index]!;
    const style = findUniqueStyle(paragraphStyle);
    const { pos = 0 } = pageTabStopOf(line, width) ?? {};
    const isAtEdge = !hasPageTab(line) || !!styledPageTabStop(style, width) || pos > width - EDGE_TOLERANCE;
    return isAtEdge && line.styleId === style?.styleId;
  };
  const changes: LineChange[] = [];
  const add = (from: number, to: number, wanted: readonly ResultParagraph[], words?: readonly TextNode[]) => {
    if (to > from || wanted.length)
      changes.push({ above: lines[from - 1], lines: lines.slice(from, to), entries: wanted, words });
  };
  let [line, first] = [0, 0];
  for (const [index, entry] of entries.entries()) {
    const reading = entry.children.map(readWanted).join("");
    const own = subjects.indexOf(subjectOf(reading), line);
    if (own < 0) continue;
    add(line, own, entries.slice(first, index));
    const hasLook = hasLookOf(own, entry);
    const isReworded = hasLook && differInWords(readings[own]!, reading);
    if (!hasLook || readings[own] !== reading)
      add(own, own + 1, [entry], isReworded ? wordsOf(lines[own]!, contents) : undefined);
    [line, first] = [own + 1, index + 1];
  }
  add(line, lines.length, entries.slice(first));
  return changes;
}

function differInWords(one: string, other: string): boolean {
  const [around, aroundOther] = [one, other].map((reading) => AROUND_WORDS.exec(reading)?.slice(1).join());
  return around !== undefined && around === aroundOther;
}

function wordsOf(line: ParagraphNode, contents: TocNode): TextNode[] {
  return [...line.children].filter(TextIdentity.is).filter((text) => readShown(text, contents));
}

/** Returns the heading that a line links to, otherwise its text. */
function subjectOf(reading: string): string {
  return /\0(?:link|page) (.*?)\0/.exec(reading)?.[1] ?? reading;
}

/**
 * Returns the text of a node in an entry. Links and page numbers are represented by the headings that they refer to.
 */
function readShown(node: ModelTreeNode, contents: TocNode): string {
  const fields = fieldsAround(node).filter((field) => field !== node);
  if (node.del || !fields.includes(contents) || fields.some(PageReferenceIdentity.is)) return "";
  const headingOf = (name: string | undefined) => contents.root.bookmarks?.getByName(name)?.parent?._id;
  if (ComplexFieldHyperlinkIdentity.is(node)) return `\0link ${headingOf(node.getAnchor())}\0`;
  if (PageReferenceIdentity.is(node)) return `\0page ${headingOf(node.bookmarkName)}\0`;
  if (TextIdentity.is(node)) return node.value;
  return TabIdentity.is(node) ? "\t" : BreakIdentity.is(node) ? "\n" : "";
}

function readWanted(node: ResultInline): string {
  switch (node.nodeType) {
    case "text":
      return node.value;
    case "tab":
      return "\t";
    case "break":
      return "\n";
    case "pageReference":
      return `\0page ${node.targetId}\0`;
    case "internalLink":
      return `\0link ${node.targetId}\0${node.children.map(readWanted).join("")}`;
  }
}
