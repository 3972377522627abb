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

/** Whether the system uses Command instead of Ctrl, and Option for moving by words. */
export const isMacOS = typeof navigator !== "undefined" && detectOs(navigator.userAgent, 0).osFamily === "macOS";

/** Formats the first shortcut of an action: "Ctrl+Shift+S", or "⌘⇧S" on a Mac. */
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
