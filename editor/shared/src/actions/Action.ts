import type { IconName } from "@zorvy/design-system/core";

/** Where the user has asked for an action. */
export type ActionPlace =
  "Menu" | "ContextMenu" | "Toolbar" | "Popup" | "Sidebar" | "Canvas" | "Shortcut" | "Header" | "Footer";

/** How the use of an action is counted, beyond its path. */
export interface Use {
  /** Who asked for it: the user, unless said otherwise. */
  caller?: "User_action" | "App_action";
  /** What was chosen, as one of few words. */
  additionalTallyoValue?: string;
  /** What an action with a computed path makes it of. */
  specialTallyoNameForVoid?: string;
  /** Its key is held down, and was counted when that went down. */
  isRepeated?: boolean;
}

/** A text, or a function for one that changes with observable state. */
export type Label = string | (() => string);

/**
 * Something that the user can ask of the editor. Menus, toolbar and keys all show and run this one record. Its
 * functions are called only while the page has a document, and what they read is observed.
 */
export interface Action<Options = void> {
  /** Unique in its page. Its controls carry it as `data-action`. */
  name: string;
  /** Only an action that no control shows goes without. */
  label?: Label;
  icon?: IconName;
  /**
   * Keys by their place, whatever the language: "Mod+Shift+KeyS", "Shift+Tab", "F9". Mod is Ctrl, or Command on a Mac,
   * and the order is Mod, Alt, Shift. The first is the one that is shown.
   */
  keys?: readonly string[];
  /** Whether a key that is held down runs it again and again. */
  repeats?: boolean;
  /**
   * Whether its keys work anywhere outside dialogs, or there but not in fields, which have a use of their own for them.
   * They leave the focus where it is. Otherwise those with Ctrl lead it to the document, and the others work only while
   * it is there.
   */
  worksAnywhere?: boolean | "outsideFields";
  /** Whether it reads the clipboard. Browsers may let it do that only by its keys. */
  pastes?: boolean;
  /** Whether it changes the document. While that is read-only, its controls are disabled and its keys say why. */
  edits?: boolean;
  /** Whether it also works while the page is starting, and when it has failed. */
  needsNoDocument?: boolean;
  isEnabled?(): boolean;
  /** Makes it a switch. "mixed" is for a selection of which only a part has it. */
  isActive?(): boolean | "mixed";
  /**
   * Shows what it would do while the pointer is on its button, or its row in a menu is highlighted. Returns what takes
   * that away.
   */
  preview?(): () => void;
  /** What is new about it. While that is news to the user, its row in a menu has a badge. */
  badge?: string;
  /** What its use is counted as, by place. */
  tallyoPath?: Partial<Record<ActionPlace, readonly string[] | ((name: string) => readonly string[])>>;
  /** A key, and a control that names no options, give it none. */
  run(options: Options, place: ActionPlace): unknown;
}

/** The text of a label as it is now. */
export function textOf(label: Label | undefined): string {
  return typeof label === "function" ? label() : (label ?? "");
}
