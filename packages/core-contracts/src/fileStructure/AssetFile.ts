import { isAssetStub, isEmbeddedStub, type PackageValue } from "../snapshot/PackageSnapshot.ts";
import { PackageFile } from "./PackageFile.ts";
import type { RelationshipsFile } from "./RelationshipsFile.ts";

/** A part that is kept as it was read: a picture, an embedded file, or XML that no schema of the program describes. */
export class AssetFile extends PackageFile {
  content: PackageValue | undefined;
  /** What the part uses itself, as old drawings use pictures. */
  relationships: RelationshipsFile | undefined;
  /** The relationships part that led here last. */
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

  /** Whether the bytes lie in an asset store. */
  isExternalAsset(): boolean {
    return this.content !== undefined && isAssetStub(this.content);
  }
}
