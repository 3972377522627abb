import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { compareNodes } from "../../common/order.ts";
import type { CommentRange } from "./CommentRange.ts";

type Step = "nextSibling" | "prevSibling";

/** Files may have the ends of a comment's text between paragraphs. They go to the nearest edges of the text. */
export function moveIntoParagraphs(range: CommentRange): void {
  const { end } = range;
  if (!ParagraphIdentity.is(range.parent)) moveToText(range, "nextSibling", "prevSibling");
  if (ParagraphIdentity.is(end.parent)) return;
  moveToText(end, "prevSibling", "nextSibling");
  if (compareNodes(end, range) < 0) end.appendToTarget(range);
}

function moveToText(mark: ModelTreeNode, ...steps: readonly Step[]): void {
  for (const step of steps) {
    const paragraph = findParagraph(mark[step], step);
    if (!paragraph) continue;
    if (step === "nextSibling") paragraph.prepend(mark);
    else paragraph.append(mark);
    return;
  }
}

/** The first paragraph from a node on, or the last before it. */
function findParagraph(start: ModelTreeNode | undefined, step: Step): ModelTreeNode | undefined {
  for (let node = start; node; node = node[step]) {
    if (ParagraphIdentity.is(node)) return node;
    const inner = findParagraph(step === "nextSibling" ? node.firstChild : node.lastChild, step);
    if (inner) return inner;
  }
  return undefined;
}
