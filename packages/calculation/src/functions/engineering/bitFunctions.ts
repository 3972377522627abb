/*
 * Works on the bits of whole numbers from 0 to LIMIT - 1, with NUM_ERROR for numbers or shifted
 * results outside this range; two plain comparisons follow.
 */
import { NUM_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

/** The functions for bits support 48-bit numbers. */
const LIMIT = 2 ** 48;
const isWhole = (number: number) => Number.isInteger(number) && number >= 0 && number < LIMIT;

/**
 * BigInt is needed because the bit operators cut plain numbers to 32 bits.
 */
const bitwise = (work: (first: bigint, second: bigint) => bigint) => (first: number, second: number) =>
  isWhole(first) && isWhole(second) ? Number(work(BigInt(first), BigInt(second))) : NUM_ERROR;

function shiftLeft(number: number, shift: number) {
  const steps = Math.trunc(shift);
  // A negative shift divides, and rounding down drops the bits moved out: 13 shifted by -2 gives
  // 3.25, so 3.
  const shifted = Math.floor(number * 2 ** steps);
  return isWhole(number) && Math.abs(steps) <= 53 && shifted < LIMIT ? shifted : NUM_ERROR;
}

export const bitFunctions: FunctionGroup = {
  plain: {
    BITAND: bitwise((first, second) => first & second),
    BITLSHIFT: shiftLeft,
    BITOR: bitwise((first, second) => first | second),
    BITRSHIFT: (number: number, shift: number) => shiftLeft(number, -shift),
    BITXOR: bitwise((first, second) => first ^ second),
    DELTA: (first: number, second = 0) => (first === second ? 1 : 0),
    GESTEP: (number: number, step = 0) => (number >= step ? 1 : 0),
  },
};
