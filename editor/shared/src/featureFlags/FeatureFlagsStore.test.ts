// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { FeatureFlagsStore } from "./FeatureFlagsStore.ts";

// The address gives A to D and the storage A and E, so five flags are on at the start.
test("without a main process, an editor joins the feature flags of its address and the storage, and follows changes of both", () => {
  history.replaceState(null, "", "?ff=A,B;C&ff=%20D");
  localStorage.setItem("ff", ",,A,E,");
  const flags = new FeatureFlagsStore();
  const changes: number[] = [];
  flags.onFlagsChange(({ flagSet }) => changes.push(flagSet.size));
  flags.runInit();
  const on = () => [...flags.flagSet].sort().join("");
  expect([on(), flags.needRefresh]).toEqual(["ABCDE", false]);

  // "A" leaves the storage but stays on through the address, " F, " is stored as "F", and " ;" is
  // empty without its separators and does nothing.
  for (const flag of ["A", " F, ", " ;"]) flags.toggleFlag(flag);
  expect([on(), localStorage.getItem("ff"), flags.needRefresh]).toEqual(["ABCDEF", "E,F", true]);

  localStorage.removeItem("ff");
  dispatchEvent(new Event("storage"));
  expect(on()).toBe("ABCD");
  history.replaceState(null, "", "?ff=G");
  dispatchEvent(new Event("changestate"));
  // The three sizes come from the start and the two outside changes; toggling doesn't fire the
  // event.
  expect([on(), changes]).toEqual(["G", [5, 4, 1]]);
});

test("the list of feature flags begins with those that this build supports", () => {
  history.replaceState(null, "", "?ff=A-1.new,__A-1.own");
  localStorage.clear();
  const flags = new FeatureFlagsStore();
  flags.runInit();
  // Support needs the exact name: "A-1.new_more" doesn't cover "A-1.new", which therefore comes
  // last.
  flags.addAvailableFlags(["A-1.new_more", "__A-1.own"]);
  expect(flags.flagList.at(-1)).toBe("A-1.new");
  expect([flags.isUnsupported("A-1.new"), flags.isUnsupported("__A-1.own")]).toEqual([true, false]);
});
