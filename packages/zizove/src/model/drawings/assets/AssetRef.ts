import { type AssetRecord, assetManager } from "@zorvy/graphics";
import { BasedNode } from "../../../common/BasedNode.ts";
import { field, hasType } from "../../../common/fields.ts";
import { registerNodeType } from "../../../common/nodeTypes.ts";

/** A reference to an image whose bytes the asset manager has: the content of a relationship. */
@registerNodeType
export class AssetRef extends BasedNode {
  static override _typeName: string | undefined = "AssetRef";

  /** The index in the package. For images added while editing, it is preceded by the user's id and a colon. */
  @field accessor id = "";
  /** The SHA-256 hash of the bytes as hexadecimal digits. */
  @field @hasType("string") accessor hash: string | undefined;
  /** The size in bytes. */
  @field @hasType("number") accessor size: number | undefined;

  get asset(): AssetRecord | undefined {
    return assetManager.getAsset(this.id);
  }
  /** The bytes once they have been downloaded and checked. */
  get source(): Blob | undefined {
    return this.asset?.trustedSource;
  }
}
