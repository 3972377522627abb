/*
 * Builds the paragraphs of a table of contents from the headings in the document. The switches are
 * read first, then the current result is scanned for its paragraphs, which must not be listed as
 * headings, and for its page numbers, which serve as a fallback. The headings that remain become
 * entries with a level and content, and each entry becomes the description of one paragraph. Pages
 * are estimated in a single call for the headings that show one. The functions here only return
 * these descriptions and don't insert them into the document.
 */
import { untracked } from "@zorvy/signals";
import { PageReferenceIdentity, ParagraphIdentity } from "../../../common/identities.ts";
import type { ModelRoot } from "../../../common/ModelRoot.ts";
import type { ModelTreeNode } from "../../../common/ModelTreeNode.ts";
import { nodesBetween } from "../../../common/walk.ts";
import { builtinDefaultStyles } from "../../documentStyles/builtinDefaultStyles.ts";
import { getTocLevelStyle } from "../../documentStyles/tocStyles.ts";
import type { ParagraphNode } from "../../paragraphs/ParagraphNode.ts";
import type { EvaluationScope } from "../EvaluationScope.ts";
import type { FieldLockNode } from "../FieldLockNode.ts";
import { FieldNotEvaluatedError } from "../FieldNotEvaluatedError.ts";
import type { BlockResult, ParagraphOperation, ResultInline } from "../FieldResultContent.ts";
import type { FieldNode } from "../FieldSyntax.ts";
import { formatReferencedPage } from "../formatPageNumber.ts";
import { getTocHeadingContent } from "./getTocHeadingContent.ts";
import { getTocLevel } from "./getTocLevel.ts";
import { readTocOptions, type TocOptions } from "./readTocOptions.ts";

interface TocEntry {
  readonly heading: ParagraphNode;
  readonly level: number;
  readonly content: readonly ResultInline[];
}

/**
 * The first entry goes into the paragraph that exists already and those after it are split off,
 * unless the context names another operation for the first.
 */
const ownParagraph: ParagraphOperation = { kind: "reuse", formatting: "update" };
const newParagraph: ParagraphOperation = { kind: "split", formatting: "initialize" };
const normalStyle = builtinDefaultStyles.find(({ styleId }) => styleId === "Normal")!;

/** Creates the paragraphs of a table of contents from the current headings of the document. */
export function evaluateTocField(node: FieldNode, scope: EvaluationScope): BlockResult {
  // The switches are read before the document, so an invalid one throws without a heading being
  // visited. The walk over the headings is untracked, so their signals don't become dependencies
  // of the result.
  const options = readTocOptions(node, scope);
  return untracked(() => buildTocResult(options, scope));
}

function buildTocResult(options: TocOptions, { context }: EvaluationScope): BlockResult {
  const field = context.field as FieldLockNode | undefined;
  const document = context.getDocument?.();
  if (!field || !document) throw new FieldNotEvaluatedError("documentUnavailable", "Document is unavailable");
  const { firstParagraphOperation = ownParagraph } = context;
  const { paragraphs, pageTexts } = readCurrentResult(field);
  const entries = collectEntries(document, paragraphs, options);
  if (!entries.length) {
    // Without entries the result is still one paragraph, which has no children if the context
    // supplies no text.
    const children = context.getTocEmptyText?.() ?? [];
    const paragraph = {
      nodeType: "paragraph",
      operation: firstParagraphOperation,
      paragraphStyle: normalStyle,
    } as const;
    return { contentShape: "block", nodes: [{ ...paragraph, children }], isEmpty: true };
  }

  const numbered = entries.filter(({ level }) => showsPage(level, options)).map(({ heading }) => heading);
  const pages = numbered.length ? context.estimatePageNumbers?.(numbered.map(startOf)) : undefined;
  // The estimates are in the order of `numbered`, not of `entries`, so they are matched by
  // heading. If the second of three entries shows no page, `pages[1]` belongs to the third.
  const pageOf = new Map(numbered.map((heading, index) => [heading, pages?.[index]]));
  const nodes = entries.map((entry, index) => {
    const page = pageOf.get(entry.heading);
    // An estimate wins over the number in the current result, which is found by the bookmark of
    // the heading. If both are missing or the old text is empty, "1" is shown.
    const pageText = page ? formatReferencedPage(page) : pageTexts.get(entry.heading.tocBookmarkNode?.name ?? "");
    return {
      nodeType: "paragraph",
      operation: index ? newParagraph : firstParagraphOperation,
      paragraphStyle: getTocLevelStyle(entry.level),
      children: buildEntry(entry, options, pageText || "1"),
    } as const;
  });
  return { contentShape: "block", nodes, isEmpty: false };
}

