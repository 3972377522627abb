import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** Gives a new node formatting of its own. It stays plain data until the node's styles are first read. */
export function giveOwnStyles(node: { styles: unknown }, ownStyles: Snapshot): void {
  node.styles = { ownStyles };
}
