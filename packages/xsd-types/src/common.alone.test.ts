import { expect, it } from "vitest";
import { typeNames } from "./types/declarations.ts";
import { get } from "./types/table.ts";
import "./text.ts";

it("declares every type that an element is of", () => {
  const types = typeNames();
  for (const type of types) {
    for (const { target } of [...get(type).properties.values(), ...get(type).children.values()]) get(target);
  }
  expect(types.length).toBeGreaterThan(900);
});

it("numbers a group that stands in a choice from the place of the choice", () => {
  const { properties, children } = get("c:CT_DLbls");
  const orders = ["delete", "numFmt", "spPr", "showVal", "leaderLines", "extLst"].map(
    (key) => properties.get(key)!.order,
  );
  expect(children.get("dLbl")!.order).toBe(0);
  expect(orders).toEqual([1, 1, 2, 6, 13, 14]);
  expect(get("c:CT_ValAx").properties.get("crossBetween")!.order).toBe(15);
});

it("tells the VML attributes and elements of one name apart", () => {
  expect([...get("v:CT_ImageData").attributes.keys()].filter((key) => /id$|href$/.test(key))).toEqual(
    expect.arrayContaining(["id", "r:id", "o:href", "r:href"]),
  );
  const defaults = get("o:CT_ShapeDefaults");
  expect([defaults.attributes.has("fill"), defaults.properties.has("v:fill")]).toEqual([true, true]);
});

it("types what a frame shows only where it is a picture or a chart", () => {
  const { properties, children } = get("a:CT_GraphicalObjectData");
  expect([...properties.values()].map((field) => [field.key, field.target])).toEqual([
    ["pic", "pic:CT_Picture"],
    ["chart", "c:CT_RelId"],
  ]);
  expect([...children.keys()]).toEqual(["?"]);
});
