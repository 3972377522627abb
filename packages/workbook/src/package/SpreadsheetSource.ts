import {
  type AssetFile,
  type ContentFile,
  FileStructure,
  type PackageSnapshot,
  type Relationship,
  spreadsheetRootTypes,
  spreadsheetTargetContentTypes,
} from "@zorvy/core-contracts";
import type { NamespaceContext } from "@zorvy/ooxml-transformer";

/** What a save needs from the file that a workbook was opened from, as plain data. */
export interface SpreadsheetSource {
  /**
   * Trees for the content types and relationships, and for every other part a stub with its index in the archive. For a
   * strict file, parts outside the model are also trees.
   */
  readonly snapshot: PackageSnapshot;
  readonly context: NamespaceContext;
  /** The parts that the model contains, by path. */
  readonly modelParts: Readonly<Record<string, ModelPart>>;
}

export interface ModelPart {
  readonly type: string;
  /** The relationship ids that its elements contain. All other relationships belong to the part as a whole. */
  readonly namedIds: readonly string[];
  /** Whether its original bytes can't be written back, even if its node is unchanged. */
  readonly isOutdated: boolean;
}

/** A part that a relationship can refer to. */
export type PartFile = AssetFile | ContentFile;

/** The parts of a workbook's package and their relationships. */
export class SpreadsheetStructure extends FileStructure {
  override readonly rootTypes = spreadsheetRootTypes;
  override readonly targetContentTypes = spreadsheetTargetContentTypes;
}

/** Returns the targets of all relationships of one type. `from` is a part, or the package itself. */
export function targetsOfType(from: Pick<PartFile, "relationships">, type: string): PartFile[] {
  const { children = [], targets } = from.relationships ?? {};
  return children.flatMap(({ Id, Type }) => (Type === type && targets!.get(Id!)) || []);
}

/** The original relationships of each part by id. An index is needed because a sheet may have thousands of links. */
const indexes = new WeakMap<PartFile, Map<string | undefined, Relationship>>();

/** Returns the original relationship with an id, ignoring those that were added later. */
export function relationshipOf(from: PartFile, id: string | undefined): Relationship | undefined {
  let index = indexes.get(from);
  if (!index) indexes.set(from, (index = new Map(from.relationships?.children.map((child) => [child.Id, child]))));
  return id === undefined ? undefined : index.get(id);
}
