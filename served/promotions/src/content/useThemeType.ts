/*
 * Turns the `isDark` flag of the theme context into a theme name.
 */
import { useContext } from "react";
import { ThemeContext, type ThemeType } from "./contexts.ts";

export function useThemeType(): ThemeType {
  return useContext(ThemeContext).isDark ? "dark" : "light";
}
