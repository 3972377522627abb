import {
  BreakIdentity,
  ComplexFieldHyperlinkIdentity,
  type ModelTreeNode,
  PageReferenceIdentity,
  type ParagraphOperation,
  type ResultInline,
  type ResultParagraph,
  TabIdentity,
  TextIdentity,
  type TocNode,
} from "@zorvy/zizove";
import { availableWidth } from "../../places/availableWidth.ts";
import { findUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { createPageFieldContext, type FieldPages } from "../createPageFieldContext.ts";
import { fieldsAround } from "../fieldsAround.ts";
import { pageTabStopOf, paragraphsOf, styledPageTabStop } from "./entries.ts";
import { t } from "./messages.ts";
import { canOwnParagraphs, writeEntries } from "./writeEntries.ts";

/** Other programs put the page numbers a little inside the edge of the text, in pixels. */
const EDGE_TOLERANCE = 2;

export interface ContentsOptions {
  /** Writes the entries anew even if they list the right headings. */
  readonly rebuild?: boolean;
  readonly firstParagraphOperation?: ParagraphOperation;
}

/**
 * Makes a table of contents list the headings as they are now, within a command. Entries that all do so already are "kept", with
 * the user's formatting and their old page numbers. "unsupported" is one that can't be made here, as a table of figures.
 */
export function applyContents(
  contents: TocNode,
  pages: FieldPages,
  { rebuild, firstParagraphOperation }: ContentsOptions = {},
): "rebuilt" | "kept" | "unsupported" {
  const getTocEmptyText = () => [{ nodeType: "text", value: t("no_headings") } as const];
  const context = { ...createPageFieldContext(contents, pages), firstParagraphOperation, getTocEmptyText };
  const evaluation = contents.getFieldEvaluation(context, "apply");
  if (evaluation.status !== "success" || evaluation.result.contentShape !== "block") return "unsupported";
  if (!rebuild && listsAlready(contents, evaluation.result.nodes)) return "kept";
  if (!canOwnParagraphs(contents)) return "unsupported";
  writeEntries(contents, evaluation.result);
  return "rebuilt";
}

function listsAlready(contents: TocNode, entries: readonly ResultParagraph[]): boolean {
  const shown = paragraphsOf(contents).map((paragraph) => ({
    paragraph,
    reading: [...paragraph.children].map((node) => readShown(node, contents)).join(""),
  }));
  const width = availableWidth(contents);
  const isSame = ({ paragraphStyle, children }: ResultParagraph, index: number) => {
    const { paragraph, reading } = shown[index]!;
    const style = findUniqueStyle(paragraphStyle);
    const stop = styledPageTabStop(style) ? undefined : pageTabStopOf(paragraph);
    const isAtEdge = !stop || Math.abs(stop.pos - width) < EDGE_TOLERANCE;
    return isAtEdge && paragraph.styleId === style?.styleId && reading === children.map(readWanted).join("");
  };
  return shown.length === entries.length && entries.every(isSame);
}

/** An entry reads as its words, and as the headings that its link and its page number lead to. */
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
