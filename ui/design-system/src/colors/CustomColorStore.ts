import { action, observable, service } from "@zorvy/signals";
import { pageStorage } from "@zorvy/utils";
import { PALETTE } from "./palette.ts";

const STORAGE_KEY = "customColors";
const MOST_KEPT = 19;

/** The colours that the pickers offer besides their palette, as "#RRGGBB". */
export class CustomColorStore {
  /** What the user has mixed, oldest first. */
  @observable.ref accessor #own: readonly string[] = colorsIn(pageStorage.getItem(STORAGE_KEY));
  @observable.ref accessor #ofFile: readonly string[] = [];

  /**
   * The user's own colours, the newest first, and those of the file. Neither push all of the others out of a picker's
   * room.
   */
  offered(room: number): readonly string[] {
    const own = this.#own.toReversed();
    const ofFile = this.#ofFile.filter((color) => !own.includes(color));
    const roomOfFile = Math.max(room - own.length, Math.ceil(room / 2));
    const shown = ofFile.slice(0, roomOfFile);
    return [...own.slice(0, room - shown.length), ...shown];
  }

  /** Offers colours in this window, as those that its file uses. Those of the palette are there anyway. */
  @action addColors(colors: readonly string[]): void {
    const known = new Set([...PALETTE, ...this.#ofFile]);
    const added = new Set(colors.map((color) => color.toUpperCase()).filter((color) => !known.has(color)));
    if (added.size) this.#ofFile = [...this.#ofFile, ...added];
  }

  /** Offers a colour that the user has mixed: first of all, and in later windows too. */
  @action keepColor(color: string): void {
    this.#own = withNewest(this.#own, color);
    // With a full storage the colour lasts as long as the window.
    pageStorage.updateItem(STORAGE_KEY, (kept) => withNewest(colorsIn(kept), color).slice(-MOST_KEPT).join(" "));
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
