import { fromBase64 } from "@zorvy/utils";
import { BasedNode } from "../../../common/BasedNode.ts";
import { field } from "../../../common/fields.ts";
import { registerNodeType } from "../../../common/nodeTypes.ts";

/** An image whose bytes are stored in the model: the content of a relationship. */
@registerNodeType
export class AssetEmbedded extends BasedNode {
  static override _typeName: string | undefined = "AssetEmbedded";

  #decoded: { embedded: string; contentType: string; source: Blob } | undefined;

  /** The bytes in base64. */
  @field accessor embedded = "";
  @field accessor contentType = "";

  /** The bytes. Returns the same object until they change. */
  get source(): Blob {
    const { embedded, contentType } = this;
    if (this.#decoded?.embedded !== embedded || this.#decoded.contentType !== contentType) {
      const bytes = fromBase64(embedded);
      this.#decoded = { embedded, contentType, source: new Blob([bytes], { type: contentType }) };
    }
    return this.#decoded.source;
  }
}
