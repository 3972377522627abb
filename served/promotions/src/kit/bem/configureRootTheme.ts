import { VError } from "@zorvy/utils";
import type { Theme } from "../../content/contexts.ts";
import { cnTheme } from "../cnTheme.ts";

let applied = "";

export function canUseDOM(): boolean {
  return typeof window !== "undefined" && typeof window.document?.createElement === "function";
}

/** Sets the theme of the page or an element, and removes the one that was set before. */
export function configureRootTheme({ theme, root }: { theme: Theme; root?: Element | null }): void {
  if (!canUseDOM()) return;
  const element = root === undefined ? document.body : root;
  if (!element) throw new VError("Значение в root не является DOM-элементом, невозможно установить глобальную тему.");
  const others = element.className.replace(applied, "").trim();
  applied = cnTheme(theme);
  element.className = `${others} ${applied}`.trim();
}
