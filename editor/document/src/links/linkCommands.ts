import { logger } from "@zorvy/signals";
import {
  ComplexFieldEndIdentity,
  ComplexFieldHyperlink,
  ComplexFieldHyperlinkIdentity,
  FieldLockNode,
  getOwnRunProps,
  isTextNodeBase,
  type ModelTreeNode,
  ParagraphGlyphIdentity,
  type ParagraphNode,
  Range,
  TextNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { otherMarkerOf } from "../editing/markers.ts";
import { splitTextAtRangeEdges } from "../editing/splitText.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { ensureParagraphBookmark } from "../fields/ensureParagraphBookmark.ts";
import { contentOfField, fieldsAround } from "../fields/fieldsAround.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { canHoldCaret, cursorAfter, cursorBefore } from "../positions/positions.ts";
import { leavesIn } from "../positions/selectedNodes.ts";
import { importStyle } from "../styles/importStyle.ts";
import { deleteRange } from "../typing/deleteRange.ts";
import { insertAtCaret, typingProps } from "../typing/insertion.ts";
import { replaceRangeText } from "../typing/replaceRangeText.ts";
import { withRunProps } from "../typing/typeText.ts";
import { selectedHyperlink, textOfLink } from "./linksAt.ts";

/** The target and text of a link. When a link is edited, missing members stay unchanged. */
export interface LinkRequest {
  readonly url?: string;
  /** A heading to link to instead of an address. */
  readonly paragraph?: ParagraphNode;
  readonly text?: string;
}

/**
 * Turns the selection into a link, with a separate one for each paragraph, or inserts a link with text at the caret.
 */
export const insertLink = command({ actionName: "insertLink" }, (request: LinkRequest) => {
  const { caret, last, kind } = editorSelection;
  if (kind === "cells" || (caret && !request.text)) return;
  const styleId = importStyle("character", "Hyperlink")!.styleId;
  const target = targetOf(request);
  if (caret) {
    const link = ComplexFieldHyperlink.new(target);
    const text = withRunProps(TextNode.new({ value: request.text }), { ...typingProps(), styleId });
    insertAtCaret<ModelTreeNode>(link, text, link.end);
    return;
  }
  // Links can't be nested.
  const touched = [...leavesIn(last)].flatMap(fieldsAround).filter(ComplexFieldHyperlinkIdentity.is);
  const range = splitTextAtRangeEdges(last);
  for (const link of new Set(touched)) removeLink(link);
  const end = commandManager.keep(range.to);
  for (const [first, ...others] of linkableRangesIn(range)) {
    const nodes = [first!, ...others];
    const link = edit().addToElement(nodes[0]!, ComplexFieldHyperlink.new(target), "prev");
    edit().addToElement(nodes.at(-1)!, link.end);
    for (const node of nodes) if (isTextNodeBase(node)) edit().updateRunStyles(node, { styleId });
  }
  editorSelection.setCaret(end.cursor);
});

/** Changes the link at the selection. New text gets the formatting of the start of the old text. */
export const editLink = command({ actionName: "linkEdit" }, (request: LinkRequest) => {
  const link = selectedHyperlink();
  if (!link) return;
  const { url, paragraph, text } = request;
  if (paragraph || (url !== undefined && url !== link.getLink())) setLinkTarget(link, targetOf(request));
  if (text && text !== textOfLink(link)) replaceLinkText(link, text);
  editorSelection.setCaret(cursorAfter(link.end));
});

/** Removes a link. Its text stays without the link formatting, unless `deleteContent` is true. */
export const removeLink = command(
  { actionName: "linkRemove" },
  (link: ComplexFieldHyperlink, { deleteContent = false } = {}) => {
    if (deleteContent) {
      deleteRange(new Range(cursorBefore(link), cursorAfter(link.end)));
      return;
    }
    for (const node of contentOfField(link)) {
      if (getOwnRunProps(node)?.styleId) edit().updateRunStyles(node, { styleId: undefined });
    }
    edit().deleteElement(link);
  },
);

/** Selects the text of the link at the selection. */
export function selectLinkText(): void {
  const link = selectedHyperlink();
  if (link) editorSelection.selectBetween(cursorBefore(link), cursorBefore(link.end));
}

function targetOf({ url, paragraph }: LinkRequest): { link: string | undefined; anchor: string | undefined } {
  return {
    link: paragraph ? undefined : url,
    anchor: paragraph && ensureParagraphBookmark(paragraph, "internalLink").name,
  };
}

function setLinkTarget(link: ComplexFieldHyperlink, target: ReturnType<typeof targetOf>): void {
  // Removes the relationship, because its target would apply if the link had none of its own.
  if (link.id !== undefined) trackingSwitch.plain.updateElement(link, { id: undefined, link: link.link });
  edit().updateElement(link, target);
}

function replaceLinkText(link: ComplexFieldHyperlink, text: string): void {
  const content = contentOfField(link).filter((node) => !ParagraphGlyphIdentity.is(node));
  const paragraphs = [...new Set(content.map(({ parent }) => parent))];
  const [words, ...others] = paragraphs.map((paragraph) => {
    const nodes = content.filter(({ parent }) => parent === paragraph);
    return new Range(cursorBefore(nodes[0]!), cursorAfter(nodes.at(-1)!));
  });
  // A link can span several paragraphs if it was split by Enter. The new text replaces that in the first one, and the
  // others are emptied.
  for (const range of others.reverse()) deleteRange(range);
  if (words) replaceRangeText(words, text);
  else {
    logger.warn("no content inside hyperlink", "action");
    edit().addToElement(
      link,
      withRunProps(TextNode.new({ value: text }), { styleId: importStyle("character", "Hyperlink")!.styleId }),
    );
  }
}

/**
 * Divides a range into the parts that links can be put around. Files can't store overlapping fields, so a part ends at
 * each paragraph mark, and at the edge of a field that is only partly in the range.
 */
function linkableRangesIn(range: Range): ModelTreeNode[][] {
  const leaves = new Set(leavesIn(range));
  const isEdge = (node: ModelTreeNode) => {
    if (!(node instanceof FieldLockNode || ComplexFieldEndIdentity.is(node))) return ParagraphGlyphIdentity.is(node);
    const otherMarker = otherMarkerOf(node);
    return !otherMarker || otherMarker.parent !== node.parent || !leaves.has(otherMarker);
  };
  const ranges: ModelTreeNode[][] = [[]];
  for (const node of leaves) {
    if (isEdge(node)) ranges.push([]);
    else ranges.at(-1)!.push(node);
  }
  return ranges.filter((nodes) => nodes.some(canHoldCaret));
}
