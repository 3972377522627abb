/*
 * Replays focus reports of two windows in different orders and checks both what each `update`
 * returns and which window `KeyboardFocus` names at the end.
 */
import { expect, test } from "vitest";
import type { Window } from "../window/Window.ts";
import { KeyboardFocus } from "./KeyboardFocus.ts";

/**
 * Windows are compared by identity, so two distinct empty objects are enough.
 */
const windows: Record<string, Window> = { list: {} as Window, text: {} as Window };
const nameOf = (wanted: Window | null | undefined) =>
  Object.entries(windows).find(([, window]) => window === wanted)?.[0] ?? "none";

test.each([
  { when: "the next window reports first", told: "list+ text+ list-", heard: "list text none", focused: "text" },
  { when: "the previous window reports first", told: "list+ list- text+", heard: "list none text", focused: "text" },
  { when: "the previous window reports late", told: "list+ text+ text-", heard: "list text list", focused: "list" },
  { when: "another program has the focus", told: "text+ text-", heard: "text none", focused: "none" },
])("the focused window is known if $when", ({ told, heard, focused }) => {
  const focus = new KeyboardFocus();
  // The sign at the end is the report, the rest names the window: `text-` becomes
  // `update(windows.text, false)`.
  const hear = (words: string) => focus.update(windows[words.slice(0, -1)]!, words.endsWith("+"));
  expect(told.split(" ").map(hear).map(nameOf).join(" ")).toBe(heard);
  expect(nameOf(focus.window)).toBe(focused);
});
