/*
 * Rounds down, so -2.5 gives -3, or returns a number's sign.
 */
import type { FunctionFamily } from "./FunctionBody.ts";

export const rounding: FunctionFamily = {
  plain: {
    INT: (number: number) => Math.floor(number),
    SIGN: (number: number) => Math.sign(number),
  },
};
