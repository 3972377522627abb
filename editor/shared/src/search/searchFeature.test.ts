// @vitest-environment happy-dom
import { withResolvers } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { frameStore } from "../frame/FrameStore.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { searchBarStore } from "./SearchBarStore.ts";
import { searchFeature } from "./searchFeature.ts";

test("keeps what is typed behind its key out of the document, also before the bar has loaded", async () => {
  vi.spyOn(frameStore, "show").mockResolvedValue();
  const bar = withResolvers<{ SearchBar: () => null; go: () => void }>();
  const find = searchFeature(() => bar.promise).actions!.find(({ name }) => name === "find")!;
  const opening = find.run!({} as never, {} as never);
  expect([searchBarStore.isOpen, documentFocus.isHeld]).toEqual([false, true]);
  bar.resolve({ SearchBar: () => null, go() {} });
  await opening;
  expect([searchBarStore.isOpen, documentFocus.isHeld]).toEqual([true, false]);
});
