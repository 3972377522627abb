import type { Theme } from "../renderer/contexts.ts";
import { blockClass } from "./blockClass.ts";
import "./Theme.css";

export const lightTheme: Theme = { color: "light" };
export const darkTheme: Theme = { color: "dark" };

/** The class names that give an element and all inside it the colours of a theme. */
export function cnTheme(theme: Theme = {}): string {
  return blockClass("Theme", theme);
}
