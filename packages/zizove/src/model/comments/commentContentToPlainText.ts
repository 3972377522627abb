import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { getTextValueOfNode } from "../inline/getTextValueOfNode.ts";

/** Returns the text of a comment, or of any other node with paragraphs, with one line per paragraph. */
export function commentContentToPlainText(root: ModelTreeNode): string {
  return textOf(root).slice(0, -1);
}

function textOf(container: ModelTreeNode): string {
  const isParagraph = ParagraphIdentity.is(container);
  let text = "";
  for (const child of container.stableChildren) text += isParagraph ? getTextValueOfNode(child) : textOf(child);
  return text;
}
