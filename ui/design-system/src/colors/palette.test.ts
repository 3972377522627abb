/*
 * The expected names are Russian, so the tests depend on the locale that the messages use by
 * default.
 */
import { expect, it } from "vitest";
import { colorName } from "./palette.ts";

it.each([
  ["#000000", "Чёрный"],
  ["#FFFFFF", "Белый"],
  ["#404040", "Тёмно-серый #404040"],
  ["#A50021", "Бордовый #A50021"],
  ["#F3DADF", "Бледно-розовый #F3DADF"],
  ["#1B3078", "Очень тёмный синий #1B3078"],
  ["#123456", "#123456"],
])("%s is called %s", (color, name) => expect(colorName(color)).toBe(name));
