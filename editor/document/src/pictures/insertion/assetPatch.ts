import { pageAssets } from "@zorvy/editor-shared";
import { imageExtensions } from "@zorvy/editor-shared/pictures";
import type { AssetRecord } from "@zorvy/graphics";
import { AssetRef, type Snapshot } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { type Instruction, TreeOp, type Update } from "../../editing/instructions/Instruction.ts";
import { toData } from "../../editing/instructions/snapshots.ts";

/** Tells the document and its history the size, the hash and the kind of an image, once it has come from its address. */
export async function patchWhenFetched(asset: AssetRecord): Promise<void> {
  const source = await pageAssets()
    .waitForTrusted(asset.id)
    .catch(() => undefined);
  const patch = source && assetPatch(asset, source);
  if (!patch) return;
  const { document } = commandManager;
  const updates = [document, ...document.traversableRoots].flatMap((root) =>
    [...(root.currentRels?.collection ?? [])]
      .filter(({ content }) => AssetRef.is(content) && content.id === asset.id && content.hash === undefined)
      .map((stored): Update => [TreeOp.Update, root._id, ["rels", "collection", stored.id], toData(stored)]),
  );
  commandManager.amend({ bundle: updates.map(patch) }, patch);
}

/** Completes the relationship that an instruction carries, if it leads to the image. Nothing for an unknown kind of image. */
function assetPatch({ id, hash }: AssetRecord, { type, size }: Blob) {
  const extension = imageExtensions[type];
  if (!extension) return undefined;
  return (instruction: Instruction): Instruction => {
    if (instruction[0] !== TreeOp.Update || instruction[2][0] !== "rels") return instruction;
    const record = instruction[3] as Snapshot | null;
    if (record?.content?.id !== id) return instruction;
    const target = record.target.replace(/\w+$/, extension);
    return instruction.with(3, { ...record, target, content: { ...record.content, hash, size } }) as unknown as Update;
  };
}
