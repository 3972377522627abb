import {
  type AssetStub,
  assetIdOfStub,
  cleanableRelationshipTypes,
  type EmbeddedStub,
  imageContentTypeByExtension,
  isAssetStub,
  isEmbeddedStub,
  type PackageSnapshot,
  PathMap,
  type RelationshipAttributes,
  relationshipTargetFor,
  relationshipTypes,
} from "@zorvy/core-contracts";
import type { Task } from "@zorvy/utils";
import { type PartFile, type SpreadsheetSource, SpreadsheetStructure } from "./SpreadsheetSource.ts";

/** The fields of nodes with a picture. */
export interface Picture {
  readonly content: AssetStub | EmbeddedStub;
  readonly contentType?: string;
  readonly contentExtension?: string;
}

/** A copied part shares related parts of these types with its original. All others are copied as well. */
const SHARED: ReadonlySet<string | undefined> = new Set([
  ...cleanableRelationshipTypes,
  relationshipTypes.pivotCacheDefinition,
]);

/** The parts of one save. Starts with those of the source; parts that aren't referred to in the end are omitted. */
export class SavedFiles {
  readonly structure = new SpreadsheetStructure();
  /** The unchanged structure of the source, which copies are made from. */
  #original: SpreadsheetStructure | undefined;
  /** The path in the source that each part was copied from, or `undefined` for a new one. */
  readonly #origins = new Map<PartFile, string | undefined>();
  readonly #paths = new PathMap<true>();
  readonly #pictures = new Map<string, PartFile>();
  readonly #freeIds = new Map<PartFile, Generator<string, never>>();

  /** New parts are added to `folder`, which contains the workbook's main part. */
  constructor(
    private readonly source: SpreadsheetSource,
    private readonly folder: string,
  ) {}

  *initDeferred(): Task<void> {
    const { snapshot } = this.source;
    yield* this.structure.initDeferred(snapshot);
    for (const [path, value] of Object.entries(snapshot)) {
      this.#paths.set(path, true);
      const file = this.structure.findFile(path);
      if (file && isAssetStub(value)) this.#pictures.set(keyOf(value), this.#pictures.get(keyOf(value)) ?? file);
    }
  }

