import { ParagraphIdentity, UnsupportedTreeIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { ParagraphNode } from "./ParagraphNode.ts";

/** Gives an equation that stands between paragraphs one of its own to show in. */
export function wrapEquation(equation: UnsupportedTreeNode): ParagraphNode {
  const paragraph = new ParagraphNode();
  paragraph.unsupported = { __isAroundEquation: true, __tags: equation.unsupported.__tags };
  paragraph.prepend(equation);
  return paragraph;
}

/**
 * The equation of such a paragraph. While it is all that the paragraph has, it stands in the file without it.
 * Formatting and tracked changes of either need the paragraph, too.
 */
export function bareEquationOf(node: ModelTreeNode | undefined): UnsupportedTreeNode | undefined {
  if (!ParagraphIdentity.is(node) || !node.unsupported.__isAroundEquation) return undefined;
  const { firstChild: equation, glyphNode: mark } = node;
  if (!UnsupportedTreeIdentity.is(equation) || equation.nextSibling !== mark) return undefined;
  const saysMore = [node, equation, mark].some((part) => {
    const { pPr, rPr, change } = peekOwnStyles(part) ?? {};
    return pPr || rPr || change || part.ins || part.del || part.change;
  });
  return saysMore ? undefined : equation;
}
