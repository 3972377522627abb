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

/** What a save needs of the file that a workbook came from, as plain data. */
export interface SpreadsheetSource {
  /**
   * The content types and the relationships as trees, and for every other part a stub with its index among the
   * archive's entries. What a strict file has outside the model is a tree too.
   */
  readonly snapshot: PackageSnapshot;
  readonly context: NamespaceContext;
  /** The parts that the model holds, by path. */
  readonly modelParts: Readonly<Record<string, ModelPart>>;
}

export interface ModelPart {
  readonly type: string;
  /** The relationships that its elements name. Others belong to the part as a whole. */
  readonly namedIds: readonly string[];
  /** Its bytes can't go back, even while its node is unchanged. */
  readonly isOutdated: boolean;
}

/** A part that a relationship can lead to. */
export type PartFile = AssetFile | ContentFile;

/** The parts of a workbook's package and their relationships. */
export class SpreadsheetStructure extends FileStructure {
  override readonly rootTypes = spreadsheetRootTypes;
  override readonly targetContentTypes = spreadsheetTargetContentTypes;
}

/** What the relationships of one type lead to. `from` is a part, or the package itself. */
export function targetsOfType(from: Pick<PartFile, "relationships">, type: string): PartFile[] {
  const { children = [], targets } = from.relationships ?? {};
  return children.flatMap(({ Id, Type }) => (Type === type && targets!.get(Id!)) || []);
}

/** The relationships of each part as they were read, since a sheet may have thousands of links. */
const indexes = new WeakMap<PartFile, Map<string | undefined, Relationship>>();

/** The relationship that a part had under an id before any was added to it. */
export function relationshipOf(from: PartFile, id: string | undefined): Relationship | undefined {
  let index = indexes.get(from);
  if (!index) indexes.set(from, (index = new Map(from.relationships?.children.map((child) => [child.Id, child]))));
  return id === undefined ? undefined : index.get(id);
}
