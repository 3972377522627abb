import { AtomMap, logger } from "@zorvy/signals";
import { compareNodes, Ordering } from "../../common/order.ts";
import type { BookmarkEndNode } from "../inline/BookmarkEndNode.ts";
import type { BookmarkNode } from "../inline/BookmarkNode.ts";

/** The id and the name that a new bookmark is found by. */
export interface NewBookmark {
  id: number;
  name: string;
}

/** Finds the bookmarks of a document, and gives out ids and names for new ones. */
export class DocumentBookmarks {
  readonly bookmarksList = new AtomMap<number, BookmarkNode>();
  readonly bookmarksListNames = new AtomMap<string, number>();
  /** Text that was copied may have brought further ends with it. */
  readonly #ends = new Map<number, Set<BookmarkEndNode>>();
  /** What was given out, so that two new bookmarks differ before either stands in the document. */
  readonly issuedIds = new Set<number>();
  readonly issuedNames = new Set<string>();

  getNextId(): number {
    let id: number;
    do id = bookmarkId(newSeed());
    while (!this.#isFreeId(id));
    this.issuedIds.add(id);
    return id;
  }

  getNextIdentity(prefix = ""): NewBookmark {
    for (;;) {
      const seed = newSeed();
      const key = { id: bookmarkId(seed), name: `${prefix || "b"}${seed}` };
      if (!this.#isFreeId(key.id) || !this.#isFreeName(key.name)) continue;
      this.issuedIds.add(key.id);
      this.issuedNames.add(key.name);
      return key;
    }
  }

  /** For a heading in a table of contents; the name differs from the one that it has now. */
  allocateTocIdentity(currentName?: string): NewBookmark {
    for (;;) {
      const id = this.getNextId();
      const name = `_Toc${id}`;
      if (name === currentName || !this.#isFreeName(name)) continue;
      this.issuedNames.add(name);
      return { id, name };
    }
  }

  allocateInternalLinkIdentity(): NewBookmark {
    return this.getNextIdentity("_Int");
  }

  /** For a copy of the bookmark: one of the same kind. */
  allocateCopiedIdentity(bookmark: BookmarkNode): NewBookmark {
    if (bookmark.isTocHeading) return this.allocateTocIdentity(bookmark.name);
    return bookmark.isHidden ? this.allocateInternalLinkIdentity() : this.getNextIdentity();
  }

  add(bookmark: BookmarkNode): void {
    const { id, name } = bookmark;
    if (id === undefined) return;
    this.bookmarksList.set(id, bookmark);
    if (name !== undefined) this.bookmarksListNames.set(name, id);
  }

  /** Forgets a bookmark, unless another one has taken its id or its name. */
  remove(bookmark: BookmarkNode): void {
    const { id, name } = bookmark;
    if (id === undefined || this.bookmarksList.get(id) !== bookmark) return;
    this.bookmarksList.delete(id);
    if (name !== undefined && this.bookmarksListNames.get(name) === id) this.bookmarksListNames.delete(name);
  }

  addEnd(end: BookmarkEndNode): void {
    const ends = this.#ends.get(end.id!);
    if (ends) ends.add(end);
    else this.#ends.set(end.id!, new Set([end]));
  }

  removeEnd(end: BookmarkEndNode): void {
    this.#ends.get(end.id!)?.delete(end);
  }

  /** Where the text of a bookmark ends: at the first end with its id that follows in the same story. */
  endOf(bookmark: BookmarkNode): BookmarkEndNode | undefined {
    let found: BookmarkEndNode | undefined;
    for (const end of this.#ends.get(bookmark.id!) ?? []) {
      if (end.closestRoot !== bookmark.closestRoot || compareNodes(bookmark, end) !== Ordering.LT) continue;
      if (!found || compareNodes(end, found) === Ordering.LT) found = end;
    }
    return found;
  }

  getByName(name: string | undefined): BookmarkNode | undefined {
    if (!name) return;
    const id = this.bookmarksListNames.get(name);
    if (id === undefined) logger.info(`Id for bookmark with name ${name} not found`, "model");
    return id === undefined ? undefined : this.bookmarksList.get(id);
  }

  clear(): void {
    for (const known of [this.bookmarksList, this.bookmarksListNames, this.issuedIds, this.issuedNames]) known.clear();
  }

  #isFreeId(id: number): boolean {
    return !this.bookmarksList.has(id) && !this.issuedIds.has(id);
  }

  #isFreeName(name: string): boolean {
    return !this.bookmarksListNames.has(name) && !this.issuedNames.has(name);
  }
}

/** 23 digits: the time and a random number. */
function newSeed(): string {
  const random = Math.floor(Math.random() * 1e10);
  return `${String(Date.now()).slice(-13)}${String(random).padStart(10, "0")}`;
}

/** A digest of the seed (64 bits, FNV-1a) in the range that other programs accept. */
function bookmarkId(seed: string): number {
  let hash = 0xcbf29ce484222325n;
  for (let i = 0; i < seed.length; i++) {
    hash = BigInt.asUintN(64, (hash ^ BigInt(seed.charCodeAt(i))) * 0x100000001b3n);
  }
  return Number(BigInt.asUintN(31, hash));
}
