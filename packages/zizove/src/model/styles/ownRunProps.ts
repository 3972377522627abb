import { ModelNode } from "../../common/ModelNode.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { peekMember } from "../../common/members.ts";
import type { RunProps } from "../fonts/FontStrings.ts";
import type { TextStyles } from "./TextStyles.ts";

/**
 * What a run says itself of its formatting, without making nodes of the data that most runs of a document keep it in:
 * only those that somebody edits need them.
 */
export function ownRunProps(run: ModelTreeNode): RunProps | undefined {
  const styles = peekMember(run, "styles");
  const record = styles instanceof ModelNode ? peekMember(styles, "ownStyles") : styles?.ownStyles;
  return record instanceof ModelNode ? (record as TextStyles).getRPr() : record?.rPr;
}
