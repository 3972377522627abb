import type { AssetStub } from "@zorvy/core-contracts";
import { type AssetRecord, parseAssetId } from "@zorvy/graphics";
import { commandManager } from "../editing/CommandManager.ts";

/** Lets the workbook name a picture by its new id, over sheets and in cells. Another one that has the old id keeps it. */
export function followAsset(from: string, { reference, hash }: AssetRecord): void {
  const { userId, index } = parseAssetId(from);
  const isMeant = (content: unknown): content is AssetStub => {
    const stub = content as AssetStub | undefined;
    return stub?.t_ === "asset" && stub.userId === userId && stub.index === index && stub.hash === hash;
  };
  commandManager.change({ actionName: "followAsset", skipAddToUndoManager: true }, (context) => {
    const { worksheet, zorvyRichData } = context.model;
    for (const [sheet, node] of worksheet.entries()) {
      for (const [at, { pic }] of node?.drawing.wsDr.anchors.entries() ?? []) {
        const content = pic?.blipFill?.blip?.content;
        const path = ["worksheet", sheet, "drawing", "wsDr", "anchors", at, "pic", "blipFill", "blip"];
        if (isMeant(content)) context.update(path, "content", { ...content, ...reference });
      }
    }
    for (const [name, { asset }] of Object.entries(zorvyRichData.richData)) {
      const path = ["zorvyRichData", "richData", name, "asset"];
      if (isMeant(asset?.content)) context.update(path, "content", { ...asset.content, ...reference });
    }
  });
}
