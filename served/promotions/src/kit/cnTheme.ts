import type { Theme } from "../content/contexts.ts";
import { blockClass } from "./blockClass.ts";
import "./Theme.css";

/** Returns the class names that apply a theme to an element and its descendants. */
export function cnTheme(theme: Theme): string {
  return blockClass("Theme", theme);
}
