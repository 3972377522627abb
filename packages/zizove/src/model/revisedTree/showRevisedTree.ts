import { setDisplayedTree } from "../../common/displayedTree.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import { RevisedTree } from "./RevisedTree.ts";

/**
 * Makes the `effective…` members of nodes depend on the display mode for revisions. Only one document can be displayed
 * at a time. Returns a function that ends this.
 */
export function showRevisedTree(document: ModelRoot): () => void {
  const revisions = document.revisions!;
  let tree: RevisedTree | undefined;
  let { mode } = revisions;
  const update = () => {
    if (!revisions.altersStructure) tree = undefined;
    else if (!tree || mode !== revisions.mode) tree = new RevisedTree(document);
    mode = revisions.mode;
    setDisplayedTree(tree);
  };
  const invalidate = (revision: RevisionNode) => tree?.invalidateRevision(revision);
  const ends = [revisions.onDisplayChange(update), revisions.onAdd(invalidate), revisions.onRemove(invalidate)];
  update();
  return () => {
    for (const end of ends) end();
    setDisplayedTree(undefined);
  };
}
