/*
 * Waits for a picture's image, measures it, and gives the final size to the picture nodes that
 * still have the provisional one. A single call to `amend` receives both the updates for nodes now
 * in the story and a function that rewrites matching insertions.
 */
import { type AssetRecord, measurePicture, type Size } from "@zorvy/graphics";
import { when } from "@zorvy/signals";
import { type ModelTreeNode, nodesBetween, type Snapshot, TreePictureNode } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { type Instruction, TreeOp, type Update } from "../../instructions/Instruction.ts";
import { withDescendants } from "../Fragment.ts";

interface Extent {
  cx: number;
  cy: number;
}

/**
 * Sets the size of pictures after their image was downloaded, in the document and in the undo history. Pictures that
 * the user has resized in the meantime keep their size.
 */
export async function resizeAfterDownload(
  { asset, embed, story }: { asset: AssetRecord; embed: string; story: ModelTreeNode },
  provisional: Extent,
  extentFor: (image: Size) => Extent,
): Promise<void> {
  await when(() => asset.isTrusted);
  const image = await measurePicture(asset.trustedSource!);
  // The story can be destroyed during either wait, and an image without a measurable size leaves
  // the provisional extent in place.
  if (!image || story.destroyed) return;
  const extent = extentFor(image);
  // Both the image id and the provisional extent must match, so a picture whose width alone was
  // changed is skipped.
  const isMeant = (node: Snapshot) =>
    node.embed === embed && node.drawing?.extent?.cx === provisional.cx && node.drawing.extent.cy === provisional.cy;
  const bundle: Update[] = [];
  for (const node of nodesBetween(story.head!, story.tail!)) {
    if (TreePictureNode.is(node) && isMeant(node))
      bundle.push([TreeOp.Update, node._id, ["drawing", "extent"], extent]);
  }
  commandManager.amend({ bundle }, (instruction: Instruction) => {
    // Instructions without a matching picture are returned as the same object.
    if (instruction[0] !== TreeOp.Insert || !withDescendants([instruction[2]]).some(isMeant)) return instruction;
    // Changes a copy, so that the snapshot in the given instruction stays as it was.
    const snapshot = structuredClone(instruction[2]);
    for (const { drawing } of withDescendants([snapshot]).filter(isMeant)) drawing.extent = extent;
    return instruction.with(2, snapshot) as unknown as Instruction;
  });
}
