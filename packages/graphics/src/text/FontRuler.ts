import { type ListenableEvent, service } from "@zorvy/signals";
import type { StyleKey } from "../fonts/catalogue/styleKey.ts";
import { CanvasRuler } from "./CanvasRuler.ts";
import type { FamilyHeight } from "./FamilyHeight.ts";

/** Measures text in ems, as with a font size of 1. */
export interface FontRuler {
  measureWidth(family: string, key: StyleKey, text: string): number;
  measureHeight(family: string): FamilyHeight;
  /** Fires with a family whose measurements have changed. */
  readonly familyChanged: ListenableEvent<string>;
}

/** Pages measure with a canvas. Other programs must override this service before they measure. */
export const fontRuler = service<FontRuler>(CanvasRuler);
