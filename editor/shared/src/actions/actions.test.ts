// @vitest-environment happy-dom
import { layerStack, type MenuItem, toastStore } from "@zorvy/design-system/core";
import { service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { AppLoadingState, appStore } from "../app/AppStore.ts";
import type { Feature } from "../Feature.ts";
import { contextMenuStore } from "../frame/ContextMenuStore.ts";
import { frameStore } from "../frame/FrameStore.ts";
import { joinGroups } from "../frame/parts/joinGroups.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { inputBlocker } from "../input/InputBlocker.ts";
import type { Action } from "./Action.ts";
import { actionTable } from "./ActionTable.ts";
import { actionChoice, type Entry } from "./Entry.ts";
import { shortcutOf } from "./shortcutOf.ts";
import { toMenuEntries } from "./toMenuEntries.ts";

/**
 * The run log of the current test. The actions read this variable when they run, so the fresh
 * array from `beforeEach` also reaches actions created earlier.
 */
let ran: string[];

/**
 * Builds an action that logs its name, followed by its options if they are truthy: "open" with "a"
 * logs "open a". `traits` is spread last, so a test can replace `run` itself.
 */
const action = (name: string, traits: Partial<Action<any>> = {}): Action<any> => ({
  name,
  // `push` returns a number, not a promise, so `ActionTable.run` treats the action as finished and
  // tracks nothing in `pendingEdits`.
  run: (options) => ran.push(options ? `${name} ${options}` : name),
  ...traits,
});

/**
 * Loading must be complete: otherwise `applies` rejects actions without `needsNoDocument`, and
 * "document-not-loaded" keeps the document read-only.
 */
function start(...features: Feature[]): void {
  frameStore.start(features);
  appStore.appLoadingState = AppLoadingState.Complete;
}

/** Dispatches a key event. Returns whether its default was prevented. */
function press(code: string, init: KeyboardEventInit = {}): boolean {
  // `init` comes last, so a case can give a `key` that differs from `code`, such as "и" on KeyB.
  const event = new KeyboardEvent("keydown", { code, key: code, bubbles: true, cancelable: true, ...init });
  // The mock gives the same answer for whichever modifier is asked about, so it only stands for
  // AltGr.
  vi.spyOn(event, "getModifierState").mockReturnValue(!!init.modifierAltGraph);
  // `dispatchEvent` returns false if a listener has prevented the default, hence the negation. The
  // event starts at the focused element, so the focus decides how a shortcut is treated.
  return !document.activeElement!.dispatchEvent(event);
}

/**
 * Returns the menu items by group. Empty groups are dropped, because `toMenuEntries` returns one
 * even for a list without entries.
 */
const rowsOf = (entries: readonly Entry[]) =>
  (toMenuEntries(entries, "Menu") as readonly { items: readonly MenuItem[] }[])
    .map(({ items }) => items)
    .filter((items) => items.length);

beforeEach(() => {
  ran = [];
});

// Several tests add an action with the same name, such as "bold", and `ActionTable.add` throws on
// a duplicate. They therefore depend on the services being discarded here. Removing the elements
// also takes the focus away from the fields of the last test.
afterEach(() => {
  service.destroy();
  document.body.replaceChildren();
});

// The columns are the title, the `code`, the other event properties, the actions expected to run,
// and whether the browser's default must be prevented. The last two are independent: a held
// Mod+KeyB is taken without running "bold" again, and a disabled chord is taken while a disabled
// plain key is left to the browser.
test.each<[string, string, KeyboardEventInit, string[], boolean]>([
  ["a letter of another layout", "KeyB", { key: "и", ctrlKey: true }, ["bold"], true],
  ["Super on Linux, which isn't Ctrl", "KeyB", { metaKey: true }, [], false],
  ["a digit of the number pad", "Numpad5", { key: "5", ctrlKey: true }, ["outline"], true],
  ["one more modifier", "KeyB", { ctrlKey: true, shiftKey: true }, [], false],
  ["a key held down", "KeyB", { ctrlKey: true, repeat: true }, [], true],
  ["a key held down that repeats", "Enter", { repeat: true }, ["split"], true],
  ["the number pad's Enter", "NumpadEnter", { key: "Enter" }, ["split"], true],
  ["Enter that ends an IME composition", "Enter", { isComposing: true }, [], false],
  ["a character written with AltGr", "KeyM", { ctrlKey: true, altKey: true, modifierAltGraph: true }, [], false],
  ["a shared key", "Tab", {}, ["indent"], true],
  ["a disabled chord", "Equal", { ctrlKey: true }, [], true],
  ["a disabled plain key", "F9", {}, [], false],
])("shortcuts: %s", (_, code, init, names, isTaken) => {
  // "nextCell" is added first and so is the first candidate for Tab. Being disabled, it must let
  // "indent" run; "split" has Tab too, but comes later and must not run as well.
  const isEnabled = () => false;
  start(
    { actions: [action("nextCell", { keys: ["Tab", "F9", "Mod+Equal"], isEnabled })] },
    { actions: [action("bold", { keys: ["Mod+KeyB", "Mod+Alt+KeyM"] }), action("indent", { keys: ["Tab"] })] },
    { actions: [action("outline", { keys: ["Mod+Digit5"] })] },
    { actions: [action("split", { keys: ["Enter", "Tab"], repeats: true })] },
  );
  expect([press(code, init), ran]).toEqual([isTaken, names]);
});

test("undo in a field doesn't change other fields", () => {
  start({});
  const fields = [0, 1].map(() => document.body.appendChild(document.createElement("input")));
  fields[0]!.focus();
  const undo = () => new InputEvent("beforeinput", { inputType: "historyUndo", bubbles: true, cancelable: true });
  // `dispatchEvent` returns true if the event was left alone. The undo passes in the focused first
  // field and is cancelled in the second.
  expect(fields.map((field) => field.dispatchEvent(undo()))).toEqual([true, false]);
});

test("a focused field takes precedence over shortcuts for the document, and a dialog or blocking banner over all shortcuts", () => {
  start({
    actions: [
      action("bold", { keys: ["F2"] }),
      action("save", { keys: ["F3"], worksAnywhere: true }),
      action("undo", { keys: ["Mod+KeyZ"] }),
      action("break", { keys: ["Mod+Enter"] }),
    ],
  });
  // Functions rather than results, since each call must reach the element that is focused at that
  // moment.
  const [undo, breakPage] = [() => press("KeyZ", { ctrlKey: true }), () => press("Enter", { ctrlKey: true })];
  document.body.appendChild(document.createElement("button")).focus();
  expect([press("F2"), breakPage(), undo()]).toEqual([false, false, true]);
  document.body.appendChild(document.createElement("input")).focus();
  // The elements are evaluated from left to right and `ran` is the live array, so it already
  // contains "save" from F3. The "undo" in it stems from the button above, not from this field.
  expect([press("F2"), breakPage(), undo(), press("F3"), ran]).toEqual([false, false, false, true, ["undo", "save"]]);
  const ownKeys = document.body.appendChild(document.createElement("div"));
  ownKeys.dataset.ownKeys = "";
  ownKeys.appendChild(document.createElement("input")).focus();
  // Inside an element with `data-own-keys`, F3 is still kept from the browser, but "save" doesn't
  // run: the log is the same as before.
  expect([undo(), press("F3"), ran]).toEqual([false, true, ["undo", "save"]]);
  document.body.appendChild(document.createElement("input")).focus();
  // Each obstacle is released before the next one is set up, so that each is tested alone. F3 must
  // log nothing during either.
  for (const hold of [
    () => layerStack.add({ isModal: true, onEscape() {} }),
    () => inputBlocker.blockOutside(document.createElement("div")),
  ]) {
    const release = hold();
    press("F3");
    release();
  }
  // With both released, F3 works again. The log then has two saves: one from the field and this
  // one.
  press("F3");
  expect(ran).toEqual(["undo", "save", "save"]);
});

test("in a read-only document, the shortcut of an edit runs another action, or shows why the edit isn't possible", () => {
  // Only "nudge" has a path, and only for shortcuts, so "move" runs without being counted.
  const tallyoPath = { Shortcut: ["Nudge"] };
  const nudge = action("nudge", { keys: ["ArrowLeft", "Delete"], edits: true, repeats: true, tallyoPath });
  start({ actions: [nudge, action("move", { keys: ["ArrowLeft"] })] });
  actionTable.counted((path) => ran.push(`counted ${path}`));
  press("ArrowLeft");
  press("ArrowLeft", { repeat: true });
  appStore.appMode = "View";
  press("ArrowLeft");
  // The count precedes the run. The repeated press runs "nudge" again but isn't counted, and in
  // view mode the same key falls through to "move" without a notice.
  expect([ran, toastStore.toasts]).toEqual([["counted Nudge,User_action", "nudge", "nudge", "move"], []]);
  press("Delete");
  // Delete belongs to "nudge" alone, so there is nothing to fall back on. `run` stops at
  // `ensureEditing`, before counting, and the log stays at four lines.
  expect(ran).toHaveLength(4);
  expect(toastStore.toasts).toMatchObject([{ children: expect.stringContaining("режим просмотра") }]);
  expect(rowsOf([nudge])).toMatchObject([[{ isDisabled: true }]]);
});

test("the use of an action is counted by its own or the default path, with the caller and the chosen option", () => {
  const counted: string[] = [];
  start();
  actionTable.counted((path) => counted.push(path.join()));
  const open = action("open", { tallyoPath: { Menu: ["Open"], Header: (name) => ["Go", name] } });
  // There is neither an own path for "Canvas" nor a default one yet, so this run isn't counted.
  actionTable.run(open, "Canvas", undefined);
  actionTable.defaultPath = ({ name }, place) => (place === "Canvas" ? [name, place] : undefined);
  actionTable.run(open, "Canvas", undefined);
  actionTable.run(open, "Menu", "a", { additionalTallyoValue: "first", caller: "App_action" });
  // `count` doesn't run the action. The function under `Header` receives "mail" and returns the
  // path "Go", "mail".
  actionTable.count(open, "Header", { specialTallyoNameForVoid: "mail" });
  actionTable.run(open, "Shortcut", undefined);
  // Of four runs and one count, three are recorded. The run by "Shortcut" is missing because
  // `defaultPath` returns `undefined` for it. The caller follows the path, and the additional
  // value comes last.
  expect(counted).toEqual(["open,Canvas,User_action", "Open,App_action,first", "Go,mail,User_action"]);
  expect(ran).toEqual(["open", "open", "open a", "open"]);
});

test("a notice appears if an action fails, synchronously or later", async () => {
  start();
  // The first function throws inside `run` and reaches its `catch` block; the second returns a
  // promise whose rejection is handled later, which is why the notice is polled for.
  for (const run of [() => JSON.parse("{"), () => Promise.reject(new Error("No room"))]) {
    actionTable.run(action("paste", { label: "Вставить", run }), "Menu");
    await expect.poll(() => toastStore.toasts).toMatchObject([{ feedback: "danger", children: "Вставить" }]);
    // Both failures create a notice with the same content, so one left open would satisfy the
    // second round at once.
    toastStore.close(toastStore.toasts[0]!.id);
  }
});

test("the context menu sorts and joins the groups of all features, and adds late entries", async () => {
  const late = withResolvers<Entry[]>();
  const suggest = action("suggest");
  start(
    { contextMenu: [{ order: 20, entries: [action("cut")] }] },
    { contextMenu: [{ order: 30, entries: [action("merge")], isShown: () => false }] },
    { contextMenu: [{ order: 20, entries: () => [false, action("copy")] }] },
    { contextMenu: [{ order: 10, findEntries: () => late.promise }] },
  );
  // `late` is still pending here, so `open` must not wait for `findEntries`; otherwise the test
  // would hang.
  await contextMenuStore.open({ x: 0, y: 0 });
  const rows = () => rowsOf(joinGroups(contextMenuStore.opened!.groups));
  const names = () => rows().map((items) => items.map(({ itemKey }) => itemKey));
  // The two groups of order 20 form one row, the group that isn't shown is left out, and `false`
  // is skipped.
  expect(names()).toEqual([["cut", "copy"]]);
  late.resolve([actionChoice(suggest, "привет", { label: "привет" })]);
  // The late group has order 10 and moves to the front. Its key consists of the action's name and
  // the option as a string.
  await expect.poll(names).toEqual([["suggest.привет"], ["cut", "copy"]]);
  rows()[0]![0]!.onAction!();
  expect(ran).toEqual(["suggest привет"]);
});

test("menus show the first shortcut of an action in the notation of the operating system", () => {
  const keys = ["Mod+Shift+KeyS", "F12"];
  // The system is passed explicitly, so the result doesn't depend on the machine that runs the
  // test. F12 is ignored as the second shortcut.
  expect([shortcutOf({ keys }, false), shortcutOf({ keys }, true)]).toEqual(["Ctrl+Shift+S", "⌘⇧S"]);
});

test("the focus returns from the toolbar to the document after an edit, but not after other actions", () => {
  start();
  document.body.innerHTML = `<input id="document"><button id="toolbar"></button>`;
  documentFocus.pane = document.getElementById("document")!;
  // Focuses the toolbar before each run, so that the second result can't be left over from the
  // first.
  const focusedAfter = (traits: Partial<Action<any>>) => {
    document.getElementById("toolbar")!.focus();
    actionTable.run(action("chosen", traits), "Toolbar");
    return document.activeElement!.id;
  };
  expect([focusedAfter({ edits: true }), focusedAfter({})]).toEqual(["document", "toolbar"]);
});
