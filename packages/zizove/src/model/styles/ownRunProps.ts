import { ModelNode } from "../../common/ModelNode.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { RunProps } from "../fonts/FontStrings.ts";
import { peekOwnStyles } from "./peekOwnStyles.ts";

/**
 * What a run says itself of its formatting, without making nodes of the data that most runs of a document keep it in:
 * only those that are edited need them.
 */
export function ownRunProps(run: ModelTreeNode): RunProps | undefined {
  const record = peekOwnStyles(run);
  return record instanceof ModelNode ? record.getRPr() : record?.rPr;
}
