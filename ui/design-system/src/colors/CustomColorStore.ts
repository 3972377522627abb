import { action, observable, service } from "@zorvy/signals";
import { localStorageAdapter } from "@zorvy/utils";
import { PALETTE } from "./palette.ts";

const STORAGE_KEY = "customColors";
const MAX_COLORS = 19;

/** The colours that pickers offer besides the palette, as "#RRGGBB". */
export class CustomColorStore {
  /** The colours that the user has mixed, oldest first. */
  @observable.ref accessor #own: readonly string[] = colorsIn(localStorageAdapter.getItem(STORAGE_KEY));
  @observable.ref accessor #ofFile: readonly string[] = [];

  /**
   * Returns up to `room` colours: the user's custom ones, newest first, then those of the file. Both kinds get a part
   * of the space.
   */
  offered(room: number): readonly string[] {
    const own = this.#own.toReversed();
    const ofFile = this.#ofFile.filter((color) => !own.includes(color));
    const roomOfFile = Math.max(room - own.length, Math.ceil(room / 2));
    const shown = ofFile.slice(0, roomOfFile);
    return [...own.slice(0, room - shown.length), ...shown];
  }

  /** Adds the colours of the file in this window. Ignores those of the palette. */
  @action addColors(colors: readonly string[]): void {
    const known = new Set([...PALETTE, ...this.#ofFile]);
    const added = new Set(colors.map((color) => color.toUpperCase()).filter((color) => !known.has(color)));
    if (added.size) this.#ofFile = [...this.#ofFile, ...added];
  }

  /** Adds a colour that the user has mixed as the first one, also for new windows. */
  @action keepColor(color: string): void {
    this.#own = withNewest(this.#own, color);
    // If the storage is full, the colour is only available in this window.
    localStorageAdapter.updateItem(STORAGE_KEY, (kept) =>
      withNewest(colorsIn(kept), color).slice(-MAX_COLORS).join(" "),
    );
  }
}

export const customColorStore = service(CustomColorStore);

function withNewest(colors: readonly string[], color: string): string[] {
  const newest = color.toUpperCase();
  return [...colors.filter((other) => other !== newest), newest];
}

function colorsIn(text: string | null): string[] {
  return text?.match(/#[\dA-F]{6}/g) ?? [];
}
