import { BreakIdentity, ParagraphGlyphIdentity, TabIdentity, TextIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/** What a child of a paragraph says in plain text. What has no text, such as a picture, says nothing. */
export function getTextValueOfNode(node: ModelTreeNode, { normalizeWhitespace = false } = {}): string {
  if (TextIdentity.is(node)) return node.value;
  if (ParagraphGlyphIdentity.is(node)) return normalizeWhitespace ? " " : "\n";
  if (TabIdentity.is(node)) return normalizeWhitespace ? " " : "\t";
  return BreakIdentity.is(node) ? " " : "";
}
