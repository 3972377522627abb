import {
  type AssetFile,
  type AssetStub,
  assetIdOfStub,
  type ContentFile,
  type EmbeddedStub,
  isAssetStub,
  isEmbeddedStub,
} from "@zorvy/core-contracts";
import { parseAssetId } from "@zorvy/graphics";
import type { ModelNode } from "../../../common/ModelNode.ts";
import { AssetEmbedded } from "./AssetEmbedded.ts";
import { AssetRef } from "./AssetRef.ts";

/** Returns a node for the bytes of a part that isn't XML. */
export function readAsset(file: AssetFile | ContentFile | undefined): AssetEmbedded | AssetRef | undefined {
  if (!file?.isAssetFile() || !file.content) return undefined;
  const { content, contentType } = file;
  if (isEmbeddedStub(content)) return AssetEmbedded.new({ embedded: content.contents, contentType });
  if (!isAssetStub(content)) return undefined;
  return AssetRef.new({ id: assetIdOfStub(content), hash: content.hash, size: content.size });
}

/** Returns the entry that represents the bytes in a package, or `undefined` for other content. */
export function writeAsset(asset: ModelNode | undefined): AssetStub | EmbeddedStub | undefined {
  if (AssetEmbedded.is(asset)) return { t_: "embedded", contents: asset.embedded };
  if (!AssetRef.is(asset)) return undefined;
  const { id, hash, size } = asset;
  return { t_: "asset", ...parseAssetId(id), hash, size };
}
