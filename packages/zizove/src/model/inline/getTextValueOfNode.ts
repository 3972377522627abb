import { BreakIdentity, ParagraphGlyphIdentity, TabIdentity, TextIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";

/** Returns the plain text for a child of a paragraph. It is empty for nodes without text, such as pictures. */
export function getTextValueOfNode(node: ModelTreeNode, { normalizeWhitespace = false } = {}): string {
  if (TextIdentity.is(node)) return node.value;
  if (ParagraphGlyphIdentity.is(node)) return normalizeWhitespace ? " " : "\n";
  if (TabIdentity.is(node)) return normalizeWhitespace ? " " : "\t";
  return BreakIdentity.is(node) ? " " : "";
}
