import type { Theme } from "../content/contexts.ts";
import { blockClass } from "./blockClass.ts";
import "./Theme.css";

/** The class names that give an element and all inside it the colours of a theme. */
export function cnTheme(theme: Theme): string {
  return blockClass("Theme", theme);
}
