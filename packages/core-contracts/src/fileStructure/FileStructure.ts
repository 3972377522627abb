import { runToEnd, type Task, VError } from "@zorvy/utils";
import { CT_Unknown_Type, ensureIdented, get, type TypeConfig } from "@zorvy/xsd-types";
import { ContentTypeTable } from "../partTypes/ContentTypeTable.ts";
import {
  contentTypes,
  imageContentTypeByExtension,
  isMainContentType,
  isXmlContentType,
} from "../partTypes/contentTypes.ts";
import {
  packageRootTypes,
  packageTargetContentTypes,
  type RootTypes,
  type TargetContentTypes,
} from "../partTypes/partTypes.ts";
import { relationshipTypes } from "../partTypes/relationshipTypes.ts";
import { PathMap } from "../paths/PathMap.ts";
import { extensionOf, relationshipsPathFor, relationshipTargetFor } from "../paths/paths.ts";
import {
  type AssetStub,
  assetIdOfStub,
  isAssetStub,
  isEmbeddedStub,
  isExternalStub,
  isPackageStub,
  type PackageSnapshot,
  type PackageValue,
  packageSnapshot,
  serializedSizeOf,
} from "../snapshot/PackageSnapshot.ts";
import { AssetFile } from "./AssetFile.ts";
import { ContentFile } from "./ContentFile.ts";
import type { PackageFile } from "./PackageFile.ts";
import { RelationshipsFile } from "./RelationshipsFile.ts";

const CONTENT_TYPES = "[Content_Types].xml";

/** A part is missing without which a package can't be read. */
export class PackagePartNotFoundError extends VError {
  override name = "PackagePartNotFoundError";
}

/** A snapshot under its key, and beside it the parts that travel apart from it, by their external names. */
export type WrittenPackage = Record<string, PackageSnapshot | PackageValue>;

type ExternalValue = PackageValue | undefined;

export interface PackageWriteOptions {
  /** Whether external parts are written beside the snapshot. Default true. */
  externalize?: boolean;
  /** The sizes of external parts that are stored already, by their names: these aren't written again. */
  sizes?: ReadonlyMap<string, number>;
}

/**
 * A package as a graph of parts, found from its own relationships on. It is filled once from a snapshot. Then its parts
 * and relationships can be changed, and written into new snapshots as often as needed; parts that no relationship leads
 * to any longer are left out.
 */
export class FileStructure {
  /** The types of the root elements of parts. XML parts of other content types are read without a schema. */
  readonly rootTypes: RootTypes = packageRootTypes;
  /** The content types of the parts that relationships lead to, by relationship type. */
  readonly targetContentTypes: TargetContentTypes = packageTargetContentTypes;
  contentTypes = new ContentTypeTable();
  private readonly files = new PathMap<AssetFile | ContentFile>();
  /** What the snapshot held where no relationship has led yet. */
  private readonly unread = new PathMap<PackageValue>();
  private root: RelationshipsFile | undefined;
  private main: ContentFile | undefined;

  /** The relationships of the package itself. */
  get relationships(): RelationshipsFile {
    if (!this.root) throw new VError("Root relationships not found");
    return this.root;
  }

  /** The part that the others hang from: the document, the workbook. */
  get mainFile(): ContentFile {
    if (!this.main) throw new VError("Main file is not defined in content types or not found");
    return this.main;
  }

  init(snapshot: PackageSnapshot): void {
    runToEnd(this.initDeferred(snapshot));
  }

  /** Makes the parts of a package. Only relationships are converted; every other part waits until it is read. */
  *initDeferred(snapshot: PackageSnapshot): Task<void> {
    for (const [path, value] of Object.entries(snapshot)) this.unread.set(path, value);
    const table = this.unread.get(CONTENT_TYPES);
    if (!table || isPackageStub(table)) {
      throw new PackagePartNotFoundError(`Not found ${CONTENT_TYPES} in source`);
    }
    this.unread.delete(CONTENT_TYPES);
    this.contentTypes = ContentTypeTable.fromElement(table);
    this.root = this.readRelationships("");
    if (!this.root) return;
    yield* this.readTargets(this.root);
    this.main = this.findMainFile(this.root);
  }

  /** All parts that can be reached, each once; what a part leads to is looked up when the next one is asked for. */
  *iterate(start: PackageFile = this.relationships): Generator<PackageFile, void> {
    const visited = new Set<PackageFile>();
    const pending = [start];
    for (let file = pending.pop(); file; file = pending.pop()) {
      if (visited.has(file)) continue;
      visited.add(file);
      yield file;
      if (file instanceof RelationshipsFile) pending.push(...[...file.targets.values()].reverse());
      else if (file.isReferencable() && file.relationships) pending.push(file.relationships);
    }
  }

  /**
   * Writes the package into a snapshot, which lies under `key` in the result. Parts with an external name lie beside
   * it, unless `externalize` is false. Parts that were never read are the same trees that the structure was made from.
   */
  deserialize(key?: string, options?: PackageWriteOptions): WrittenPackage {
    return runToEnd(this.deserializeDeferred(key, options));
  }

