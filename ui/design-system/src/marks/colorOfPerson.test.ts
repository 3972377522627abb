/*
 * Tests how a person's number or name leads to a colour.
 */
import { expect, test } from "vitest";
import { colorOfPerson } from "./colorOfPerson.ts";

test("people have the same colours in every window, and different ones while there are enough", () => {
  const colors = [..."abcdefg"];
  const colorsOf = (people: readonly (string | number)[]) => {
    const found = new Map<string | number, string>();
    for (const person of people) found.set(person, colorOfPerson(person, colors, found.values()));
    return found;
  };
  expect(colorsOf(["Анна", "Борис", "Мария"])).toEqual(colorsOf(["Мария", "Борис", "Анна"]));
  // -1, 8 and 1 all start at index 1 of the seven colours, so two of them must move on.
  expect(new Set(colorsOf([-1, 8, 1, "Анна", "Иван", "Пётр", "Борис"]).values()).size).toBe(colors.length);
  expect(colors).toContain(colorOfPerson("Вера", colors, colors));
});
