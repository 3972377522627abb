import { ModelNode } from "../../common/ModelNode.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { peekMember } from "../../common/members.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { StyleRecord } from "./StyleRecord.ts";

/** Returns the own formatting of a node, as a record or still as plain data. Doesn't create nodes. */
export function peekOwnStyles(node: ModelTreeNode): StyleRecord | Snapshot | undefined {
  const styles = peekMember(node, "styles");
  return styles instanceof ModelNode ? peekMember(styles, "ownStyles") : styles?.ownStyles;
}
