import { imageExtensions } from "@zorvy/editor-shared/pictures";
import type { AssetRecord } from "@zorvy/graphics";
import { when } from "@zorvy/signals";
import { AssetRef, type Snapshot } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { type Instruction, TreeOp, type Update } from "../../instructions/Instruction.ts";
import { toData } from "../../instructions/snapshots.ts";

/** After an image was downloaded, adds its size, hash and type to the document and the undo history. */
export async function patchAssetWhenFetched(asset: AssetRecord): Promise<void> {
  await when(() => asset.isTrusted);
  const { id, hash, trustedSource: source } = asset;
  const extension = source && imageExtensions[source.type];
  if (!extension) return;
  patchRelationships({ id }, (record) => ({
    target: record.target.replace(/\w+$/, extension),
    content: { ...record.content, hash, size: source.size },
  }));
}

/**
 * Replaces the id of an image in the document and the undo history. A different image with the same old id keeps it.
 */
export function replaceAssetId(from: string, { id, hash }: AssetRecord): void {
  patchRelationships({ id: from, hash }, ({ content }) => ({ content: { ...content, id } }));
}

/** Changes the relationships that refer to an image, in the document and in stored instructions. */
function patchRelationships(image: { id: string; hash?: string }, change: (record: Snapshot) => Snapshot): void {
  const isMeant = (content: Snapshot | undefined) => content?.id === image.id && content.hash === image.hash;
  const patch = (instruction: Instruction): Instruction => {
    if (instruction[0] !== TreeOp.Update || instruction[2][0] !== "rels") return instruction;
    const record = instruction[3] as Snapshot | null;
    if (!record || !isMeant(record.content)) return instruction;
    return instruction.with(3, { ...record, ...change(record) }) as unknown as Update;
  };
  const { document } = commandManager;
  const updates = [document, ...document.traversableRoots].flatMap((root) =>
    [...(root.currentRels?.collection ?? [])]
      .filter(({ content }) => AssetRef.is(content) && isMeant(content))
      .map((stored): Update => [TreeOp.Update, root._id, ["rels", "collection", stored.id], toData(stored)]),
  );
  commandManager.amend({ bundle: updates.map(patch) }, patch);
}
