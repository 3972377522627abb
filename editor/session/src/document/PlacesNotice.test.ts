/*
 * Lets two notices compete for the screen and reads the titles in the toast store after each step:
 * news brings a notice to the front together with its earlier places, and closing it brings back
 * the other.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { event, service } from "@zorvy/signals";
import { afterEach, expect, it } from "vitest";
import { PlacesNotice } from "./PlacesNotice.ts";

// Toasts live in a shared store, so the services are destroyed before another test can meet them.
afterEach(() => service.destroy());

it("shows one of several notices at a time, that with the latest news first, and then the others", () => {
  const manager = { news: { merged: event() }, onEvent: event() } as unknown as EventCommandManager;
  const [replaced, moved] = ["replaced", "moved"].map(
    (id) =>
      new PlacesNotice<string>(manager, { id, describe: (places) => ({ title: places.join() }), holds: () => true }),
  );
  const shown = () => toastStore.shown.map(({ title }) => title);
  replaced!.tell(["a"]);
  moved!.tell(["b"]);
  expect(shown()).toEqual(["b"]);
  replaced!.tell(["c"]);
  expect(shown()).toEqual(["a,c"]);
  toastStore.close("replaced");
  expect(shown()).toEqual(["b"]);
});
