/*
 * Checks the filter of the font list with a fake registry, so the result doesn't depend on the
 * fonts of the machine.
 */
import { fontRegistry } from "@zorvy/graphics";
import { expect, test, vi } from "vitest";
import { listAvailableFonts } from "./listAvailableFonts.ts";

test("the font list contains free fonts without a bundled file only if they are installed, and all other fonts always", () => {
  vi.spyOn(fontRegistry, "getFont").mockImplementation((name) => {
    const license = name === "Arial" ? "commercial" : "free";
    const isAvailable = name === "Liberation Mono";
    return { name, meta: { name, license, fallback: "serif" }, isAvailable, stretch: 1 };
  });
  // Arial stays although it isn't available, because it isn't free.
  expect(listAvailableFonts()).toEqual(["Arial", "Liberation Mono"]);
});
