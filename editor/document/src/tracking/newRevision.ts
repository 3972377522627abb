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

/** The user as the author of changes and comments. That stays the same in a document until they have another name. */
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
 * A file tells namesakes apart by their accounts and by blanks behind their names: the user is the one who has written
 * in it.
 */
function findAuthor({ revisions }: DocumentNode, name: string): RevisionAuthor {
  for (const [, { author }] of revisions.revisions) if (author.name.trim() === name) return author;
  return { name };
}

/** Stands in the changes that are made in this page, and in no file. */
const __page = crypto.randomUUID();

/** Names that programs give to whoever has entered none, so many people have them. */
const COMMON_NAME =
  /(^|\s)(user|root|admin|administrator|author|owner|guest|пользователь|админ|администратор|автор|владелец|гость|kullanıcı|yönetici|yazar|пайдаланушы|әкімші)\s*\d*(\s|$)/iu;

/**
 * Whether the user has made a change. One that has come with a file under a name that many people have counts as
 * another author's.
 */
export function isOwn(revision: RevisionNode | undefined): boolean {
  const name = currentAuthor().name.trim();
  return revision?.author.name.trim() === name && (revision.unsupported.__page === __page || !COMMON_NAME.test(name));
}

/** Stands behind the id of a move where that is settled by the marks alone. */
const IN_PLACE = " in place";

/** Which move a change belongs to, if any. What its author does to the moved words afterwards is another change. */
export function moveOf({ unsupported }: RevisionNode): string | undefined {
  return unsupported[MOVE_ID_ATTRIBUTE]?.replace(IN_PLACE, "") ?? unsupported[MOVE_NAME_ATTRIBUTE];
}

/** Whether a change belongs to a move, but to no words that can go back themselves. */
export function isSettledInPlace({ unsupported }: RevisionNode): boolean {
  return unsupported[MOVE_ID_ATTRIBUTE]?.endsWith(IN_PLACE) ?? false;
}

/** All changes that belong to some moves. */
export function changesOfMoves(moves: readonly string[]): RevisionNode[] {
  const wanted = new Set(moves);
  const all = Array.from(commandManager.document.revisions.revisions, ([, revision]) => revision);
  return all.filter((revision) => wanted.has(moveOf(revision)!));
}

/** Some changes, with all of each move that they are a part of: it is one change, unless one of its places is gone. */
export function withWholeMoves(changes: readonly RevisionNode[]): RevisionNode[] {
  const moves = new Set(changes.flatMap((change) => moveOf(change) ?? []));
  const parts = groupBy(moves.size ? changesOfMoves([...moves]) : [], moveOf);
  const moved = [...parts.values()].filter((part) =>
    [DelRevisionNode, InsRevisionNode].every((kind) => part.some((change) => kind.is(change))),
  );
  return [...new Set([...changes, ...moved.flat()])];
}

/** A move of words, which is made by one command, or by a cut and the paste that follows. */
export interface Move {
  readonly id: string;
  /** The date of both halves, by which they know each other in other programs, too. */
  readonly date: string;
}

let running: Move | undefined;
let isInPlace = false;

export function beginMove(): Move {
  return { id: crypto.randomUUID(), date: currentMinute() };
}

/** Marks what is deleted and inserted meanwhile as parts of a move. A move within another one is a part of it. */
export function asMove<Result>(work: () => Result, move = running ?? beginMove()): Result {
  const outer = running;
  running = move;
  try {
    return work();
  } finally {
    running = outer;
  }
}

/**
 * What is deleted and inserted meanwhile is settled with the move that is being made, but where it stands: when that is
 * rejected, moved words that go back themselves don't take it along or replace it.
 */
export function settledInPlace<Result>(change: () => Result): Result {
  const outer = isInPlace;
  isInPlace = true;
  try {
    return change();
  } finally {
    isInPlace = outer;
  }
}

/** How the changes are marked that belong to the move that is being made. */
function moveMark(): string | undefined {
  return running && `${running.id}${isInPlace ? IN_PLACE : ""}`;
}

/** Whether a move has struck out words that stand in no other place yet. */
export function isOnTheWay({ id }: Move): boolean {
  const halves = changesOfMoves([id]);
  return halves.length > 0 && halves.every((revision) => DelRevisionNode.is(revision));
}

/** Whether what the user has inserted is new. What was moved has to be as it was when it goes back. */
export function isNew(revision: RevisionNode | undefined): boolean {
  return isOwn(revision) && moveOf(revision!) === undefined;
}

/** Whether the user can still change plainly what he has inserted: it is new, or on its way. */
export function isWritten(revision: RevisionNode | undefined): boolean {
  return (
    isNew(revision) ||
    (isOwn(revision) && running !== undefined && revision!.unsupported[MOVE_ID_ATTRIBUTE] === moveMark())
  );
}

/** The data of a change that the user makes now. */
export function newRevision(): Snapshot {
  const unsupported = running ? { __page, [MOVE_ID_ATTRIBUTE]: moveMark() } : { __page };
  return { id: RevisionNode.newId(), author: currentAuthor(), date: running?.date ?? currentMinute(), unsupported };
}

/** All changes of a minute have one date, so that neighbours are one change. */
function currentMinute(): string {
  return `${new Date().toISOString().slice(0, 16)}:00Z`;
}