  /** Returns the path in the source of a part, or of the part that it was copied from. */
  originOf(file: PartFile | undefined): string | undefined {
    return file && (this.#origins.has(file) ? this.#origins.get(file) : file.path);
  }

  /** Adds a new part without content. `pattern` has the format of `PartKind.path`. */
  create(pattern: string, contentType: string): PartFile {
    return this.#create(this.folder + pattern, contentType, { t_: "asset" });
  }

  /** Copies a part of the source under a new name, with all related parts that can't be shared. */
  copy(path: string, copies = new Map<string, PartFile>()): PartFile {
    const original = this.#originalOf(path)!;
    const pattern = original.path.replace(/[#?]/g, "").replace(/\d*(\.[^./]*)?$/, "#$1");
    const copy = this.#create(pattern, original.contentType, this.source.snapshot[original.path]!);
    this.#origins.set(copy, original.path);
    copies.set(original.path, copy);
    for (const { Id, Type, Target, TargetMode } of original.relationships?.children ?? []) {
      // The ids of cells that are mapped to XML must be unique in the workbook.
      if (Type === relationshipTypes.tableSingleCells) continue;
      const target = original.relationships!.targets.get(Id!)?.path;
      const file = target && !SHARED.has(Type) && (copies.get(target) ?? this.copy(target, copies));
      const attributes = { Id, Type, Target: file ? relationshipTargetFor(file.path, copy.path) : Target, TargetMode };
      this.structure.ensureRelationships(copy).addRelationship(attributes);
    }
    return copy;
  }

  /** Adds a relationship with the lowest free id. Returns the id. */
  relate(from: PartFile, Type: string, to: PartFile | { url: string }): string {
    return this.#relate(
      from,
      "url" in to
        ? { Type, Target: to.url, TargetMode: "External" }
        : { Type, Target: relationshipTargetFor(to.path, from.path) },
    );
  }

  /**
   * Returns the id for a relationship to the same target as relationship `id` of a part in the source, or "" if there
   * is none.
   */
  relateLike(from: PartFile, path: string, id: string): string {
    const isOwn = this.originOf(from) === path && from.relationships?.children.some(({ Id }) => Id === id);
    if (isOwn) return id;
    const original = this.#originalOf(path)?.relationships;
    const relationship = original?.children.find(({ Id }) => Id === id);
    if (!relationship) return "";
    const { Type, TargetMode } = relationship;
    const target = original!.targets.get(id)?.path;
    const file = target && (SHARED.has(Type) ? this.structure.findFile(target) : this.copy(target));
    const Target = file ? relationshipTargetFor(file.path, from.path) : relationship.Target;
    const known = from.relationships?.children.find((other) => other.Type === Type && other.Target === Target);
    return known?.Id ?? this.#relate(from, { Type, Target, TargetMode });
  }

  #originalOf(path: string): PartFile | undefined {
    if (!this.#original) (this.#original = new SpreadsheetStructure()).init(this.source.snapshot);
    return this.#original.findFile(path);
  }

  #relate(from: PartFile, attributes: RelationshipAttributes): string {
    if (!this.#freeIds.has(from)) this.#freeIds.set(from, freeIds(this.#takenIds(from)));
    const Id = this.#freeIds.get(from)!.next().value;
    this.structure.ensureRelationships(from).addRelationship({ Id, ...attributes });
    return Id;
  }

  /** Returns the id of a relationship to a picture: `id` if it already leads there. Equal pictures share one file. */
  relatePicture(from: PartFile, picture: Picture, id: string | undefined): string {
    const key = keyOf(picture.content);
    const shows = (file: PartFile | undefined) =>
      file?.isAssetFile() && keyOf(file.content as Picture["content"]) === key;
    const targets = from.relationships?.targets;
    if (shows(targets?.get(id!))) return id!;
    for (const [id, file] of targets ?? []) if (shows(file)) return id;
    if (!this.#pictures.has(key)) this.#pictures.set(key, this.#createPicture(picture));
    return this.relate(from, relationshipTypes.image, this.#pictures.get(key)!);
  }

  #createPicture({ content, contentType, contentExtension = "" }: Picture): PartFile {
    // The node can come from another user, so it must not affect the path.
    const extension = /^[a-z\d]{1,8}$/i.test(contentExtension) ? contentExtension : "bin";
    const type = contentType ?? imageContentTypeByExtension(extension) ?? "application/octet-stream";
    return this.#create(`${this.folder}media/image#.${extension}`, type, content);
  }

  #create(pattern: string, contentType: string, content: PackageSnapshot[string]): PartFile {
    const pathOf = (number: number) => pattern.replace("#", `${number}`).replace("?", number > 1 ? `${number}` : "");
    let number = 1;
    while (this.#paths.get(pathOf(number))) number++;
    this.#paths.set(pathOf(number), true);
    const isStub = isAssetStub(content) || isEmbeddedStub(content);
    const config = isStub ? undefined : this.structure.getConfigForContentType(contentType);
    const file = this.structure.createFile(pathOf(number), contentType, config);
    file.setSource(content);
    this.#origins.set(file, undefined);
    return file;
  }

  /**
   * An id that an element contains without a relationship must not be reused, or the element would suddenly refer to
   * something.
   */
  #takenIds(file: PartFile): Set<string | undefined> {
    const named = this.source.modelParts[this.originOf(file)!]?.namedIds ?? [];
    return new Set([...named, ...(file.relationships?.children.map(({ Id }) => Id) ?? [])]);
  }
}

function* freeIds(taken: ReadonlySet<string | undefined>): Generator<string, never> {
  for (let number = 1; ; number++) if (!taken.has(`rId${number}`)) yield `rId${number}`;
}

/** Returns a key that is the same for equal pictures. */
function keyOf(content: Picture["content"]): string {
  return isEmbeddedStub(content) ? content.contents : (content.hash ?? `#${assetIdOfStub(content)}`);
}
