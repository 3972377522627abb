import {
  ChangeRevisionNode,
  ComplexFieldHyperlinkIdentity,
  changedValues,
  type ModelTreeNode,
  RevisionNode,
} from "@zorvy/zizove";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { fieldsAround } from "../fields/fieldsAround.ts";
import { toData } from "../instructions/snapshots.ts";

/**
 * Several users may have made a link of the same words at once, and the words have their looks from one of them. Where that link is about
 * to be rejected and another one stays, the looks go over to the other. Returns the changes of looks for which this is done.
 */
export function passLinkLooks(rejected: readonly RevisionNode[]): RevisionNode[] {
  const settled = new Set(rejected);
  const isRejected = ({ ins }: ModelTreeNode) => ins !== undefined && settled.has(ins);
  return rejected.filter((change) => {
    const styleId = ChangeRevisionNode.is(change) && change.diff.rPr?.styleId;
    if (!styleId) return false;
    const node = change.getTreeNode()!;
    const links = fieldsAround(node).filter(ComplexFieldHyperlinkIdentity.is);
    const other = links.find((link) => !isRejected(link));
    if (!other || !links.some(isRejected)) return false;
    const diff = { rPr: { styleId } };
    const path = ["styles", "ownStyles"];
    const { plain } = trackingSwitch;
    if (other.ins) {
      const { author, date, unsupported } = toData(other.ins);
      plain.setNodeAsProperty(node, { id: RevisionNode.newId(), author, date, unsupported, diff }, [...path, "change"]);
    } else plain.updateElement(node, { ...changedValues(change.base!, diff), change: undefined }, true, path);
    return true;
  });
}
