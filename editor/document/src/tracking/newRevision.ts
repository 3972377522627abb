import { localSession } from "@zorvy/editor-shared";
import { groupBy } from "@zorvy/utils";
import {
  DelRevisionNode,
  type DocumentNode,
  InsRevisionNode,
  MOVE_ID_ATTRIBUTE,
  MOVE_NAME_ATTRIBUTE,
  type RevisionAuthor,
  RevisionNode,
  type Snapshot,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";

const authors = new WeakMap<DocumentNode, { userName: string; author: RevisionAuthor }>();

/**
 * The user as the author of revisions and comments. The object stays the same for a document until the user's name
 * changes.
 */
export function currentAuthor(): RevisionAuthor {
  const { document } = commandManager;
  const userName = localSession.userName.trim() || "User";
  let known = authors.get(document);
  if (known?.userName !== userName) {
    known = { userName, author: findAuthor(document, userName) };
    authors.set(document, known);
  }
  return known.author;
}

/**
 * Files may distinguish authors of the same name by their accounts or by trailing spaces. The first one found is taken
 * for the user.
 */
function findAuthor({ revisions }: DocumentNode, name: string): RevisionAuthor {
  for (const [, { author }] of revisions.revisions) if (author.name.trim() === name) return author;
  return { name };
}

/** Identifies the revisions made since this renderer started. Never saved. */
const __page = crypto.randomUUID();

/** Default names that applications use if the user hasn't entered one, so different people share them. */
const COMMON_NAME =
  /(^|\s)(user|root|admin|administrator|author|owner|guest|пользователь|админ|администратор|автор|владелец|гость|kullanıcı|yönetici|yazar|пайдаланушы|әкімші)\s*\d*(\s|$)/iu;

/**
 * Whether the user made a revision. Revisions from a file whose author has a common default name count as another
 * author's.
 */
export function isOwnRevision(revision: RevisionNode | undefined): boolean {
  const name = currentAuthor().name.trim();
  return revision?.author.name.trim() === name && (revision.unsupported.__page === __page || !COMMON_NAME.test(name));
}

/** Suffix of a move's id for revisions that are resolved where they are, without moving text back. */
const IN_PLACE_SUFFIX = " in place";

/**
 * Returns the id of the move that a revision belongs to, or `undefined`. Later changes of the author to the moved text
 * don't belong to the move.
 */
export function moveIdOf({ unsupported }: RevisionNode): string | undefined {
  return unsupported[MOVE_ID_ATTRIBUTE]?.replace(IN_PLACE_SUFFIX, "") ?? unsupported[MOVE_NAME_ATTRIBUTE];
}

/** Whether a revision belongs to a move but is resolved where it is: rejecting the move doesn't move its text back. */
export function isResolvedInPlace({ unsupported }: RevisionNode): boolean {
  return unsupported[MOVE_ID_ATTRIBUTE]?.endsWith(IN_PLACE_SUFFIX) ?? false;
}

/** Returns all revisions that belong to the given moves. */
export function revisionsOfMoves(moves: readonly string[]): RevisionNode[] {
  const wanted = new Set(moves);
  const all = Array.from(commandManager.document.revisions.revisions, ([, revision]) => revision);
  return all.filter((revision) => wanted.has(moveIdOf(revision)!));
}

/**
 * Adds the other revisions of each move that any of `changes` belongs to: a move is resolved as a whole, unless its
 * source or target no longer exists.
 */
export function includeWholeMoves(changes: readonly RevisionNode[]): RevisionNode[] {
  const moves = new Set(changes.flatMap((change) => moveIdOf(change) ?? []));
  const parts = groupBy(moves.size ? revisionsOfMoves([...moves]) : [], moveIdOf);
  const moved = [...parts.values()].filter((part) =>
    [DelRevisionNode, InsRevisionNode].every((kind) => part.some((change) => kind.is(change))),
  );
  return [...new Set([...changes, ...moved.flat()])];
}

/** A move of text by a single command, or by a cut and the following paste. */
export interface TextMove {
  readonly id: string;
  /** The common date of both halves, by which other applications match them. */
  readonly date: string;
}

let running: TextMove | undefined;
let isInPlace = false;

export function beginMove(): TextMove {
  return { id: crypto.randomUUID(), date: currentMinute() };
}

/** Marks everything that `work` deletes and inserts as part of a move. A nested move belongs to the outer one. */
export function trackAsMove<Result>(work: () => Result, move = running ?? beginMove()): Result {
  const outer = running;
  running = move;
  try {
    return work();
  } finally {
    running = outer;
  }
}

/**
 * Marks everything that `change` deletes and inserts as part of the current move, but to be resolved where it is: when
 * the move is rejected, this text isn't moved back.
 */
export function trackInPlace<Result>(change: () => Result): Result {
  const outer = isInPlace;
  isInPlace = true;
  try {
    return change();
  } finally {
    isInPlace = outer;
  }
}

/** Returns the value that marks revisions as part of the current move. */
function moveMark(): string | undefined {
  return running && `${running.id}${isInPlace ? IN_PLACE_SUFFIX : ""}`;
}

/** Whether a move has deleted text that isn't inserted elsewhere yet. */
export function isMovePending({ id }: TextMove): boolean {
  const halves = revisionsOfMoves([id]);
  return halves.length > 0 && halves.every((revision) => DelRevisionNode.is(revision));
}

/**
 * Whether a revision is the user's own and not part of a move. Moved text must stay unchanged so that it can be moved
 * back.
 */
export function isNewInsertion(revision: RevisionNode | undefined): boolean {
  return isOwnRevision(revision) && moveIdOf(revision!) === undefined;
}

/** Whether the user's edits to an insertion need no revision of their own: it is new, or part of the current move. */
export function isEditableInsertion(revision: RevisionNode | undefined): boolean {
  return (
    isNewInsertion(revision) ||
    (isOwnRevision(revision) && running !== undefined && revision!.unsupported[MOVE_ID_ATTRIBUTE] === moveMark())
  );
}

/** Returns the data of a new revision by the user. */
export function newRevision(): Snapshot {
  const unsupported = running ? { __page, [MOVE_ID_ATTRIBUTE]: moveMark() } : { __page };
  return { id: RevisionNode.newId(), author: currentAuthor(), date: running?.date ?? currentMinute(), unsupported };
}

/** Revisions within the same minute get the same date, so that adjacent ones count as one. */
function currentMinute(): string {
  return `${new Date().toISOString().slice(0, 16)}:00Z`;
}
