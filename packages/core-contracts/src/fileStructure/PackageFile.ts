import type { PackageValue } from "../snapshot/PackageSnapshot.ts";
import type { AssetFile } from "./AssetFile.ts";
import type { ContentFile } from "./ContentFile.ts";
import type { FileStructure } from "./FileStructure.ts";
import type { OOXMLFile } from "./OOXMLFile.ts";

/** A part of a package. Its relationship ids are stored in the relationships that refer to it. */
export abstract class PackageFile {
  /** The name of the content if it is stored separately from the other parts. */
  externalName: string | undefined;

  constructor(
    readonly structure: FileStructure,
    public path: string,
    public contentType: string,
  ) {}

  /** Sets the content from a snapshot. */
  abstract setSource(value: PackageValue): void;

  abstract get hasDefinedContent(): boolean;

  /** Returns the value for a snapshot. */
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

  /** Whether relationships can refer to this part. */
  isReferencable(): this is AssetFile | ContentFile {
    return false;
  }
}
