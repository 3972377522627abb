import { relationshipTypes } from "@zorvy/core-contracts";
import { imageExtensions } from "@zorvy/editor-shared/pictures";
import type { AssetRecord } from "@zorvy/graphics";
import { AssetRef, type ModelTreeNode, Relationship } from "@zorvy/zizove";
import { edit } from "../../editing/TrackingSwitch.ts";
import { patchAssetWhenFetched } from "./assetPatch.ts";

/**
 * Adds a relationship to an image to the part of the document that contains `position`, within a command. Returns its
 * id, for the `embed` member of a picture there. The image may still be downloading. `otherExtension` is used for image
 * types that can only come from files.
 */
export function embedImage(
  position: ModelTreeNode,
  asset: AssetRecord,
  otherExtension = "png",
  type: string = relationshipTypes.image,
): string {
  const root = position.closestRoot;
  const { id, hash, source } = asset;
  const known = [...root.currentRels!.collection].find(({ content }) => AssetRef.is(content) && content.id === id);
  if (known) return known.id;
  const relationship = Relationship.new({
    type,
    // If the download fails, a grey PNG file is saved instead.
    target: Relationship.newImageTarget(imageExtensions[source?.type ?? ""] ?? otherExtension),
    content: AssetRef.new({ id, hash, size: source?.size }),
  });
  edit().updateRelationship(root, relationship);
  if (!hash) void patchAssetWhenFetched(asset);
  return relationship.id;
}
