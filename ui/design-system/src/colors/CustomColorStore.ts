import { action, observable, service } from "@zorvy/signals";
import { browserStorage } from "@zorvy/utils";
import { PALETTE } from "./palette.ts";

const STORAGE_KEY = "customColors";
const MOST_KEPT = 19;

/** The colours that the pickers offer besides their palette, as "#RRGGBB". */
export class CustomColorStore {
  /** Oldest first. */
  @observable.ref accessor customColors: readonly string[] = readKept();

  /** Offers colours in this window, as those that its file uses: behind the user's own, and without those of the palette. */
  @action addColors(colors: readonly string[]): void {
    const known = new Set([...PALETTE, ...this.customColors]);
    const added = new Set(colors.map((color) => color.toUpperCase()).filter((color) => !known.has(color)));
    if (added.size) this.customColors = [...[...added].reverse(), ...this.customColors];
  }

  /** Offers a colour that the user has mixed: first of all, and in later windows too. */
  @action keepColor(color: string): void {
    this.customColors = withNewest(this.customColors, color);
    try {
      // Read again, since another window may have kept one meanwhile.
      localStorage.setItem(STORAGE_KEY, withNewest(readKept(), color).slice(-MOST_KEPT).join(" "));
    } catch {
      // With a full storage the colour lasts as long as the window.
    }
  }
}

export const customColorStore = service(CustomColorStore);

function withNewest(colors: readonly string[], color: string): string[] {
  const newest = color.toUpperCase();
  return [...colors.filter((other) => other !== newest), newest];
}

function readKept(): string[] {
  return (
    browserStorage("localStorage")
      ?.getItem(STORAGE_KEY)
      ?.match(/#[\dA-F]{6}/g) ?? []
  );
}
