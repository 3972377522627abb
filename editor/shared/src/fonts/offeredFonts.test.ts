/*
 * Checks which families are offered, with licences and availability faked for every name.
 */
import { fontRegistry } from "@zorvy/graphics";
import { expect, test, vi } from "vitest";
import { offeredFonts } from "./offeredFonts.ts";

test("free fonts that no package carries are offered where the user has them, all others always", () => {
  vi.spyOn(fontRegistry, "getFont").mockImplementation((name) => {
    const license = name === "Arial" ? "commercial" : "free";
    const isAvailable = name === "Liberation Mono";
    return { name, meta: { name, license, fallback: "serif" }, isAvailable, stretch: 1 };
  });
  // The list is kept after the first call, so the fake must be in place before it.
  expect(offeredFonts()).toEqual(["Arial", "Liberation Mono"]);
});
