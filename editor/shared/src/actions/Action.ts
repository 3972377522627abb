import type { IconName } from "@zorvy/design-system/core";

/** The part of the user interface from which an action was run. */
export type ActionPlace =
  "Menu" | "ContextMenu" | "Toolbar" | "Popup" | "Sidebar" | "Canvas" | "Shortcut" | "Header" | "Footer";

/** Details about the use of an action for the usage statistics. */
export interface UsageDetails {
  /** Whether the user or the application has run the action. By default, the user. */
  caller?: "User_action" | "App_action";
  /** The chosen option, from a small fixed set. */
  additionalTallyoValue?: string;
  /** The argument for a `tallyoPath` function. */
  specialTallyoNameForVoid?: string;
  /** Whether the action was repeated by holding its key. Only the first run is counted. */
  isRepeated?: boolean;
}

/** A string, or a function if the label depends on observable state. */
export type Label = string | (() => string);

/**
 * A command of the editor. Menus, the toolbar and keyboard shortcuts all use the same record. Its functions are only
 * called while there is a document, and the state that they read is observed.
 */
export interface Action<Options = void> {
  /** Unique within the editor. The controls of the action have it as their `data-action` attribute. */
  name: string;
  /** Required unless the action has no controls. */
  label?: Label;
  icon?: IconName;
  /**
   * Shortcuts by physical key, independent of the keyboard layout: "Mod+Shift+KeyS", "Shift+Tab", "F9". "Mod" is Ctrl,
   * or Command on a Mac. Modifiers must be in the order Mod, Alt, Shift. Menus show the first shortcut.
   */
  keys?: readonly string[];
  /** Whether holding the key runs the action repeatedly. */
  repeats?: boolean;
  /**
   * Whether the shortcuts work everywhere except in dialogs, or with "outsideFields" everywhere except in dialogs and
   * text fields. Such shortcuts don't move the focus. By default, shortcuts with Ctrl move the focus to the document
   * first, and others work only while the document has it.
   */
  worksAnywhere?: boolean | "outsideFields";
  /** Whether the action reads the clipboard. Some browsers allow that only in response to a paste shortcut. */
  pastes?: boolean;
  /**
   * Whether the action changes the document. In a read-only document its controls are disabled, and its shortcuts show
   * the reason.
   */
  edits?: boolean;
  /** Whether the action also works while the document is loading, and after loading has failed. */
  needsNoDocument?: boolean;
  isEnabled?(): boolean;
  /** Makes the action a toggle. "mixed" means that only a part of the selection has the property. */
  isActive?(): boolean | "mixed";
  /**
   * Shows a preview while the pointer is over the button, or the menu entry is highlighted. Returns a function that
   * removes it.
   */
  preview?(): () => void;
  /** The id of a new feature. Its menu entry has a badge until the user knows the feature. */
  badge?: string;
  /** The paths of the action in the usage statistics, by place. */
  tallyoPath?: Partial<Record<ActionPlace, readonly string[] | ((name: string) => readonly string[])>>;
  /** Shortcuts, and controls without options, pass `undefined`. */
  run(options: Options, place: ActionPlace): unknown;
}

/** Returns the current text of a label. */
export function labelText(label: Label | undefined): string {
  return typeof label === "function" ? label() : (label ?? "");
}
