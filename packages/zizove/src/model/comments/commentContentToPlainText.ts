import { ParagraphIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { getTextValueOfNode } from "../inline/getTextValueOfNode.ts";

/** The text of a comment, or of anything else that holds paragraphs, with a line for each of them. */
export function commentContentToPlainText(root: ModelTreeNode): string {
  return textOf(root).slice(0, -1);
}

function textOf(container: ModelTreeNode): string {
  const isParagraph = ParagraphIdentity.is(container);
  let text = "";
  for (const child of container.stableChildren) text += isParagraph ? getTextValueOfNode(child) : textOf(child);
  return text;
}
