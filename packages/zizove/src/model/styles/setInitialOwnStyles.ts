import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** Sets the own formatting of a new node. It remains plain data until the styles of the node are first read. */
export function setInitialOwnStyles(node: { styles: unknown }, ownStyles: Snapshot): void {
  node.styles = { ownStyles };
}
