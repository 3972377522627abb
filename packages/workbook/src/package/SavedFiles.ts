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

/** What the nodes of pictures hold. */
export interface Picture {
  readonly content: AssetStub | EmbeddedStub;
  readonly contentType?: string;
  readonly contentExtension?: string;
}

/** A copy of a part leads to the same parts of these types as its original. Of all others it gets its own. */
const SHARED: ReadonlySet<string | undefined> = new Set([
  ...cleanableRelationshipTypes,
  relationshipTypes.pivotCacheDefinition,
]);

/**
 * The parts of one save. They begin as those of the source, and those that nothing leads to in the end are left out.
 */
export class SavedFiles {
  readonly structure = new SpreadsheetStructure();
  /** Stays as it was read, to make copies from. */
  #original: SpreadsheetStructure | undefined;
  /** The path in the source that each part stands for; nothing for a new one. */
  readonly #origins = new Map<PartFile, string | undefined>();
  readonly #paths = new PathMap<true>();
  readonly #pictures = new Map<string, PartFile>();
  readonly #freeIds = new Map<PartFile, Generator<string, never>>();

  /** New parts go into `folder`, which is that of the workbook's own. */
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

  /** The path in the source of a part, or of the one that it is a copy of. */
  originOf(file: PartFile | undefined): string | undefined {
    return file && (this.#origins.has(file) ? this.#origins.get(file) : file.path);
  }

  /** A new part, whose content is to come. `pattern` is as in `PartKind.path`. */
  create(pattern: string, contentType: string): PartFile {
    return this.#create(this.folder + pattern, contentType, { t_: "asset" });
  }

  /** A part of the source once more, under a new name, with copies of all that it can't share. */
  copy(path: string, copies = new Map<string, PartFile>()): PartFile {
    const original = this.#originalOf(path)!;
    const pattern = original.path.replace(/[#?]/g, "").replace(/\d*(\.[^./]*)?$/, "#$1");
    const copy = this.#create(pattern, original.contentType, this.source.snapshot[original.path]!);
    this.#origins.set(copy, original.path);
    copies.set(original.path, copy);
    for (const { Id, Type, Target, TargetMode } of original.relationships?.children ?? []) {
      // Cells that are mapped to XML have ids that must be the only ones in the workbook.
      if (Type === relationshipTypes.tableSingleCells) continue;
      const target = original.relationships!.targets.get(Id!)?.path;
      const file = target && !SHARED.has(Type) && (copies.get(target) ?? this.copy(target, copies));
      const attributes = { Id, Type, Target: file ? relationshipTargetFor(file.path, copy.path) : Target, TargetMode };
      this.structure.ensureRelationships(copy).addRelationship(attributes);
    }
    return copy;
  }

  /** Adds a relationship with the lowest free id, and returns that. */
  relate(from: PartFile, Type: string, to: PartFile | { url: string }): string {
    return this.#relate(
      from,
      "url" in to
        ? { Type, Target: to.url, TargetMode: "External" }
        : { Type, Target: relationshipTargetFor(to.path, from.path) },
    );
  }

  /** Returns the id under which a part has what a part of the source has under `id`, and "" if that leads nowhere. */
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

  /** The id of a relationship to a picture: the given one if it leads to it. Equal pictures share one file. */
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
    // The node may come from outside, and must not steer the path.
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

  /** An id that an element names without a relationship would suddenly lead somewhere. */
  #takenIds(file: PartFile): Set<string | undefined> {
    const named = this.source.modelParts[this.originOf(file)!]?.namedIds ?? [];
    return new Set([...named, ...(file.relationships?.children.map(({ Id }) => Id) ?? [])]);
  }
}

function* freeIds(taken: ReadonlySet<string | undefined>): Generator<string, never> {
  for (let number = 1; ; number++) if (!taken.has(`rId${number}`)) yield `rId${number}`;
}

/** A key that equal pictures share. */
function keyOf(content: Picture["content"]): string {
  return isEmbeddedStub(content) ? content.contents : (content.hash ?? `#${assetIdOfStub(content)}`);
}
