/*
 * Checks the loaded type tables by looking types up in them. typeNames lists the types, and get
 * returns the fields of one type in three maps: attributes, single child elements as properties,
 * and the repeatable or undescribed ones as children. text.ts is imported only for its effect of
 * loading the tables, without which there would be no types to look up. The tests only read the
 * tables, so they don't depend on each other's order.
 */
import { expect, it } from "vitest";
import { typeNames } from "./types/declarations.ts";
import { get } from "./types/table.ts";
import "./text.ts";

it("declares the types of all elements", () => {
  // Groups such as "c:$label" aren't in this list, so they are checked only through the types that
  // include them.
  const types = typeNames();
  for (const type of types) {
    // The lookup itself is the check: a field whose target can't be found fails the test because
    // get throws, not through an expect.
    for (const { target } of [...get(type).properties.values(), ...get(type).children.values()]) get(target);
  }
  // Without a lower bound, the loop above would also pass if no table had been loaded.
  expect(types.length).toBeGreaterThan(900);
});

it("numbers the fields of a group in a choice from the position of the choice", () => {
  const { properties, children } = get("c:CT_DLbls");
  // One key for each interesting step: both branches of the choice, a nested group, and the fields
  // that follow the group.
  const orders = ["delete", "numFmt", "spPr", "showVal", "leaderLines", "extLst"].map(
    (key) => properties.get(key)!.order,
  );
  // dLbl may repeat, so it is found in children and not in properties.
  expect(children.get("dLbl")!.order).toBe(0);
  // The choice is at 1, so delete and numFmt, the first field of the other branch, both get 1.
  // From there $label counts on: spPr 2, txPr 3, dLblPos 4, showLegendKey 5, showVal 6, up to
  // separator 11. Then come showLeaderLines 12, leaderLines 13 and extLst 14.
  expect(orders).toEqual([1, 1, 2, 6, 13, 14]);
  // The included $axis group takes 0 to 13 and the choice of crosses or crossesAt takes 14, so the
  // type's own fields start at 15.
  expect(get("c:CT_ValAx").properties.get("crossBetween")!.order).toBe(15);
});

it("distinguishes VML attributes and elements with the same name", () => {
  // The keys keep their prefix, so "id" and "r:id" are two entries and neither replaces the other.
  // Further matching keys are allowed.
  expect([...get("v:CT_ImageData").attributes.keys()].filter((key) => /id$|href$/.test(key))).toEqual(
    expect.arrayContaining(["id", "r:id", "o:href", "r:href"]),
  );
  const defaults = get("o:CT_ShapeDefaults");
  // An element has one member for each attribute and each single child, so the child needs the
  // qualified key "v:fill" to stay apart from the attribute "fill".
  expect([defaults.attributes.has("fill"), defaults.properties.has("v:fill")]).toEqual([true, true]);
});

it("has types only for pictures and charts in a frame", () => {
  const { properties, children } = get("a:CT_GraphicalObjectData");
  // The comparison is exact and in order, so another typed field in this table fails the test.
  expect([...properties.values()].map((field) => [field.key, field.target])).toEqual([
    ["pic", "pic:CT_Picture"],
    ["chart", "c:CT_RelId"],
  ]);
  // "?" is the key of the field for child elements that have no field of their own.
  expect([...children.keys()]).toEqual(["?"]);
});
