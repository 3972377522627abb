import { relationshipTypes } from "@zorvy/core-contracts";
import { imageExtensions } from "@zorvy/editor-shared/pictures";
import type { AssetRecord } from "@zorvy/graphics";
import { AssetRef, type ModelTreeNode, Relationship } from "@zorvy/zizove";
import { edit } from "../../editing/TrackingSwitch.ts";
import { patchWhenFetched } from "./assetPatch.ts";

/**
 * Lets the part in which a node stands refer to an image, within a command. Returns the `embed` for a picture there.
 * The image may still be on its way from an address. One of a kind that only files bring keeps the extension that it
 * had there.
 */
export function embedImage(
  place: ModelTreeNode,
  asset: AssetRecord,
  otherExtension = "png",
  type: string = relationshipTypes.image,
): string {
  const root = place.closestRoot;
  const { id, hash, source } = asset;
  const known = [...root.currentRels!.collection].find(({ content }) => AssetRef.is(content) && content.id === id);
  if (known) return known.id;
  const relationship = Relationship.new({
    type,
    // An image that never comes is saved as a grey PNG file.
    target: Relationship.newImageTarget(imageExtensions[source?.type ?? ""] ?? otherExtension),
    content: AssetRef.new({ id, hash, size: source?.size }),
  });
  edit().updateRelationship(root, relationship);
  if (!hash) void patchWhenFetched(asset);
  return relationship.id;
}
