/*
 * Runs whole formulas through calculate: the first table expects exact values or the text of an
 * error, the second one compares approximations.
 */
import { expect, it } from "vitest";
import { calculate } from "../../testing/calculate.ts";

it.each<[string, unknown]>([
  ["BITXOR(5,3)", 6],
  ["BITLSHIFT(1,48)", "#NUM!"],
  ["BITRSHIFT(13,2)", 3],
  ["BITAND(1.5,1)", "#NUM!"],
  ['COMPLEX(0,-1,"j")', "-j"],
  ['IMAGINARY("3-2.5e-1i")', -0.25],
  ['IMSUM("3+4i","-3",5)', "5+4i"],
  ['IMSUM("i","j")', "#VALUE!"],
  ['IMDIV("-238+240i","10+24i")', "5+12i"],
  ['IMSQRT("1+i")', "1.09868411346781+0.455089860562227i"],
  ['IMREAL("3+4")', "#NUM!"],
  ['CONVERT(68,"F","C")', 20],
  ['CONVERT(1,"km2","m^2")', 1_000_000],
  ['CONVERT(2,"Mibyte","kbit")', 16_777.216],
  ['CONVERT(1,"ft","sec")', "#N/A"],
])("%s returns the right value", (formula, result) => expect(calculate(`=${formula}`)).toEqual(result));

it.each<[string, number]>([
  ["BESSELJ(1.9,2)", 0.32992572769],
  ["BESSELJ(5,100)", 6.2677893955e-119],
  ["BESSELY(2.5,1)", 0.14591813797],
  ["BESSELI(100,5)", 9.470093873e41],
  ["BESSELK(1.5,1)", 0.2773878005],
  ["ERF(1,2)", 0.1526214721],
])("%s is exact to ten digits", (formula, result) => {
  // Dividing by the expected value makes the tolerance relative. An absolute comparison to nine
  // digits would accept 0 for a result like 6.27e-119.
  expect((calculate(`=${formula}`) as number) / result).toBeCloseTo(1, 9);
});
