import type { AssetRecord } from "@zorvy/graphics";
import { commandManager } from "../editing/CommandManager.ts";
import { picturesInModel } from "./picturesInModel.ts";

/**
 * Lets the workbook name a picture by its new id, over sheets and in cells. Another one that has the old id keeps it.
 */
export function followAsset(from: string, { reference, hash }: AssetRecord): void {
  commandManager.change({ actionName: "followAsset", skipAddToUndoManager: true }, (context) => {
    const { overSheets, inCells } = picturesInModel(context.model, { id: from, hash });
    for (const { path, content } of [...overSheets, ...inCells])
      context.update(path, "content", { ...content, ...reference });
  });
}