  *deserializeDeferred(
    key = "main.json",
    { externalize = true, sizes }: PackageWriteOptions = {},
  ): Task<WrittenPackage> {
    const table = this.contentTypes.withDefaultsOnly();
    // The table is the first entry of every package, though it is known last.
    const snapshot = packageSnapshot([[CONTENT_TYPES, table.toElement()]]);
    const written: WrittenPackage = { [key]: snapshot };
    for (const file of this.iterate()) {
      const { path, externalName: name } = file;
      const size = name === undefined ? undefined : sizes?.get(name);
      const isStored = size !== undefined;
      const value = isStored ? undefined : file.isOOXMLFile() ? yield* file.deserializeDeferred() : file.deserialize();
      if (externalize && name) {
        if (value) written[name] = value;
        snapshot[path] = { t_: "external", name, size: size ?? serializedSizeOf(value) };
      } else if (value) snapshot[path] = value;
      else continue;
      table.ensure(path, file.contentType);
    }
    snapshot[CONTENT_TYPES] = table.toElement();
    return written;
  }

  /**
   * Writes the package without ever holding all external parts: each is handed to `write`, which answers its size, and
   * is let go then. Those whose size is known are not written again. Answers the snapshot alone.
   */
  async deserializeDrainingExternals(
    write: (name: string, value: ExternalValue) => Promise<number>,
    knownSizes: ReadonlyMap<string, number> = new Map(),
  ): Promise<PackageSnapshot> {
    const sizes = new Map(knownSizes);
    for (const file of this.iterate()) {
      const { externalName: name } = file;
      if (!name || sizes.has(name)) continue;
      sizes.set(name, await write(name, file.deserialize()));
      if (file.isOOXMLFile()) file.releaseExternalContent();
    }
    return this.deserialize("main.json", { sizes })["main.json"] as PackageSnapshot;
  }

  /**
   * Fetches the content of external parts that have none, once for each external name; a promise when any answer is
   * one. A part for which nothing is found stays as it is.
   */
  downloadExternals(
    fetch: (name: string) => ExternalValue | Promise<ExternalValue>,
    filter: (file: PackageFile) => boolean = () => true,
  ): void | Promise<void> {
    const pending: Promise<void>[] = [];
    const answers = new Map<string, ExternalValue | Promise<ExternalValue>>();
    for (const file of this.iterate()) {
      const { externalName: name } = file;
      if (!name || file.hasDefinedContent || !filter(file)) continue;
      if (!answers.has(name)) answers.set(name, fetch(name));
      const answer = answers.get(name);
      if (answer instanceof Promise) pending.push(answer.then((value) => this.materializeExternal(file, value)));
      else this.materializeExternal(file, answer);
    }
    if (pending.length > 0) return Promise.all(pending).then(() => {});
  }

  /** Gives an external part its content, and finds what that leads to. */
  materializeExternal(file: PackageFile, value: ExternalValue): void {
    runToEnd(this.readExternalDeferred(file, value));
  }

  *readExternalDeferred(file: PackageFile, value: ExternalValue): Task<void> {
    if (file.structure !== this || !file.isExternal()) {
      throw new VError("Cannot materialize an OOXML file outside its external source boundary");
    }
    if (!value) return;
    file.setSource(value);
    if (file instanceof RelationshipsFile) yield* this.readTargets(file);
  }

  /** Links relationships that came after the parts to which they lead. */
  *linkKnownRelationshipTargetsDeferred(relationships: RelationshipsFile): Task<void> {
    for (const relationship of relationships.children) {
      yield;
      const path = relationships.pathOf(relationship);
      const file = path && !relationships.targets.has(relationship.Id!) ? this.files.get(path) : undefined;
      if (!file) continue;
      file.referencedFrom = relationships;
      relationships.targets.set(relationship.Id!, file);
    }
  }

  /** Tells a store of assets that those of this package may be shown. */
  setMediaFilesAsTrusted(assets: { registerAsTrusted(id: string): void }): void {
    for (const file of this.iterate()) {
      if (file.isAssetFile() && file.isExternalAsset())
        assets.registerAsTrusted(assetIdOfStub(file.content as AssetStub));
    }
  }

  getContentTypeForPath(path: string): string {
    return this.contentTypes.get(path) ?? contentTypes.unknown;
  }

  /** The content type of a part that a relationship of this type leads to. */
  getContentTypeForRelationshipType(type: string, path: string): string {
    const isImage = type === relationshipTypes.image || type === relationshipTypes.hdphoto;
    return (
      this.targetContentTypes.get(type) ??
      (isImage ? imageContentTypeByExtension(extensionOf(path) ?? "") : undefined) ??
      this.getContentTypeForPath(path)
    );
  }

  /** The type of the root element of a part; none for parts that are kept as they are. */
  getConfigForContentType(contentType: string): TypeConfig | undefined {
    const type = this.rootTypes.get(contentType);
    if (type) return get(type);
    return contentType === contentTypes.xml || isXmlContentType(contentType) ? CT_Unknown_Type : undefined;
  }

