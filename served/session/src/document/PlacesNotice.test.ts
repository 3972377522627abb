/*
 * Follows two notices that share the toast store through news, closing and folding, and checks
 * after each step which one is visible and which places it names.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { event, service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { PlacesNotice } from "./PlacesNotice.ts";

afterEach(() => service.destroy());

it("shows one of several notices at a time, that with the latest news first, and then the others", () => {
  // `PlacesNotice` uses the manager only in `follow`, which isn't called here, so two bare events
  // suffice.
  const manager = { news: { merged: event() }, onEvent: event() } as unknown as EventCommandManager;
  let said = "";
  const [replaced, moved] = ["replaced", "moved"].map(
    (id) =>
      new PlacesNotice<string>(manager, {
        id,
        describe: (places) => ({ title: places.join(), children: said }),
        holds: () => true,
      }),
  );
  const shown = () => toastStore.shown.map(({ title }) => title);
  replaced!.tell(["a"]);
  moved!.tell(["b"]);
  expect(shown()).toEqual(["b"]);
  replaced!.tell(["c"]);
  // The notice was still in the store, so "a" is kept and "c" is added.
  expect(shown()).toEqual(["a,c"]);
  toastStore.close("replaced");
  expect(shown()).toEqual(["b"]);
  // Who has read it isn't disturbed by anything but news.
  toastStore.fold(true);
  said = "else";
  // Without new places only the changed `children` cause an update, and the notice stays folded.
  moved!.tell([]);
  expect(toastStore.toasts.map(({ children }) => children)).toEqual(["else"]);
  expect(shown()).toEqual([]);
  moved!.tell(["d"]);
  expect(shown()).toEqual(["b,d"]);
});
