/*
 * Offers spelling through an action with a key, a review menu and the context menu. The actions
 * for a single word go through `withEntry`, which looks up the error at the moment they run, so
 * they don't depend on what was selected when the menu opened. The dialog, the dictionary, the
 * commands and the suggestions come from dynamic imports, while the switch and the error lookup
 * load with the feature.
 */
import { type Action, type Feature, lazyComponent, openDialog } from "@zorvy/editor-shared";
import type { SpellingErrorEntry } from "@zorvy/zizove";
import { t } from "./messages.ts";
import { spellingSwitch } from "./SpellingSwitch.ts";
import { errorAtSelection } from "./spellingErrors.ts";

const SpellingDialog = lazyComponent(() => import("./SpellingDialog.tsx"), "SpellingDialog");

const checkSpelling: Action = {
  name: "checkSpelling",
  label: t("check"),
  icon: "spelling",
  keys: ["F7"],
  edits: true,
  run: () => openDialog(SpellingDialog, {}),
};

const autoSpelling: Action = {
  name: "autoSpelling",
  label: t("auto"),
  isActive: () => spellingSwitch.isAutoCheckingEnabled,
  run: () => spellingSwitch.toggle(),
};

/** Runs `act` with the error at the selection. Returns `undefined` if there is none any more. */
const withEntry =
  <Result>(act: (entry: SpellingErrorEntry) => Promise<Result>) =>
  async () => {
    // Read before anything is awaited, so a selection that moves while a module loads doesn't
    // change which entry `act` gets.
    const error = errorAtSelection();
    return error && act(error.entry);
  };

const addToDictionary: Action = {
  name: "addToDictionary",
  label: t("add"),
  icon: "addToDictionary",
  run: withEntry(async ({ word }) => (await import("./UserDictionary.ts")).userDictionary.add(word)),
};

const ignore: Action = {
  name: "ignoreSpelling",
  label: t("ignore"),
  edits: true,
  run: withEntry(async (entry) => (await import("./spellingCommands.ts")).ignoreSpelling(entry)),
};

const findSuggestions = withEntry(async (entry) => (await import("./suggestionEntries.ts")).suggestionEntries(entry));
/**
 * Looks for an error only while checking is on. The error can still vanish between this test and
 * `findSuggestions`, whose `undefined` then becomes an empty list.
 */
const isAtError = () => spellingSwitch.isChecking && errorAtSelection() !== undefined;

/** The spelling check, its marks and its commands. */
export const spellingFeature: Feature = {
  actions: [checkSpelling],
  menus: { review: [{ order: 5, entries: () => [checkSpelling, spellingSwitch.isOffered && autoSpelling] }] },
  contextMenu: [
    { order: 1, isShown: isAtError, findEntries: async () => (await findSuggestions()) ?? [] },
    { order: 2, isShown: isAtError, entries: [addToDictionary, ignore] },
  ],
  services: [spellingSwitch],
};
