import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** Gives a new node formatting of its own. It stays plain data until somebody asks the node for its styles. */
export function giveOwnStyles(node: { styles: unknown }, ownStyles: Snapshot): void {
  node.styles = { ownStyles };
}
