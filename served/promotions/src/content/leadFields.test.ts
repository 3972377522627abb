/*
 * Checks the text rules of form fields, where the condition picks the rule and an unknown one
 * accepts what was typed.
 */
import { expect, test } from "vitest";
import { filterInput, getValidationError } from "./leadFields.ts";

// The phone rows sit just outside the limits of 7 to 15 digits, with 6 and 16.
test.each([
  ["TELEPHONE", "+7 (900) 123-45-67", true],
  ["TELEPHONE", "123456", false],
  ["TELEPHONE", "1234567890123456", false],
  ["E_MAIL", "anna@example.com", true],
  ["E_MAIL", "anna@example", false],
  ["E_MAIL", "anna @example.com", false],
  ["NAME", "Анна Мария", true],
  ["NAME", "Ю", false],
  ["NAME", "Анна ", false],
  ["constructor", "anything", true],
  ["E_MAIL", "", true],
])("for a field %s, the validity of “%s” is %s", (condition, text, isValid) => {
  expect(getValidationError(text, condition) === undefined).toBe(isValid);
});

// Spaces are allowed in a phone number, so "тел. +7" loses four characters and keeps its leading
// space.
test("characters that a field doesn't allow are removed", () => {
  expect(filterInput("тел. +7 (900) 1-2", "TELEPHONE")).toBe(" +7 (900) 1-2");
  expect(filterInput("Анна 2", "NAME")).toBe("Анна ");
  expect(filterInput("Комната 2", undefined)).toBe("Комната 2");
});
