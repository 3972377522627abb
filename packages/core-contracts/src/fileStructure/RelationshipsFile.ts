import { logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { ensureIdented, get, type TypeConfig, type Typed, type TypedElement } from "@zorvy/xsd-types";
import { cleanableRelationshipTypes, newRelationshipId } from "../partTypes/relationshipTypes.ts";
import { resolveRelationshipTarget } from "../paths/paths.ts";
import type { AssetStub, EmbeddedStub } from "../snapshot/PackageSnapshot.ts";
import type { AssetFile } from "./AssetFile.ts";
import type { ContentFile } from "./ContentFile.ts";
import { OOXMLFile } from "./OOXMLFile.ts";

export type Relationship = Typed<"rel:CT_Relationship">;

export interface RelationshipAttributes {
  Id?: string;
  Type?: string;
  Target?: string;
  /** "External" for a target outside the package. */
  TargetMode?: string;
}

export interface EnsureRelationshipOptions {
  /** Whether to create and return the target part. Must be `false` for targets outside the package. Default: `true`. */
  withFile?: boolean;
  /**
   * The attribute by which an existing relationship is found. By default, the first that is given of `Id`, `Target` and
   * `Type`.
   */
  ensureBy?: keyof RelationshipAttributes | "contentType";
  /** The new content of the target part. */
  content?: TypedElement | AssetStub | EmbeddedStub;
}

/** The relationships of a part, or of the package itself, to other parts, by id. */
export class RelationshipsFile extends OOXMLFile {
  /** The target parts, by relationship id. */
  readonly targets = new Map<string, AssetFile | ContentFile>();
  /** The part that has these relationships; `undefined` for those of the package. */
  original: AssetFile | ContentFile | undefined;

  override isRelationshipsFile(): this is RelationshipsFile {
    return true;
  }

  get children(): Relationship[] {
    const content = this.content as Typed<"rel:CT_Relationships"> | undefined;
    if (!content) throw new VError("Relationships {path} have no content yet", { additional: { path: this.path } });
    return content.children as Relationship[];
  }

  /** Returns the path of a relationship's target, or `undefined` if it is outside the package. */
  pathOf({ Target, TargetMode }: RelationshipAttributes): string | undefined {
    if (Target === undefined || TargetMode === "External") return undefined;
    return this.resolve(Target);
  }

  /**
   * Updates or adds a relationship with these attributes, and returns its target part. `contentType` is only needed if
   * it doesn't follow from the target's path or the relationship's type.
   */
  ensureRelationship(
    { contentType, ...attributes }: RelationshipAttributes & { contentType?: string },
    { withFile = true, ensureBy, content }: EnsureRelationshipOptions = {},
  ): AssetFile | ContentFile | undefined {
    let relationship =
      ensureBy === "contentType"
        ? this.onlyOfContentType(contentType ?? this.contentTypeFor(attributes), attributes.Id)
        : this.onlyWith(ensureBy ?? (attributes.Id ? "Id" : attributes.Target ? "Target" : "Type"), attributes);
    const formerId = relationship?.Id;
    relationship ??= this.append({ Id: newRelationshipId() });
    for (const name of ["Id", "Type", "Target", "TargetMode"] as const)
      relationship[name] = attributes[name] ?? relationship[name];
    if (!withFile) return undefined;
    return this.ensureTarget(relationship, formerId, contentType ?? this.contentTypeFor(relationship), content);
  }

  /**
   * Adds a relationship without looking for an existing one, so `attributes.Id` must be unused. Without `content`,
   * returns the part that the package already has at the target, if any.
   */
  addRelationship(
    attributes: RelationshipAttributes,
    content?: EnsureRelationshipOptions["content"],
  ): AssetFile | ContentFile | undefined {
    const relationship = this.append({ Id: newRelationshipId(), ...attributes });
    if (content) return this.ensureTarget(relationship, undefined, this.contentTypeFor(relationship), content);
    const path = this.pathOf(relationship);
    const file = path === undefined ? undefined : this.structure.findFile(path);
    if (file) this.targets.set(relationship.Id!, file);
    return file;
  }

  /** Removes all relationships with this value of an attribute. */
  removeRelationship(value: string, attribute: keyof RelationshipAttributes = "Id"): void {
    this.retain((relationship) => relationship[attribute] !== value);
  }

  clearRelationships(): void {
    this.retain(() => false);
  }

  /**
   * Removes unused relationships to pictures, media files and links. Does nothing for the relationships of the package.
   */
  cleanupRelationships(usedIds: ReadonlySet<string>): void {
    if (this.original) this.retain(({ Id, Type }) => usedIds.has(Id!) || !cleanableRelationshipTypes.has(Type!));
  }

  /**
   * Returns the first relationship with the wanted value of an attribute. Removes others with this value, and others
   * with the wanted id.
   */
  private onlyWith(attribute: keyof RelationshipAttributes, wanted: RelationshipAttributes): Relationship | undefined {
    const value = wanted[attribute];
    const found = value === undefined ? undefined : this.children.find((candidate) => candidate[attribute] === value);
    this.retain(
      (candidate) =>
        candidate === found ||
        ((value === undefined || candidate[attribute] !== value) && (!wanted.Id || candidate.Id !== wanted.Id)),
    );
    return found;
  }

  /**
   * Returns the first relationship to a part with this content type. Removes the others, and a relationship with this
   * id to another type.
   */
  private onlyOfContentType(contentType: string, id: string | undefined): Relationship | undefined {
    let found: string | undefined;
    const superfluous = new Set<string>();
    for (const [candidate, { contentType: type }] of this.targets) {
      if (type !== contentType) {
        if (candidate === id) superfluous.add(candidate);
      } else if (found === undefined) found = candidate;
      else superfluous.add(candidate);
    }
    this.retain(({ Id }) => !superfluous.has(Id!));
    return this.children.find(({ Id }) => Id === found);
  }

  /**
   * Keeps the relationships that pass the test. Parts that no relationship refers to any more are no longer written.
   */
  retain(passes: (relationship: Relationship) => boolean): void {
    const kept = this.children.filter(passes);
    if (kept.length === this.children.length) return;
    this.content!.children = kept;
    const ids = new Set(kept.map(({ Id }) => Id));
    for (const id of this.targets.keys()) if (!ids.has(id)) this.targets.delete(id);
  }

  private append(attributes: RelationshipAttributes): Relationship {
    const relationship = ensureIdented<Relationship>(attributes, get("rel:CT_Relationship"), "Relationship");
    this.children.push(relationship);
    return relationship;
  }

  private contentTypeFor({ Type = "", Target = "" }: RelationshipAttributes): string {
    return this.structure.getContentTypeForRelationshipType(Type, this.resolve(Target));
  }

  private resolve(target: string): string {
    return resolveRelationshipTarget(target, this.original?.path ?? "");
  }

  private ensureTarget(
    { Id: id = "", Target = "" }: Relationship,
    formerId: string | undefined,
    contentType: string,
    content: EnsureRelationshipOptions["content"],
  ): AssetFile | ContentFile {
    const path = this.resolve(Target);
    const isAsset = content !== undefined && "t_" in content;
    const config = isAsset ? undefined : this.structure.getConfigForContentType(contentType);
    const former = formerId === undefined ? undefined : this.targets.get(formerId);
    if (former && formerId !== id) {
      this.targets.delete(formerId!);
      logger.info("Updated target id of existed target file", "transformator");
    }
    let file = this.structure.findFile(path);
    if (!file || !isOfKind(file, config)) {
      file = former && isOfKind(former, config) && this.canMove(former) ? former : undefined;
      if (file) this.structure.moveFile(file, path);
      else file = this.structure.createFile(path, contentType, config);
    }
    file.contentType = contentType;
    if (content !== undefined) file.content = content as never;
    file.referencedFrom = this;
    this.targets.set(id, file);
    this.structure.contentTypes.ensure(path, contentType);
    return file;
  }

  /** Whether a part can be moved to another path, because no other relationship refers to it. */
  private canMove(file: AssetFile | ContentFile): boolean {
    const links = [...this.targets.values()].filter((target) => target === file).length;
    return file.referencedFrom === this && links <= 1;
  }
}

function isOfKind(file: AssetFile | ContentFile, config: TypeConfig | undefined): boolean {
  return file.isOOXMLFile() ? file.config.__type === config?.__type : config === undefined;
}
