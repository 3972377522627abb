import { isIso8601Date } from "@zorvy/utils";
import type { TypedElement, TypeName } from "@zorvy/xsd-types";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { ChangeRevisionNode } from "./ChangeRevisionNode.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";
import { trackedChangesEnabled } from "./revisionSwitches.ts";

/** An element that says who changed something and when. */
export type RevisionElement = TypedElement & { author?: string; date?: string };

/** The attribute with the id of a move. It tells moved words from what is written among them later. */
export const MOVED_AT = "qix:movedAt";

/**
 * The attribute by which a change is known as a part of a move that has come with a file. Files have ranges with that
 * name instead.
 */
export const MOVE_NAME = "qix:move";

const insertions = new Set(["ins", "cellIns", "moveTo"]);

/** Text that was moved is deleted in one place and inserted in another; it goes back into the file as moved. */
const moves = new Set(["moveTo", "moveFrom"]);

export function readRevisionMark(element: RevisionElement): InsRevisionNode | DelRevisionNode {
  const data = revisionData(element);
  // Without a date only the element tells which runs one change has marked.
  if (!data.date) data.unsupported.__id = element.id;
  if (moves.has(element.__tag!)) data.unsupported.__tag = element.__tag;
  return insertions.has(element.__tag!) ? InsRevisionNode.new(data) : DelRevisionNode.new(data);
}

/**
 * Takes the record of a tracked change out of an element's properties. Where such aren't tracked it stays one of them,
 * and goes back into the file.
 */
export function splitRevision<Properties extends object, Name extends keyof Properties>(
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
 * The tag of the element for a revision that marks something as inserted or deleted. So is a half of a move that is
 * left alone.
 */
export function revisionTag({ unsupported, _typeName }: RevisionNode, context: ExportContext): string {
  const isHalf = MOVE_NAME in unsupported && !context.revisionsTransformer.wholeMoves.has(unsupported[MOVE_NAME]);
  return (!isHalf && unsupported.__tag) || (_typeName === "InsRevisionNode" ? "ins" : "del");
}

function writeRevision(revision: RevisionNode, type: TypeName, tag: string, context: ExportContext): TypedElement {
  const { author, date, unsupported } = revision;
  const isMoved = moves.has(tag);
  return {
    ...unsupported,
    [MOVE_NAME]: isMoved ? unsupported[MOVE_NAME] : undefined,
    __type: type,
    __tag: tag,
    id: context.revisionsTransformer.nextId(),
    author: context.peopleTransformer.registerAuthorAndGetUniqueName(author),
    date,
  };
}

/**
 * The element that goes around inserted or deleted runs, still empty. `insertedBy` is the author in the insertion
 * around a deletion. Other programs drop both if the names are equal, and keep the deleted words, so the deletion gets
 * a name with a blank after it. `RevisionsBuilder` undoes this.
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

/** The element by which a paragraph mark or a row is inserted or deleted. */
export function writeRevisionMark(revision: RevisionNode, context: ExportContext): TypedElement {
  return writeRevision(revision, "w:CT_TrackChange", revisionTag(revision, context), context);
}

/** The element by which a cell is inserted or deleted. */
export function writeCellRevisionMark(revision: RevisionNode, context: ExportContext): TypedElement {
  return writeRevision(revision, "w:CT_TrackChange", InsRevisionNode.is(revision) ? "cellIns" : "cellDel", context);
}

/** A mark that was kept as it was read: only its number is a new one, since all others get new ones too. */
export function renumberRevision(element: TypedElement, context: ExportContext): TypedElement {
  return { ...element, id: context.revisionsTransformer.nextId() };
}

export interface Revisions {
  readonly ins?: InsRevisionNode;
  readonly del?: DelRevisionNode;
  readonly change?: ChangeRevisionNode;
}

/** The tracked changes of something, if such are written. */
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

/** The element that says how properties were before a change: `pPrChange` for `pPr`, and so on. */
export function writePropertyChange(
  change: ChangeRevisionNode,
  name: keyof typeof changeTypes,
  previous: TypedElement | undefined,
  context: ExportContext,
): TypedElement {
  return { ...writeRevision(change, changeTypes[name], `${name}Change`, context), [name]: previous };
}
