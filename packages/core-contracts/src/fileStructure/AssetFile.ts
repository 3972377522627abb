import { isAssetStub, isEmbeddedStub, type PackageValue } from "../snapshot/PackageSnapshot.ts";
import { PackageFile } from "./PackageFile.ts";
import type { RelationshipsFile } from "./RelationshipsFile.ts";

/** A part that is stored unchanged: a picture, an embedded file, or XML without a known schema. */
export class AssetFile extends PackageFile {
  content: PackageValue | undefined;
  /** The relationships of the part itself, such as the pictures of a VML drawing. */
  relationships: RelationshipsFile | undefined;
  /** The relationships part that refers to this one. If there are several, the last one. */
  referencedFrom: RelationshipsFile | undefined;

  override get hasDefinedContent(): boolean {
    return this.content !== undefined;
  }

  override setSource(value: PackageValue): void {
    this.content = value;
  }

  override deserialize(): PackageValue | undefined {
    return this.content;
  }

  override isAssetFile(): this is AssetFile {
    return true;
  }

  override isReferencable(): this is AssetFile {
    return true;
  }

  isEmbeddedAsset(): boolean {
    return this.content !== undefined && isEmbeddedStub(this.content);
  }

  /** Whether the bytes are in an asset store. */
  isExternalAsset(): boolean {
    return this.content !== undefined && isAssetStub(this.content);
  }
}
