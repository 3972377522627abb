// @vitest-environment happy-dom
import { withResolvers } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { frameStore } from "../frame/FrameStore.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { searchBarStore } from "./SearchBarStore.ts";
import { searchFeature } from "./searchFeature.ts";

test.each(["find", "findNext"])("text typed after %s is held back while the search bar is loading", async (name) => {
  // The store is shared by both cases, and `findNext` skips the opening and its hold on input if
  // the bar is already open.
  searchBarStore.close();
  vi.spyOn(frameStore, "show").mockResolvedValue();
  vi.spyOn(documentFocus, "hasFocus", "get").mockReturnValue(true);
  const bar = withResolvers<{ SearchBar: () => null; goToMatch: () => void }>();
  const action = searchFeature(() => bar.promise).actions!.find((other) => other.name === name)!;
  const opening = action.run!({} as never, {} as never);
  // The import is still pending here: keys must already be held, although the bar opens only after
  // it.
  expect([searchBarStore.isOpen, documentFocus.isInputHeld]).toEqual([false, true]);
  bar.resolve({ SearchBar: () => null, goToMatch() {} });
  await opening;
  expect([searchBarStore.isOpen, documentFocus.isInputHeld]).toEqual([true, false]);
});

test("closing the search bar returns the focus to the comment that is being written, unless the user has moved to the document", () => {
  // The mocked `hasFocus` would make `close` forget the comment field.
  vi.restoreAllMocks();
  document.body.innerHTML = `<main tabindex="0"></main><textarea></textarea><search><input></search>`;
  const [pane, comment, field] = ["main", "textarea", "input"].map(
    (name) => document.querySelector<HTMLElement>(name)!,
  );
  documentFocus.pane = pane;
  const endsAt = (...places: (HTMLElement | undefined)[]) => {
    // This must come before `open`, which remembers the focused element only if it is a text area
    // outside the document.
    places[0]!.focus();
    searchBarStore.open();
    for (const place of places.slice(1)) place!.focus();
    searchBarStore.close();
    return document.activeElement;
  };
  // Moving to the pane drops the remembered comment, and opening from the pane remembers none.
  expect([endsAt(comment, field), endsAt(comment, field, pane), endsAt(pane, field)]).toEqual([comment, pane, pane]);
});