  /** The content type of parts whose root element is of this type. */
  getContentTypeForConfig({ __type: type }: TypeConfig): string | undefined {
    for (const [contentType, rootType] of this.rootTypes) if (rootType === type) return contentType;
    return undefined;
  }

  /** Makes a part that nothing leads to yet: an XML part with a type for its root element, else an asset. */
  createFile(path: string, contentType: string, config: TypeConfig | undefined): AssetFile | ContentFile {
    const file = config ? new ContentFile(this, path, contentType, config) : new AssetFile(this, path, contentType);
    this.files.set(path, file);
    return file;
  }

  /** Copies a part, and those that it uses itself. What these use in turn is shared. */
  copyFile(original: AssetFile | ContentFile, { isWhole = true } = {}): AssetFile | ContentFile {
    const path = original.path.replace(/[^/]*?(\.[^./]*)?$/, `${crypto.randomUUID()}$1`);
    const copy = this.createFile(path, original.contentType, original.isOOXMLFile() ? original.config : undefined);
    const content = original.deserialize();
    if (content) copy.setSource(content);
    const { children = [], targets } = original.relationships ?? {};
    for (const relationship of children) {
      const target = targets!.get(relationship.Id!);
      const part = target && isWhole ? this.copyFile(target, { isWhole: false }) : target;
      const Target = part ? relationshipTargetFor(part.path, path) : relationship.Target;
      const { children: own, targets: ownTargets } = this.ensureRelationships(copy);
      own.push({ ...relationship, Target });
      if (part) ownTargets.set(relationship.Id!, part);
    }
    return copy;
  }

  /** The part at a path, if a relationship has ever led there. */
  findFile(path: string): AssetFile | ContentFile | undefined {
    return this.files.get(path);
  }

  /** Gives a part another path, and its relationships with it. */
  moveFile(file: AssetFile | ContentFile, path: string): void {
    if (this.files.get(file.path) === file) this.files.delete(file.path);
    this.files.set(path, file);
    file.path = path;
    if (file.relationships) file.relationships.path = relationshipsPathFor(path);
  }

  /** The relationships of a part, which are made if it has none. */
  ensureRelationships(file: AssetFile | ContentFile): RelationshipsFile {
    if (!file.relationships) {
      file.relationships = this.createRelationships(file.path);
      file.relationships.content = ensureIdented({ children: [] }, file.relationships.config, "Relationships");
    }
    file.relationships.original = file;
    return file.relationships;
  }

  /** Makes the relationships part of the part at a path. */
  createRelationships(path: string): RelationshipsFile {
    const type = contentTypes.relationships;
    return new RelationshipsFile(this, relationshipsPathFor(path), type, get("rel:CT_Relationships"));
  }

  private readRelationships(path: string): RelationshipsFile | undefined {
    const value = this.unread.get(relationshipsPathFor(path));
    if (!value || isAssetStub(value) || isEmbeddedStub(value)) return undefined;
    const file = this.createRelationships(path);
    this.fill(file, value);
    return file;
  }

  /** Makes and links the parts that relationships lead to, and all that can be reached from there. */
  private *readTargets(first: RelationshipsFile): Task<void> {
    // The list grows while it is walked.
    const found = [first];
    for (const relationships of found) {
      if (!relationships.hasDefinedContent) continue;
      yield* relationships.readContentDeferred();
      for (const relationship of relationships.children) {
        const path = relationships.pathOf(relationship);
        const file = path && this.fileAt(path);
        if (!file) continue;
        file.referencedFrom = relationships;
        relationships.targets.set(relationship.Id!, file);
        if (file.relationships) continue;
        file.relationships = this.readRelationships(file.path);
        if (!file.relationships) continue;
        file.relationships.original = file;
        found.push(file.relationships);
      }
      yield;
    }
  }

  /** The part at a path, which is made from the snapshot the first time. */
  private fileAt(wanted: string): AssetFile | ContentFile | undefined {
    const known = this.files.get(wanted);
    if (known) return known;
    const path = this.unread.pathOf(wanted);
    if (path === undefined) return undefined;
    const value = this.unread.get(path)!;
    const contentType = this.getContentTypeForPath(path);
    const isAsset = isAssetStub(value) || isEmbeddedStub(value);
    const file = this.createFile(path, contentType, isAsset ? undefined : this.getConfigForContentType(contentType));
    this.fill(file, value);
    return file;
  }

  /** Hands a value of the snapshot over to its part. */
  private fill(file: PackageFile, value: PackageValue): void {
    if (isExternalStub(value)) file.externalName = value.name;
    else file.setSource(value);
    this.unread.delete(file.path);
  }

  private findMainFile({ children, targets }: RelationshipsFile): ContentFile | undefined {
    const candidates = [
      ...children.filter(({ Type }) => Type === relationshipTypes.officeDocument).map(({ Id }) => targets.get(Id!)),
      ...[...this.files.values()].filter((file) => isMainContentType(file.contentType)),
    ];
    return candidates.find((file) => file instanceof ContentFile);
  }
}
