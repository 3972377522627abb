import { type ListenableEvent, service } from "@zorvy/signals";
import type { StyleKey } from "../fonts/catalogue/styleKey.ts";
import { CanvasRuler } from "./CanvasRuler.ts";
import type { FamilyHeight } from "./FamilyHeight.ts";

/** Measures in ems: as if the font had the size 1. */
export interface FontRuler {
  measureWidth(family: string, key: StyleKey, text: string): number;
  measureHeight(family: string): FamilyHeight;
  /** A family that has other measures from now on. */
  readonly familyChanged: ListenableEvent<string>;
}

/** Pages measure on a canvas. Programs without one put another ruler in its place before they measure. */
export const fontRuler = service<FontRuler>(CanvasRuler);
