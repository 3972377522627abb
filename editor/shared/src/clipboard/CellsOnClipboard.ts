import { Initable, observable, service } from "@zorvy/signals";
import { localStorageAdapter } from "@zorvy/utils";
import type { ClipboardContent } from "./LastCopy.ts";

/** Whether clipboard content belongs to the copy with this token. */
export function isFromCopy({ lmScrivo, html }: ClipboardContent, token: string): boolean {
  return lmScrivo === token || !!html?.includes(token);
}

/** Copied cells on the clipboard. */
export interface CopyOfCells {
  /** The id of the copy, which its HTML contains. */
  readonly token: string;
  /** Whether the cells were cut. Their workbook removes them once they have been pasted anywhere. */
  readonly isCut: boolean;
  /** The browser's id for the state of the clipboard. `undefined` until the browser has reported the copy. */
  readonly changeId?: string;
}

const KEY = "cells-on-clipboard";
/** The clipboard types that can contain a token. */
const OWN_FORMS = /^(text\/html|web application\/x-zorvy-)/;

/**
 * The cells on the clipboard, copied in any window of this application. Reset as soon as anything else is copied, in
 * any program. All windows share this state.
 */
export class CellsOnClipboard extends Initable {
  @observable.ref accessor copy: CopyOfCells | undefined;

  override init(): void {
    super.init();
    this.#read();
    this.onDestroy(localStorageAdapter.subscribe((key) => key === KEY && this.#read()));
    const listening = new AbortController();
    this.onDestroy(() => listening.abort());
    // Something else may have been copied while no window was open. The clipboard can only be read with the focus.
    if (document.hasFocus()) void this.#check();
    else window.addEventListener("focus", () => void this.#check(), { once: true, signal: listening.signal });
    const hear = (event: Event & { changeId?: bigint }) => void this.#follow(`${event.changeId}`);
    // Some browsers don't report changes. There, the next paste detects them.
    navigator.clipboard?.addEventListener?.("clipboardchange", hear, { signal: listening.signal });
  }

  set(copy: CopyOfCells | undefined): void {
    this.copy = copy;
    if (copy) localStorageAdapter.setItem(KEY, JSON.stringify(copy));
    else localStorageAdapter.removeItem(KEY);
  }

  has(content: ClipboardContent): boolean {
    return this.copy !== undefined && isFromCopy(content, this.copy.token);
  }

  /**
   * Marks the cells as pasted. If they were cut, their workbook removes them, and they are an ordinary copy from now
   * on.
   */
  markPasted(): void {
    if (this.copy?.isCut) this.set({ ...this.copy, isCut: false });
  }

  #read(): void {
    this.copy = JSON.parse(localStorageAdapter.getItem(KEY) ?? "null") ?? undefined;
  }

  async #check(): Promise<void> {
    const { copy } = this;
    if (copy && (await isOnClipboard(copy.token)) === false && this.copy === copy) this.set(undefined);
  }

  /** A window receives clipboard changes only while it has the focus, and several changes as one. */
  async #follow(changeId: string): Promise<void> {
    const { copy } = this;
    if (!copy || copy.changeId === changeId) return;
    // The first reported change is the copy itself, unless another one followed immediately.
    const isThere = !copy.changeId || (await isOnClipboard(copy.token));
    if (this.copy === copy) this.set(isThere ? { ...copy, changeId } : undefined);
  }
}

/** Returns `undefined` if the clipboard can't be read without asking the user. */
async function isOnClipboard(token: string): Promise<boolean | undefined> {
  try {
    const { state } = await navigator.permissions.query({ name: "clipboard-read" as PermissionName });
    if (state !== "granted") return undefined;
    const items = await navigator.clipboard.read();
    const own = items.flatMap((item) =>
      item.types.filter((type) => OWN_FORMS.test(type)).map((type) => item.getType(type)),
    );
    const texts = await Promise.all(own.map(async (form) => (await form).text()));
    return texts.some((html) => isFromCopy({ html }, token));
  } catch {
    return undefined;
  }
}

export const cellsOnClipboard = service(CellsOnClipboard);
