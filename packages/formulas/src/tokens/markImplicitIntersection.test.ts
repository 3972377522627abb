/*
 * Checks where `markImplicitIntersection` puts an "@" and where it returns `undefined`; the
 * callback decides how defined names count.
 */
import { expect, it } from "vitest";
import { markImplicitIntersection } from "./markImplicitIntersection.ts";

it.each([
  ["A:A*2", "@A:A*2"],
  ["A1:A3", "@A1:A3"],
  ["SUM(A1:A3*2,B1:B3)+(C1:C3)", "SUM(@A1:A3*2,B1:B3)+(@C1:C3)"],
  ["VLOOKUP(A:A,B:C,2)&Prices", "VLOOKUP(@A:A,B:C,2)&@Prices"],
  ["IF(A1:A3>0,B1:B3)", "IF(@A1:A3>0,@B1:B3)"],
  ["T[Q1]*T[[#This Row],[Q2]]+T[[#Totals],[Q2]]", "@T[Q1]*T[[#This Row],[Q2]]+T[[#Totals],[Q2]]"],
  ["SUMIFS(A:A,B:B,C:C)", "SUMIFS(A:A,B:B,@C:C)"],
])('an "@" is added in %s', (formula, marked) => {
  // No name is a single cell here, so `Prices` is marked.
  expect(markImplicitIntersection(formula, () => false)).toBe(marked);
});

it.each([
  "SUM(A1:A3)",
  "SUMPRODUCT(LEN(A1:A3)*(B1:B3>0))",
  "A1+Total",
  "INDEX(A:A,3)",
  "@A:A*2",
  "SUM(A1:INDEX(B:B,2))",
  "SUM(IF(TRUE,A1:A3))",
])('no "@" is added in %s', (formula) => {
  // Every name is a single cell here, so `Total` stays unmarked.
  expect(markImplicitIntersection(formula, () => true)).toBeUndefined();
});
