/*
 * Builds the keyboard actions for moving the caret and extending the selection from one table of
 * movements, and registers them together with select all, pointer input and the services that
 * control scrolling. An entry of the table pairs a movement with its keys for both directions and
 * yields four actions, so the eight entries make 32.
 */
import { type Action, type Feature, isMacOS, lazyComponent } from "@zorvy/editor-shared";
import { extendSelectionBy, moveCaret, selectAll } from "./keyboard/moveSelection.ts";
import {
  byCharacter,
  byLine,
  byParagraph,
  byScreen,
  byWord,
  type CaretMove,
  pageStartTarget,
  toEdgeOfLine,
  toEdgeOfStory,
} from "./keyboard/moveTargets.ts";
import { t } from "./messages.ts";
import { pointerInput } from "./pointer/PointerInput.ts";
import { readingPosition } from "./screen/ReadingPosition.ts";
import { selectionReveal } from "./screen/SelectionReveal.ts";

/** The modifier that makes arrow keys move by words and paragraphs. */
export const WORD_MODIFIER = isMacOS ? "Alt+" : "Mod+";

/**
 * Returns a list so that it can be spread into the keys, adding nothing on other platforms.
 */
const onMac = (key: string) => (isMacOS ? [key] : []);

/** The caret movements with their keys. With Shift, they extend the selection. */
const moves: Record<string, readonly [CaretMove, back: string[], forth: string[]]> = {
  Character: [byCharacter, ["ArrowLeft"], ["ArrowRight"]],
  Word: [byWord, [`${WORD_MODIFIER}ArrowLeft`], [`${WORD_MODIFIER}ArrowRight`]],
  Line: [byLine, ["ArrowUp"], ["ArrowDown"]],
  Paragraph: [byParagraph, [`${WORD_MODIFIER}ArrowUp`], [`${WORD_MODIFIER}ArrowDown`]],
  InLine: [toEdgeOfLine, ["Home", ...onMac("Mod+ArrowLeft")], ["End", ...onMac("Mod+ArrowRight")]],
  InStory: [toEdgeOfStory, ["Mod+Home", ...onMac("Mod+ArrowUp")], ["Mod+End", ...onMac("Mod+ArrowDown")]],
  Screen: [byScreen, ["PageUp"], ["PageDown"]],
  Page: [pageStartTarget, ["Mod+PageUp"], ["Mod+PageDown"]],
};

const moveActions = Object.entries(moves).flatMap(([unit, [move, back, forth]]) =>
  ([-1, 1] as const).flatMap((step): Action[] => {
    // The unit's name becomes part of the action names: `Word` with step -1 gives `moveBackWord`
    // and `extendBackWord`. Renaming a key of `moves` therefore renames its actions.
    const [name, keys] = step < 0 ? [`Back${unit}`, back] : [`Forth${unit}`, forth];
    // Puts Shift directly before the last key, since `\w+$` matches only what follows the last
    // plus sign: `Mod+Home` becomes `Mod+Shift+Home`, and `Home` becomes `Shift+Home`.
    const shifted = keys.map((key) => key.replace(/\w+$/, "Shift+$&"));
    return [
      { name: `move${name}`, keys, repeats: true, run: () => moveCaret(move, step) },
      { name: `extend${name}`, keys: shifted, repeats: true, run: () => extendSelectionBy(move, step) },
    ];
  }),
);

/**
 * A constant of its own because the list of actions and the edit menu both refer to it.
 */
const selectAllAction: Action = {
  name: "selectAll",
  label: t("select_all"),
  icon: "selectAll",
  keys: ["Mod+KeyA"],
  run: selectAll,
};

/** Moving the caret and selecting, by keys and pointer. */
export const selectionFeature: Feature = {
  actions: [...moveActions, selectAllAction],
  menus: { edit: [{ order: 30, entries: [selectAllAction] }] },
  slots: {
    overPages: [
      { order: 100, component: lazyComponent(() => import("./screen/PageNumberIndicator.tsx"), "PageNumberIndicator") },
    ],
  },
  services: [pointerInput, readingPosition, selectionReveal],
};
