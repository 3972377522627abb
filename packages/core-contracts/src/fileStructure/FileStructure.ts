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

/** Thrown if a part is missing that is necessary to read a package. */
export class PackagePartNotFoundError extends VError {
  override name = "PackagePartNotFoundError";
}

/** A snapshot under its key, and the external parts by their names. */
export type WrittenPackage = Record<string, PackageSnapshot | PackageValue>;

type ExternalValue = PackageValue | undefined;

export interface PackageWriteOptions {
  /** Whether external parts are written separately from the snapshot. Default: `true`. */
  externalize?: boolean;
  /** The sizes of external parts that are stored already and needn't be written again, by name. */
  sizes?: ReadonlyMap<string, number>;
}

/**
 * A package as a graph of parts, which begins with the package's relationships. It is created from a snapshot. Its
 * parts and relationships can then be changed and written to new snapshots any number of times. Parts without a
 * relationship to them are omitted.
 */
export class FileStructure {
  /** The root element types of parts. XML parts with other content types are read without a schema. */
  readonly rootTypes: RootTypes = packageRootTypes;
  /** The content types of relationship targets, by relationship type. */
  readonly targetContentTypes: TargetContentTypes = packageTargetContentTypes;
  contentTypes = new ContentTypeTable();
  private readonly files = new PathMap<AssetFile | ContentFile>();
  /** The values of the snapshot that no relationship has referred to yet. */
  private readonly unread = new PathMap<PackageValue>();
  private root: RelationshipsFile | undefined;
  private main: ContentFile | undefined;

  /** The relationships of the package itself. */
  get relationships(): RelationshipsFile {
    if (!this.root) throw new VError("Root relationships not found");
    return this.root;
  }

  /** The main part: the document or workbook. */
  get mainFile(): ContentFile {
    if (!this.main) throw new VError("Main file is not defined in content types or not found");
    return this.main;
  }

  init(snapshot: PackageSnapshot): void {
    runToEnd(this.initDeferred(snapshot));
  }

  /** Creates the parts of a package. Only converts relationships; other parts are converted on first access. */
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

  /**
   * Iterates over all reachable parts, each once. The targets of a part are read when the next part is requested, so
   * they may change until then.
   */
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
   * Writes the package to a snapshot, which is stored under `key` in the result. External parts are stored separately,
   * unless `externalize` is `false`. Unread parts keep their original trees.
   */
  deserialize(key?: string, options?: PackageWriteOptions): WrittenPackage {
    return runToEnd(this.deserializeDeferred(key, options));
  }

  *deserializeDeferred(
    key = "main.json",
    { externalize = true, sizes }: PackageWriteOptions = {},
  ): Task<WrittenPackage> {
    const table = this.contentTypes.withDefaultsOnly();
    // The table is complete only at the end, but must be the first entry of a package.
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
   * Writes the package without keeping all external parts in memory: `write` receives each of them and returns its
   * size, then its content is released. Parts with a known size aren't written again. Returns only the snapshot.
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
   * Loads the missing content of external parts, once for each name. Returns a promise if any result of `fetch` is one.
   * A part without a result stays unchanged.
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

  /** Sets the content of an external part, and finds its relationship targets. */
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

  /** Links relationships that were loaded later than their target parts. */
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

  /** Marks the assets of this package as trusted, so that they can be displayed. */
  setMediaFilesAsTrusted(assets: { registerAsTrusted(id: string): void }): void {
    for (const file of this.iterate()) {
      if (file.isAssetFile() && file.isExternalAsset())
        assets.registerAsTrusted(assetIdOfStub(file.content as AssetStub));
    }
  }

  getContentTypeForPath(path: string): string {
    return this.contentTypes.get(path) ?? contentTypes.unknown;
  }

  /** Returns the content type of the target of a relationship. */
  getContentTypeForRelationshipType(type: string, path: string): string {
    const isImage = type === relationshipTypes.image || type === relationshipTypes.hdphoto;
    return (
      this.targetContentTypes.get(type) ??
      (isImage ? imageContentTypeByExtension(extensionOf(path) ?? "") : undefined) ??
      this.getContentTypeForPath(path)
    );
  }

  /** Returns the type of a part's root element, or `undefined` if the part isn't XML. */
  getConfigForContentType(contentType: string): TypeConfig | undefined {
    const type = this.rootTypes.get(contentType);
    if (type) return get(type);
    return contentType === contentTypes.xml || isXmlContentType(contentType) ? CT_Unknown_Type : undefined;
  }

  /** Returns the content type of parts with this type of root element. */
  getContentTypeForConfig({ __type: type }: TypeConfig): string | undefined {
    for (const [contentType, rootType] of this.rootTypes) if (rootType === type) return contentType;
    return undefined;
  }

  /** Creates a part without relationships to it: an XML part if `config` is given, otherwise an asset. */
  createFile(path: string, contentType: string, config: TypeConfig | undefined): AssetFile | ContentFile {
    const file = config ? new ContentFile(this, path, contentType, config) : new AssetFile(this, path, contentType);
    this.files.set(path, file);
    return file;
  }

  /** Copies a part and the targets of its relationships. The targets of those are shared. */
  copyFile(original: AssetFile | ContentFile, { isWhole = true } = {}): AssetFile | ContentFile {
    const path = this.unusedPathLike(original.path);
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

  /**
   * Returns an unused path for a copy: "charts/chart1-1.xml" for "charts/chart1.xml". It isn't random, so that a
   * document is always saved with the same names.
   */
  private unusedPathLike(path: string): string {
    const [, name, extension = ""] = /^(.*?)(?:-\d+)?(\.[^./]*)?$/.exec(path)!;
    for (let number = 1; ; number++) {
      const copy = `${name}-${number}${extension}`;
      if (!this.files.get(copy) && !this.unread.get(copy)) return copy;
    }
  }

  /** Returns the part at a path, if any relationship has referred to it. */
  findFile(path: string): AssetFile | ContentFile | undefined {
    return this.files.get(path);
  }

  /** Changes the path of a part and of its relationships. */
  moveFile(file: AssetFile | ContentFile, path: string): void {
    if (this.files.get(file.path) === file) this.files.delete(file.path);
    this.files.set(path, file);
    file.path = path;
    if (file.relationships) file.relationships.path = relationshipsPathFor(path);
  }

  /** Returns the relationships of a part, and creates them if necessary. */
  ensureRelationships(file: AssetFile | ContentFile): RelationshipsFile {
    if (!file.relationships) {
      file.relationships = this.createRelationships(file.path);
      file.relationships.content = ensureIdented({ children: [] }, file.relationships.config, "Relationships");
    }
    file.relationships.original = file;
    return file.relationships;
  }

  /** Creates the relationships part for the part at a path. */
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

  /** Creates and links all parts that are reachable from these relationships. */
  private *readTargets(first: RelationshipsFile): Task<void> {
    // Extended during the loop.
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

  /** Returns the part at a path, and creates it from the snapshot on first use. */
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

  /** Moves a value from the snapshot to its part. */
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
