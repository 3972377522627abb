import { ParagraphIdentity, UnsupportedTreeIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { ParagraphNode } from "./ParagraphNode.ts";

/** Gives a formula that stands between paragraphs one of its own to show in. */
export function wrapFormula(formula: UnsupportedTreeNode): ParagraphNode {
  const paragraph = new ParagraphNode();
  paragraph.unsupported = { __isAroundFormula: true, __tags: formula.unsupported.__tags };
  paragraph.prepend(formula);
  return paragraph;
}

/**
 * The formula of such a paragraph. While it is all that the paragraph has, it stands in the file without it. Formatting and
 * tracked changes of either need the paragraph, too.
 */
export function bareFormulaOf(node: ModelTreeNode | undefined): UnsupportedTreeNode | undefined {
  if (!ParagraphIdentity.is(node) || !node.unsupported.__isAroundFormula) return undefined;
  const { firstChild: formula, glyphNode: mark } = node;
  if (!UnsupportedTreeIdentity.is(formula) || formula.nextSibling !== mark) return undefined;
  const saysMore = [node, formula, mark].some((part) => {
    const { pPr, rPr, change } = peekOwnStyles(part) ?? {};
    return pPr || rPr || change || part.ins || part.del || part.change;
  });
  return saysMore ? undefined : formula;
}
