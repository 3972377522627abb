import { type AssetRecord, assetManager } from "@zorvy/graphics";
import { BasedNode } from "../../../common/BasedNode.ts";
import { field, holds } from "../../../common/fields.ts";
import { registerNodeType } from "../../../common/nodeTypes.ts";

/** Names bytes that the asset manager keeps: the content of a relationship to a picture. */
@registerNodeType
export class AssetRef extends BasedNode {
  static override _typeName: string | undefined = "AssetRef";

  /** The index in the package; for what a user added while editing, after the user's id and a colon. */
  @field accessor id = "";
  /** The SHA-256 of the bytes, in hexadecimal digits. */
  @field @holds("string") accessor hash: string | undefined;
  /** In bytes. */
  @field @holds("number") accessor size: number | undefined;

  get asset(): AssetRecord | undefined {
    return assetManager.getAsset(this.id);
  }
  /** The bytes, once they are there and can be trusted. */
  get source(): Blob | undefined {
    return this.asset?.trustedSource;
  }
}
