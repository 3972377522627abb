import { ModelNode } from "../../common/ModelNode.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { RunProps } from "../fonts/FontStringCache.ts";
import { peekOwnStyles } from "./peekOwnStyles.ts";

/**
 * Returns the own formatting of a run without creating nodes. Most runs keep it as plain data until they are edited.
 */
export function getOwnRunProps(run: ModelTreeNode): RunProps | undefined {
  const record = peekOwnStyles(run);
  return record instanceof ModelNode ? record.getRPr() : record?.rPr;
}
