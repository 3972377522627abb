import type { ThemeType } from "../content/contexts.ts";
import { blockClass } from "./blockClass.ts";
import "./Theme.css";

/** The class names that give an element and all inside it the colours of a theme. */
export function cnTheme(color: ThemeType): string {
  return blockClass("Theme", { color });
}
