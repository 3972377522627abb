import { isIso8601Date } from "@zorvy/utils";
import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { ChangeRevisionNode } from "./ChangeRevisionNode.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";
import { trackedChangesEnabled } from "./revisionSwitches.ts";

/** An element with the author and date of a revision. */
export type RevisionElement = TypedElement & { author?: string; date?: string };

/**
 * The attribute with the id of a move made in this program. It distinguishes moved text from text that was inserted
 * into it later.
 */
export const MOVE_ID_ATTRIBUTE = "qix:movedAt";

/**
 * The attribute with the name of a move that was read from a file. Before the file is saved, it is replaced with
 * ranges.
 */
export const MOVE_NAME_ATTRIBUTE = "qix:move";

const insertions = new Set(["ins", "cellIns", "moveTo"]);

/**
 * The elements of moved text. The model has a deletion and an insertion instead, but saves them with the original
 * elements.
 */
const moves = new Set(["moveTo", "moveFrom"]);

export function readRevisionMark(element: RevisionElement): InsRevisionNode | DelRevisionNode {
  const data = revisionData(element);
  // Without a date, only the id of the element shows which runs were changed together.
  if (!data.date) data.unsupported.__id = element.id;
  if (moves.has(element.__tag!)) data.unsupported.__tag = element.__tag;
  return insertions.has(element.__tag!) ? InsRevisionNode.new(data) : DelRevisionNode.new(data);
}

/**
 * Separates the revision of an element from its properties. If `isTracked` is false, it remains one of the properties,
 * and is saved unchanged.
 */
export function separateRevision<Properties extends object, Name extends keyof Properties>(
  all: Properties,
  name: Name,
  isTracked = trackedChangesEnabled,
): { revision?: Properties[Name]; properties: Omit<Properties, Name> } {
  if (!isTracked || !all[name]) return { properties: all };
  const { [name]: revision, ...properties } = all;
  return { revision, properties };
}

export function readChangeRevision(element: RevisionElement): ChangeRevisionNode {
  return ChangeRevisionNode.new(revisionData(element));
}

function revisionData({ author = "", date, ...element }: RevisionElement): Snapshot {
  const data: Snapshot = { author: { name: author }, unsupported: {} };
  if (isIso8601Date(date)) data.date = date;
  for (const name in element) {
    const value = element[name];
    if (name !== "id" && !name.startsWith("_") && typeof value !== "object") data.unsupported[name] = value;
  }
  return data;
}

/**
 * Returns the tag for an insertion or deletion. If only one half of a move is left, it is saved as an ordinary
 * insertion or deletion.
 */
export function revisionTag({ unsupported, _typeName }: RevisionNode, context: ExportContext): string {
  const isHalf =
    MOVE_NAME_ATTRIBUTE in unsupported &&
    !context.revisionsTransformer.wholeMoves.has(unsupported[MOVE_NAME_ATTRIBUTE]);
  return (!isHalf && unsupported.__tag) || (_typeName === "InsRevisionNode" ? "ins" : "del");
}

function writeRevision(revision: RevisionNode, type: TypeName, tag: string, context: ExportContext): TypedElement {
  const { author, date, unsupported } = revision;
  const isMoved = moves.has(tag);
  return {
    ...unsupported,
    [MOVE_NAME_ATTRIBUTE]: isMoved ? unsupported[MOVE_NAME_ATTRIBUTE] : undefined,
    __type: type,
    __tag: tag,
    id: context.revisionsTransformer.nextId(),
    author: context.peopleTransformer.registerAuthorAndGetUniqueName(author),
    date,
  };
}

/**
 * Creates the empty element around inserted or deleted runs. `insertedBy` is the author of an insertion around the
 * deletion. If both authors had the same name, other programs would drop both revisions and keep the deleted text, so a
 * space is appended to the name. `RevisionsBuilder` reverts this.
 */
export function writeRunRevisionWrapper(
  revision: RevisionNode,
  context: ExportContext,
  insertedBy?: unknown,
): TypedElement {
  const element = writeRevision(revision, "w:CT_RunTrackChange", revisionTag(revision, context), context);
  if (element.author === insertedBy) {
    const namesake = { ...revision.author, name: `${insertedBy} ` };
    element.author = context.peopleTransformer.registerAuthorAndGetUniqueName(namesake);
  }
  return { ...element, children: [] };
}

/** Creates the element that marks a paragraph mark or row as inserted or deleted. */
export function writeRevisionMark(revision: RevisionNode, context: ExportContext): TypedElement {
  return writeRevision(revision, "w:CT_TrackChange", revisionTag(revision, context), context);
}

/** Creates the element that marks a cell as inserted or deleted. */
export function writeCellRevisionMark(revision: RevisionNode, context: ExportContext): TypedElement {
  return writeRevision(revision, "w:CT_TrackChange", InsRevisionNode.is(revision) ? "cellIns" : "cellDel", context);
}

/** Returns a revision that was kept unchanged, with a new id, because all other revisions get new ids, too. */
export function renumberRevision(element: TypedElement, context: ExportContext): TypedElement {
  return { ...element, id: context.revisionsTransformer.nextId() };
}

export interface Revisions {
  readonly ins?: InsRevisionNode;
  readonly del?: DelRevisionNode;
  readonly change?: ChangeRevisionNode;
}

/** Returns the revisions of a node, or none if revisions aren't written. */
export function revisionsToWrite(owner: Revisions | undefined, isTracked = trackedChangesEnabled): Revisions {
  return (isTracked && owner) || {};
}

const changeTypes = {
  pPr: "w:CT_PPrChange",
  rPr: "w:CT_RPrChange",
  sectPr: "w:CT_SectPrChange",
  tblPr: "w:CT_TblPrChange",
  tcPr: "w:CT_TcPrChange",
  trPr: "w:CT_TrPrChange",
} as const satisfies Record<string, TypeName>;

/** Creates the element with the properties before a change: `pPrChange` for `pPr`, and so on. */
export function writePropertyChange(
  change: ChangeRevisionNode,
  name: keyof typeof changeTypes,
  previous: TypedElement | undefined,
  context: ExportContext,
): TypedElement {
  return { ...writeRevision(change, changeTypes[name], `${name}Change`, context), [name]: previous };
}
