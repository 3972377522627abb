import {
  type ComplexFieldHyperlink,
  ComplexFieldHyperlinkIdentity,
  type ModelTreeNode,
  PageReferenceIdentity,
  ParagraphIdentity,
  TextIdentity,
  TocIdentity,
} from "@zorvy/zizove";
import { contentOfField, fieldsAround, fieldsAt } from "../fields/fieldsAround.ts";
import { isNodeDisplayed } from "../outline/navigation.ts";
import { editorSelection } from "../positions/EditorSelection.ts";

/** The target of a click: an external address or, if `link` is missing, a bookmark of this document. */
export interface LinkTarget {
  readonly link?: string;
  readonly anchor?: string;
  readonly isToc: boolean;
}

/** Returns the link that contains a node. */
export function assignedHyperlink(node: ModelTreeNode): ComplexFieldHyperlink | undefined {
  return fieldsAround(node).find(ComplexFieldHyperlinkIdentity.is);
}

/** Returns the link that contains the selection, or that is next to the caret. */
export function selectedHyperlink(): ComplexFieldHyperlink | undefined {
  const { kind, last } = editorSelection;
  return kind === "cells" ? undefined : fieldsAt(last).find(ComplexFieldHyperlinkIdentity.is);
}

/**
 * Returns the link target of a node. All of an entry in a table of contents leads to its heading, even if only its page
 * number is a link.
 */
export function linkTargetAt(node: ModelTreeNode): LinkTarget | undefined {
  if (!isNodeDisplayed(node) || !ParagraphIdentity.is(node.parent)) return undefined;
  const fields = [...node.parent.children].filter(({ del }) => !del);
  const leading = fields.filter((child) => fieldTargetOf(child)?.isToc).map((child) => fieldTargetOf(child)!);
  if (leading.length && leading.every(({ link, anchor }) => !link && anchor === leading[0]!.anchor)) return leading[0];
  return fieldsAround(node).map(fieldTargetOf).find(Boolean);
}

/** Returns the target of a link, or of a page number that acts as one. */
export function fieldTargetOf(field: ModelTreeNode): LinkTarget | undefined {
  const isInToc = () => fieldsAround(field).some(TocIdentity.is);
  if (ComplexFieldHyperlinkIdentity.is(field))
    return { link: field.getLink(), anchor: field.getAnchor(), isToc: isInToc() };
  if (!PageReferenceIdentity.is(field)) return undefined;
  const isToc = isInToc();
  return isToc || field.hasHyperlinkSwitch ? { anchor: field.bookmarkName, isToc } : undefined;
}

/** Returns the text of a link. */
export function textOfLink(link: ComplexFieldHyperlink): string {
  return contentOfField(link)
    .filter(TextIdentity.is)
    .map(({ value }) => value)
    .join("");
}
