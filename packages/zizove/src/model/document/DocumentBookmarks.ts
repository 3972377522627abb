import { AtomMap, logger } from "@zorvy/signals";
import { compareNodes, Ordering } from "../../common/order.ts";
import type { BookmarkEndNode } from "../inline/BookmarkEndNode.ts";
import type { BookmarkNode } from "../inline/BookmarkNode.ts";

export interface NewBookmark {
  id: number;
  name: string;
}

/** Finds the bookmarks of a document, and allocates ids and names for new ones. */
export class DocumentBookmarks {
  readonly bookmarksList = new AtomMap<number, BookmarkNode>();
  readonly bookmarksListNames = new AtomMap<string, number>();
  /** All end markers by id. Copied text can contain more than one with the same id. */
  readonly #ends = new Map<number, Set<BookmarkEndNode>>();
  /** Allocated ids and names, so that two new bookmarks differ even before they are inserted. */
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

  /** Allocates a bookmark for a heading in a table of contents. Its name differs from `currentName`. */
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

  /** Allocates a bookmark of the same kind for a copy of `bookmark`. */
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

  /** Removes a bookmark, unless another one uses its id or name now. */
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

  /**
   * Returns the end marker of a bookmark: the first one with its id that follows in the same text, such as the body or
   * a header.
   */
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

/** Returns 23 digits: the time and a random number. */
function newSeed(): string {
  const random = Math.floor(Math.random() * 1e10);
  return `${String(Date.now()).slice(-13)}${String(random).padStart(10, "0")}`;
}

/** Returns a 64-bit FNV-1a hash of the seed, reduced to the range that other programs accept. */
function bookmarkId(seed: string): number {
  let hash = 0xcbf29ce484222325n;
  for (let i = 0; i < seed.length; i++) {
    hash = BigInt.asUintN(64, (hash ^ BigInt(seed.charCodeAt(i))) * 0x100000001b3n);
  }
  return Number(BigInt.asUintN(31, hash));
}
