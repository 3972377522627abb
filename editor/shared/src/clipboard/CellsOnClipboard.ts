import { Initable, observable, service } from "@zorvy/signals";
import { localStorageAdapter } from "@zorvy/utils";
import type { ClipboardContent } from "./LastCopy.ts";

/** Whether what is pasted is the copy with this token. */
export function isOfCopy({ lmScrivo, html }: ClipboardContent, token: string): boolean {
  return lmScrivo === token || !!html?.includes(token);
}

/** A copy of cells that the clipboard has. */
export interface CopyOfCells {
  /** Stands in the HTML of the copy. */
  readonly token: string;
  /** Their own workbook gives them up once they are pasted anywhere. */
  readonly isCut: boolean;
  /** What the browser calls this state of the clipboard. Missing until it has told of the copy. */
  readonly changeId?: string;
}

const KEY = "cells-on-clipboard";
/** The types that can have a token in them. */
const OWN_FORMS = /^(text\/html|web application\/x-zorvy-)/;

/**
 * Knows which cells are on the clipboard, whatever window of this application has put them there. There are none as
 * soon as anything else has been copied, in any program. All windows have the same answer.
 */
export class CellsOnClipboard extends Initable {
  @observable.ref accessor copy: CopyOfCells | undefined;

  override init(): void {
    super.init();
    this.#read();
    this.onDestroy(localStorageAdapter.subscribe((key) => key === KEY && this.#read()));
    const listening = new AbortController();
    this.onDestroy(() => listening.abort());
    // Something else may have been copied while there was no window to hear of it. Only with the focus a window may
    // look.
    if (document.hasFocus()) void this.#check();
    else window.addEventListener("focus", () => void this.#check(), { once: true, signal: listening.signal });
    const hear = (event: Event & { changeId?: bigint }) => void this.#follow(`${event.changeId}`);
    // Not every browser tells of changes. Where it doesn't, the next paste finds out.
    navigator.clipboard?.addEventListener?.("clipboardchange", hear, { signal: listening.signal });
  }

  set(copy: CopyOfCells | undefined): void {
    this.copy = copy;
    if (copy) localStorageAdapter.setItem(KEY, JSON.stringify(copy));
    else localStorageAdapter.removeItem(KEY);
  }

  has(content: ClipboardContent): boolean {
    return this.copy !== undefined && isOfCopy(content, this.copy.token);
  }

  /**
   * They have been pasted, and are a copy like any other from now on. If they were cut, their own workbook gives them
   * up.
   */
  settleCut(): void {
    if (this.copy?.isCut) this.set({ ...this.copy, isCut: false });
  }

  #read(): void {
    this.copy = JSON.parse(localStorageAdapter.getItem(KEY) ?? "null") ?? undefined;
  }

  async #check(): Promise<void> {
    const { copy } = this;
    if (copy && (await isOnClipboard(copy.token)) === false && this.copy === copy) this.set(undefined);
  }

  /** A window hears of changes once it has the focus, and of several as one. */
  async #follow(changeId: string): Promise<void> {
    const { copy } = this;
    if (!copy || copy.changeId === changeId) return;
    // The first change to be heard of is the copy itself, unless there were two right after each other.
    const isThere = !copy.changeId || (await isOnClipboard(copy.token));
    if (this.copy === copy) this.set(isThere ? { ...copy, changeId } : undefined);
  }
}

/** Nothing where the clipboard can't be read, or only if the user is asked. */
async function isOnClipboard(token: string): Promise<boolean | undefined> {
  try {
    const { state } = await navigator.permissions.query({ name: "clipboard-read" as PermissionName });
    if (state !== "granted") return undefined;
    const items = await navigator.clipboard.read();
    const own = items.flatMap((item) =>
      item.types.filter((type) => OWN_FORMS.test(type)).map((type) => item.getType(type)),
    );
    const texts = await Promise.all(own.map(async (form) => (await form).text()));
    return texts.some((html) => isOfCopy({ html }, token));
  } catch {
    return undefined;
  }
}

export const cellsOnClipboard = service(CellsOnClipboard);
