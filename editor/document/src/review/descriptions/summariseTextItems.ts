import {
  BreakIdentity,
  FieldLockNode,
  isDisplayedUnsupportedNode,
  isEquation,
  isHiddenOrDeleted,
  isSameAuthor,
  isTextNodeBase,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  PictureKind,
  pageCountFormat,
  type RevisionNode,
  readNoteReference,
  SectionIdentity,
  TabIdentity,
  UnsupportedRunChildIdentity,
} from "@zorvy/zizove";
import { t } from "./messages.ts";

/** Maximum length of a summary, in characters. */
const MAX_SUMMARY_LENGTH = 400;

/** Text of the document, or the name of an object without text. */
export interface SummaryItem {
  readonly text: string;
  readonly isPlaceholder?: boolean;
}

/** A part of inserted or deleted content. */
export interface TextItem extends SummaryItem {
  readonly isWhitespace?: boolean;
  readonly isBreak?: boolean;
  readonly isParagraphGlyph?: boolean;
}

/** Whether a field displays a computed value instead of its stored result. */
export function isComputedOnDisplay(field: FieldLockNode): boolean {
  return field.isAtomic || pageCountFormat(field) !== undefined;
}

/** Returns an empty array for invisible markers. */
export function textItemsOf(node: ModelTreeNode): TextItem[] {
  const named = (name: Parameters<typeof t>[0], traits?: Partial<TextItem>) => ({
    text: t(name),
    isPlaceholder: true,
    ...traits,
  });
  if (ParagraphGlyphIdentity.is(node)) return [named("paragraph", { isWhitespace: true, isParagraphGlyph: true })];
  if (SectionIdentity.is(node.parent) && node === node.parent.tail) return [named("section_break", { isBreak: true })];
  if (TabIdentity.is(node)) return [named("tab", { isWhitespace: true })];
  if (BreakIdentity.is(node)) {
    if (node.type === "page" || node.type === "column") return [named(`${node.type}_break`, { isBreak: true })];
    return [named("line_break", { isWhitespace: true })];
  }
  if (PictureKind.is(node) || (UnsupportedRunChildIdentity.is(node) && node.figure)) return [named("picture")];
  if (isEquation(node)) return [named("formula")];
  if (readNoteReference(node)) return [named("note")];
  if (node instanceof FieldLockNode) return isComputedOnDisplay(node) ? [named("field")] : [];
  if (!isTextNodeBase(node)) return isDisplayedUnsupportedNode(node) ? [named("object")] : [];
  return node.value.trim()
    ? [{ text: node.value }]
    : Array.from(node.value, () => named("space", { isWhitespace: true }));
}

/**
 * Returns the text in one line, with the names of the objects in it. If there is no text, returns how many objects of
 * each kind there are.
 */
export function summariseTextItems(items: readonly TextItem[]): SummaryItem[] {
  if (!items.some(({ text, isPlaceholder }) => text && !isPlaceholder)) return countUnseen(items);
  const summary: SummaryItem[] = [];
  let words = "";
  const flush = () => {
    if (words.trim()) summary.push({ text: words.trim() });
    words = "";
  };
  for (const { text, isPlaceholder, isWhitespace } of items) {
    if (isWhitespace) words += " ";
    else if (!isPlaceholder) words += text;
    else {
      flush();
      summary.push({ text, isPlaceholder });
    }
  }
  flush();
  return summary;
}

function countUnseen(items: readonly TextItem[]): SummaryItem[] {
  const hasBreak = items.some(({ isBreak }) => isBreak);
  const blanks = items.filter(({ isWhitespace, isParagraphGlyph }) => isWhitespace && !(hasBreak && isParagraphGlyph));
  const others = items.filter(({ text, isWhitespace }) => text && !isWhitespace);
  return [...countNames(blanks.map(({ text }) => text)), ...others.map(({ text }) => ({ text, isPlaceholder: true }))];
}

/** Returns each name once, with the number of its occurrences. */
export function countNames(names: readonly string[]): SummaryItem[] {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return [...counts].map(([name, count]) => ({ text: count > 1 ? `${name} × ${count}` : name, isPlaceholder: true }));
}

/** Summarises the text of nodes. Ends with an ellipsis if it exceeds `MAX_SUMMARY_LENGTH`. */
export function summariseNodes(nodes: Iterable<ModelTreeNode>): SummaryItem[] {
  const items: TextItem[] = [];
  let space = MAX_SUMMARY_LENGTH;
  for (const node of nodes) {
    for (const item of textItemsOf(node)) {
      const length = item.isPlaceholder ? 1 : item.text.length;
      if (length > space)
        return summariseTextItems([
          ...items,
          { text: `${item.isPlaceholder ? "" : item.text.slice(0, space).replace(/[\ud800-\udbff]$/, "")}…` },
        ]);
      items.push(item);
      space -= length;
    }
  }
  return summariseTextItems(items);
}

/**
 * Summarises the present text between two nodes. If all of it is marked as deleted, returns the text from before the
 * last deletion.
 */
export function summarisePresentText(from: ModelTreeNode, to: ModelTreeNode): SummaryItem[] {
  for (const node of standingBetween(from, to)) {
    if (textItemsOf(node).some(({ text, isWhitespace }) => text && !isWhitespace))
      return summariseNodes(standingBetween(from, to));
  }
  const nodes = [...nodesBetween(from, to)];
  const [last] = nodes
    .flatMap(({ del }) => del ?? [])
    .sort(compareDates)
    .slice(-1);
  return summariseNodes(nodes.filter(({ del }) => !del || isSameAuthor(del.author, last!.author)));
}

function compareDates(a: RevisionNode, b: RevisionNode): number {
  return (a.date ?? "").localeCompare(b.date ?? "");
}

function* standingBetween(from: ModelTreeNode, to: ModelTreeNode): Generator<ModelTreeNode> {
  for (const node of nodesBetween(from, to)) if (!isHiddenOrDeleted(node)) yield node;
}