/** Returns the paragraphs of the current result, and its page numbers by the names of their bookmarks. */
function readCurrentResult(field: FieldLockNode) {
  const paragraphs = new Set<ModelTreeNode | undefined>();
  const pageTexts = new Map<string, string>();
  if (field.isAlive) {
    // The table can start or end in the middle of a paragraph, so the parents of both markers are
    // added in addition to the paragraphs between them.
    paragraphs.add(field.parent).add(field.end.parent);
    for (const node of nodesBetween(field, field.end)) {
      if (ParagraphIdentity.is(node)) paragraphs.add(node);
      else if (PageReferenceIdentity.is(node)) pageTexts.set(node.bookmarkName, node.textNode?.value ?? "");
    }
  }
  return { paragraphs, pageTexts };
}

function collectEntries(
  document: ModelRoot,
  own: ReadonlySet<ModelTreeNode | undefined>,
  options: TocOptions,
): TocEntry[] {
  const styles = Array.from(options.styleLevels.keys(), (name) => document.styles?.find(name, "paragraph")?.styleId);
  const entries: TocEntry[] = [];
  for (const heading of document.paragraphs?.inOutline(new Set(styles)) ?? []) {
    // The paragraphs of the table itself are skipped, or it would list its own entries.
    const level = own.has(heading) ? undefined : getTocLevel(heading, options);
    if (level === undefined) continue;
    const content = getTocHeadingContent(heading, options);
    if (content.length) entries.push({ heading, level, content });
  }
  return entries;
}

/** Returns the node at the start of a heading, which determines its page. */
function startOf(heading: ParagraphNode): ModelTreeNode {
  return heading.tocBookmarkNode ?? heading.firstChild!;
}

function showsPage(level: number, { excludedPageLevels }: TocOptions): boolean {
  // Both ends of the range are excluded: with `[2, 3]`, levels 1 and 4 show a page, but 2 and 3
  // don't.
  return !excludedPageLevels || level < excludedPageLevels[0] || level > excludedPageLevels[1];
}

function buildEntry({ heading, level, content }: TocEntry, options: TocOptions, pageText: string): ResultInline[] {
  const { hyperlink, pageSeparator } = options;
  const target = { targetId: heading._id, bookmarkKind: "toc" } as const;
  // `withLabel` returns a new array, so the pushes below don't change the content of the entry.
  let children = withLabel(content, heading.numberingNode?.value);
  if (hyperlink) {
    // Runs before the separator and page number are added, so the separator doesn't get the link
    // style.
    children = children.map((node) => (node.nodeType === "text" ? { ...node, characterStyle: "Hyperlink" } : node));
  }
  if (showsPage(level, options)) {
    children.push(pageSeparator ? { nodeType: "text", value: pageSeparator } : { nodeType: "tab" });
    children.push({ nodeType: "pageReference", ...target, cachedValue: pageText, hyperlink });
  }
  return hyperlink ? [{ nodeType: "internalLink", ...target, children }] : children;
}

/** Inserts the number of the heading before its text. */
function withLabel(content: readonly ResultInline[], label: string | undefined): ResultInline[] {
  const [first, ...others] = content;
  if (!label) return [...content];
  // A heading that starts with a tab or break has no text to extend, so the label becomes a node
  // of its own.
  if (first?.nodeType !== "text") return [{ nodeType: "text", value: `${label} ` }, ...content];
  return [{ ...first, value: `${label} ${first.value}` }, ...others];
}
