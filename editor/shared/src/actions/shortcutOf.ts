import { createMessages } from "@zorvy/i18n";
import { detectOs } from "@zorvy/utils";
import type { Action } from "./Action.ts";

const { t } = createMessages({ space: { ru: "Пробел", en: "Space", tr: "Boşluk", kk: "Бос орын" } });

const KEY_SIGNS: Readonly<Record<string, string>> = {
  ArrowDown: "↓",
  ArrowLeft: "←",
  ArrowRight: "→",
  ArrowUp: "↑",
  Backquote: "`",
  Backslash: "\\",
  BracketLeft: "[",
  BracketRight: "]",
  Comma: ",",
  Equal: "=",
  Escape: "Esc",
  Minus: "−",
  Period: ".",
  Quote: "'",
  Semicolon: ";",
  Slash: "/",
};
const MAC_SIGNS: Readonly<Record<string, string>> = { Mod: "⌘", Alt: "⌥", Shift: "⇧" };

/** Where Command takes the place of Ctrl, and Option moves by words. */
export const isMacOS = typeof navigator !== "undefined" && detectOs(navigator.userAgent, 0).osFamily === "macOS";

/** The keys of an action as they are shown: "Ctrl+Shift+S", and "⌘⇧S" on a Mac. */
export function shortcutOf({ keys }: Pick<Action, "keys">, onMac = isMacOS): string | undefined {
  const signOf = (name: string) => {
    if (onMac && MAC_SIGNS[name]) return MAC_SIGNS[name];
    if (name === "Mod") return "Ctrl";
    return name === "Space" ? t("space") : (KEY_SIGNS[name] ?? name.replace(/^(Key|Digit)/, ""));
  };
  return keys?.[0]
    ?.split("+")
    .map(signOf)
    .join(onMac ? "" : "+");
}
