import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { compareNodes } from "../../common/order.ts";
import type { CommentRange } from "./CommentRange.ts";

type Step = "nextSibling" | "prevSibling";

/** Moves markers of a comment that are between paragraphs to the nearest end of the text. Files can have them there. */
export function moveCommentMarkersIntoParagraphs(range: CommentRange): void {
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

/** Returns the first paragraph from a node onwards, or the last one up to it for "prevSibling". */
function findParagraph(start: ModelTreeNode | undefined, step: Step): ModelTreeNode | undefined {
  for (let node = start; node; node = node[step]) {
    if (ParagraphIdentity.is(node)) return node;
    const inner = findParagraph(step === "nextSibling" ? node.firstChild : node.lastChild, step);
    if (inner) return inner;
  }
  return undefined;
}
