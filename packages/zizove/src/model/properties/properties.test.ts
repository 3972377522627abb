/*
 * Checks how formatting records are created from plain data, which values they derive from it and
 * what a snapshot gives back. The derived values are normalised for display, while the snapshot
 * keeps the data as it was read, so the tests look at both.
 */
import { expect, it } from "vitest";
import { BorderSet } from "./BorderSet.ts";
import { BorderStyle } from "./BorderStyle.ts";
import { Color } from "./Color.ts";
import { Font } from "./Font.ts";
import { BorderStyleIdentity, PageBorderStyleIdentity } from "./identities.ts";
import { PageBorderStyle } from "./PageBorderStyle.ts";
import { ShadingStyle } from "./ShadingStyle.ts";
import { TableNodeLook } from "./TableNodeLook.ts";

it("a property record keeps data without a member as unsupported", () => {
  // With "nil" the border counts as empty even though it has a colour. The short "f00" is expanded
  // only in `value`, and the snapshot neither expands it nor contains the default `sz` of 0.
  const border = BorderStyle.from({ _typeName: "BorderStyle", val: "nil", color: "f00", "w16:x": "1" });
  expect([border.isEmpty, border.sz, border.value]).toEqual([true, 0, "#FF0000"]);
  expect(border.snap()).toEqual({
    _typeName: "BorderStyle",
    val: "nil",
    color: "f00",
    unsupported: { "w16:x": "1" },
  });
  // An empty `hAnsi` doesn't count as a font name, so `ascii` is used.
  expect(Font.from({ _typeName: "Font", hAnsi: "", ascii: "Arial" }).value).toBe("Arial");
  expect(ShadingStyle.from({ _typeName: "ShadingStyle", fill: "ff0", color: "auto" }).value).toBe("#FFFF00");
});

it.each([
  ["clear", "#FFFF00"],
  ["solid", "#FF0000"],
  ["pct20", "#FFCC00"],
  ["thinDiagStripe", "#FFAA00"],
])("a background with the pattern %s is displayed as a single colour", (val, displayed) => {
  // A pattern mixes `color` into `fill`. With "pct20", a fifth of the red covers the yellow, so
  // green falls from 255 to 204, which is CC. The stripes count as a third: 170, or AA.
  expect(ShadingStyle.from({ _typeName: "ShadingStyle", val, fill: "ffff00", color: "ff0000" }).displayedColor).toBe(
    displayed,
  );
});

it("a border set creates borders from plain data, and keeps border nodes of derived classes", () => {
  class Borders extends BorderSet {
    static override _typeName = "TestBorders";
  }
  // The data has no `_typeName`, so the field determines the class of the new node.
  const borders = new Borders().update({ left: { val: "double" } });
  expect([borders.left instanceof BorderStyle, borders.left?.base]).toEqual([true, borders]);
  const art = new PageBorderStyle();
  borders.right = art;
  expect([borders.right, art.imageRef]).toEqual([art, undefined]);
  expect([BorderStyleIdentity, PageBorderStyleIdentity].map(({ is }) => is(art))).toEqual([false, true]);
  // Data that names another type is rejected before the field changes, so `top` stays unset.
  expect(() => borders.update({ top: { _typeName: "Color" } })).toThrow("Not matched typeNames");
  expect(borders.top).toBeUndefined();
  expect(new Color().value).toBeUndefined();
});

it.each([
  [{ val: "04A0" }, "04A0", 1989],
  [{ val: "0000", firstRow: true }, "0020", 0x3f1],
  [{}, "0600", 0],
])("the displayed parts of a table style are read from %j", (data, digits, mask) => {
  const formatting = TableNodeLook.from(data);
  expect([formatting.val, formatting.value]).toEqual([digits, mask]);
  // The snapshot has to lead to the same mask again, also where the digits were derived from a
  // flag such as `firstRow`.
  expect(TableNodeLook.from(formatting.snap()!).value).toBe(mask);
});
