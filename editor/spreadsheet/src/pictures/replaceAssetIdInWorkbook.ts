import type { AssetRecord } from "@zorvy/graphics";
import { commandManager } from "../editing/CommandManager.ts";
import { picturesInModel } from "./picturesInModel.ts";

/**
 * Replaces the id of a picture in the workbook, both on sheets and in cells. Another picture with the same old id keeps
 * it.
 */
export function replaceAssetIdInWorkbook(from: string, { reference, hash }: AssetRecord): void {
  commandManager.change({ actionName: "followAsset", skipAddToUndoManager: true }, (context) => {
    const { overSheets, inCells } = picturesInModel(context.model, { id: from, hash });
    for (const { path, content } of [...overSheets, ...inCells])
      context.update(path, "content", { ...content, ...reference });
  });
}
