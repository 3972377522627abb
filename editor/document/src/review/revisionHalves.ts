import { type ModelTreeNode, RevisionNode, type Snapshot } from "@zorvy/zizove";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { kindOf } from "./groups/revisionsOn.ts";

/** What a change has inserted, or what it has deleted. A text that was moved stands in its old place as deleted, and in the new one as inserted. */
export type Half = "ins" | "del";

export function nodesOf({ revisions }: RevisionGroup, half: Half): ModelTreeNode[] {
  return revisions.filter((revision) => kindOf(revision) === half).map((revision) => revision.getTreeNode()!);
}

export function setRevision(node: ModelTreeNode, kind: Half, revision: Snapshot | undefined): void {
  if (!node.destroyed) trackingSwitch.plain.setNodeAsProperty(node, revision, [kind]);
}

export function dataOf({ id, author, date, unsupported }: RevisionNode): Snapshot {
  return { id, author, date, unsupported };
}

/** The data of another revision that says the same. */
export function renewed(revision: Snapshot): Snapshot {
  return { ...revision, id: RevisionNode.newId() };
}
