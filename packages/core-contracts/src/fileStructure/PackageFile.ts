import type { PackageValue } from "../snapshot/PackageSnapshot.ts";
import type { AssetFile } from "./AssetFile.ts";
import type { ContentFile } from "./ContentFile.ts";
import type { FileStructure } from "./FileStructure.ts";
import type { OOXMLFile } from "./OOXMLFile.ts";

/** One part of a package. It doesn't know its relationship ids: those lie with the relationships that lead to it. */
export abstract class PackageFile {
  /** The name under which the content travels apart from the other parts, if it does. */
  externalName: string | undefined;

  constructor(
    readonly structure: FileStructure,
    public path: string,
    public contentType: string,
  ) {}

  /** Takes the content from a snapshot. */
  abstract setSource(value: PackageValue): void;

  abstract get hasDefinedContent(): boolean;

  /** What a snapshot holds for this part. */
  abstract deserialize(): PackageValue | undefined;

  isOOXMLFile(): this is OOXMLFile {
    return false;
  }

  isAssetFile(): this is AssetFile {
    return false;
  }

  isExternal(): boolean {
    return Boolean(this.externalName);
  }

  /** Whether a relationship can lead here. */
  isReferencable(): this is AssetFile | ContentFile {
    return false;
  }
}
