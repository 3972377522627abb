/*
 * Calculates with complex numbers that arrive as text and, unless the result is a plain measure,
 * leave as text in the notation of the locale. The wrappers parse the arguments, return a parse
 * error unchanged, and pass the parts to small functions that know nothing about text. These
 * functions build their results without a suffix, so the wrappers put the imaginary unit of the
 * input back before writing. Overflow and division by zero aren't checked on the way; they surface
 * as non-finite parts in write.
 */
import { separatorsOf } from "@zorvy/formulas";
import { textOfNumber, toText } from "../../values/convert.ts";
import { DIV_ERROR, FormulaError, NUM_ERROR, VALUE_ERROR } from "../../values/FormulaError.ts";
import { isGrid } from "../../values/grids.ts";
import type { Scalar, Value } from "../../values/Value.ts";
import type { CallContext, ContextualImplementation, FunctionGroup } from "../FunctionImplementation.ts";

interface Complex {
  readonly real: number;
  readonly imaginary: number;
  /** "i" or "j", or `undefined` for a number without an imaginary unit. */
  readonly suffix?: string;
}

const complex = (real: number, imaginary: number): Complex => ({ real, imaginary });

function parse(text: string, locale: string): Complex | FormulaError {
  // A string pattern replaces just its first match, so two calls cover both parts: with a decimal
  // comma, "1,5+2,5i" becomes "1.5+2.5i".
  const plain = text.trim().replace(separatorsOf(locale).decimal, ".").replace(separatorsOf(locale).decimal, ".");
  const number = String.raw`(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?`;
  if (new RegExp(`^(?:[+-]?${number})?$`, "i").test(plain)) return complex(Number(plain), 0);
  // The lookahead accepts a real part only if a sign follows, so "4i" is purely imaginary. The
  // sign of an exponent stays with its number: "3-2.5e-1i" splits into 3 and -2.5e-1.
  const parts = new RegExp(`^(?:([+-]?${number})(?=[+-]))?([+-]?)(${number})?([ij])$`, "i").exec(plain);
  if (!parts) return NUM_ERROR;
  // A missing coefficient counts as 1 and is joined to the sign before conversion, so "-i" gives
  // -1.
  const [, real = "0", sign = "", imaginary = "1", suffix] = parts;
  return { real: Number(real), imaginary: Number(sign + imaginary), suffix };
}

function write({ real, imaginary, suffix = "i" }: Complex, locale: string): string | FormulaError {
  // Catches what the calculations let through, such as the NaN of a division by zero or the
  // infinite logarithm of 0.
  if (!Number.isFinite(real) || !Number.isFinite(imaginary)) return NUM_ERROR;
  if (imaginary === 0) return textOfNumber(real, locale);
  // A coefficient of 1 or -1 is left out: 0 and -1 with "j" give "-j".
  const factor = Math.abs(imaginary) === 1 ? (imaginary < 0 ? "-" : "") : textOfNumber(imaginary, locale);
  if (real === 0) return factor + suffix;
  return `${textOfNumber(real, locale)}${imaginary > 0 ? "+" : ""}${factor}${suffix}`;
}

const product = (a: Complex, b: Complex) =>
  complex(a.real * b.real - a.imaginary * b.imaginary, a.real * b.imaginary + a.imaginary * b.real);

/**
 * Multiplies by the conjugate of the divisor, which makes the divisor real. For -238+240i by
 * 10+24i, the product is 3380+8112i and the size 676, which gives 5+12i.
 */
function quotient(a: Complex, b: Complex): Complex {
  const size = b.real ** 2 + b.imaginary ** 2;
  const { real, imaginary } = product(a, complex(b.real, -b.imaginary));
  return complex(real / size, imaginary / size);
}

const sizeOf = (z: Complex) => Math.hypot(z.real, z.imaginary);
const angleOf = (z: Complex) => Math.atan2(z.imaginary, z.real);
const polar = (size: number, angle: number) => complex(size * Math.cos(angle), size * Math.sin(angle));
/**
 * The scale changes the base of the logarithm, and applies to both parts.
 */
const logarithm = (z: Complex, scale = 1) => complex(Math.log(sizeOf(z)) * scale, angleOf(z) * scale);

const ONE = complex(1, 0);
const { cos, cosh, sin, sinh } = Math;
const cosine = ({ real: a, imaginary: b }: Complex) => complex(cos(a) * cosh(b), -sin(a) * sinh(b));
const sine = ({ real: a, imaginary: b }: Complex) => complex(sin(a) * cosh(b), cos(a) * sinh(b));
const hyperbolicCosine = ({ real: a, imaginary: b }: Complex) => complex(cosh(a) * cos(b), sinh(a) * sin(b));
const hyperbolicSine = ({ real: a, imaginary: b }: Complex) => complex(sinh(a) * cos(b), cosh(a) * sin(b));

/** Returns the implementation of a function whose result is a complex number. */
const of =
  (work: (z: Complex, ...others: any[]) => Complex): ContextualImplementation =>
  ({ locale }, text: string, ...others) => {
    const z = parse(text, locale);
    // The suffix comes after the spread so that it wins over the result's own. If it is undefined,
    // write falls back to "i".
    return z instanceof FormulaError ? z : write({ ...work(z, ...others), suffix: z.suffix }, locale);
  };

const measure =
  (work: (z: Complex) => Value): ContextualImplementation =>
  ({ locale }, text: string) => {
    const z = parse(text, locale);
    return z instanceof FormulaError ? z : work(z);
  };

/**
 * Returns the implementation of a function that combines all complex numbers among its arguments, which must use the
 * same imaginary unit.
 */
const joined =
  (work: (a: Complex, b: Complex) => Complex): ContextualImplementation =>
  (context, ...values: Value[]) => {
    const numbers = complexNumbersIn(context, values);
    if (numbers instanceof FormulaError) return numbers;
    // Numbers without a suffix add nothing to the set, so real ones combine with either unit:
    // "3+4i", "-3" and 5 add up to "5+4i".
    const suffixes = new Set(numbers.flatMap(({ suffix }) => suffix ?? []));
    if (suffixes.size > 1) return VALUE_ERROR;
    const [suffix] = suffixes;
    // The fold starts with the first number, so order matters for differences and quotients, and a
    // single number stays as it is. Without an initial value, reduce would throw for an empty
    // list, hence the 0.
    return numbers.length ? write({ ...numbers.reduce(work), suffix }, context.locale) : 0;
  };

function complexNumbersIn(context: CallContext, values: readonly Value[]): Complex[] | FormulaError {
  const numbers: Complex[] = [];
  let error: FormulaError | undefined;
  const take = (value: Scalar) => {
    // Plain numbers take the way through text too, so that parse is the only reader.
    const text = toText(value, context);
    const number = text instanceof FormulaError ? text : parse(text, context.locale);
    if (number instanceof FormulaError) error = number;
    else numbers.push(number);
    return error !== undefined;
  };
  for (const value of values) {
    if (isGrid(value)) value.walk(take);
    else take(value as Scalar);
    if (error) return error;
  }
  return numbers;
}

export const complexNumberFunctions: FunctionGroup = {
  contextual: {
    // An empty suffix is accepted and means "i"; capital letters are refused.
    COMPLEX: ({ locale }, real: number, imaginary: number, suffix = "") =>
      /^[ij]?$/.test(suffix) ? write({ real, imaginary, suffix: suffix || "i" }, locale) : VALUE_ERROR,
    IMABS: measure(sizeOf),
    IMAGINARY: measure(({ imaginary }) => imaginary),
    IMARGUMENT: measure((z) => (sizeOf(z) === 0 ? DIV_ERROR : angleOf(z))),
    IMCONJUGATE: of((z) => complex(z.real, -z.imaginary)),
    IMCOS: of(cosine),
    IMCOSH: of(hyperbolicCosine),
    IMCOT: of((z) => quotient(cosine(z), sine(z))),
    IMCSC: of((z) => quotient(ONE, sine(z))),
    IMCSCH: of((z) => quotient(ONE, hyperbolicSine(z))),
    IMDIV: joined(quotient),
    IMEXP: of((z) => polar(Math.exp(z.real), z.imaginary)),
    IMLN: of((z) => logarithm(z)),
    IMLOG10: of((z) => logarithm(z, Math.LOG10E)),
    IMLOG2: of((z) => logarithm(z, Math.LOG2E)),
    IMPOWER: of((z, power: number) => {
      // Zero to a negative power takes the polar form, where its infinite size makes write return
      // NUM_ERROR.
      return sizeOf(z) === 0 && power > 0 ? z : polar(sizeOf(z) ** power, angleOf(z) * power);
    }),
    IMPRODUCT: joined(product),
    IMREAL: measure(({ real }) => real),
    IMSEC: of((z) => quotient(ONE, cosine(z))),
    IMSECH: of((z) => quotient(ONE, hyperbolicCosine(z))),
    IMSIN: of(sine),
    IMSINH: of(hyperbolicSine),
    IMSQRT: of((z) => polar(Math.sqrt(sizeOf(z)), angleOf(z) / 2)),
    IMSUB: joined((a, b) => complex(a.real - b.real, a.imaginary - b.imaginary)),
    IMSUM: joined((a, b) => complex(a.real + b.real, a.imaginary + b.imaginary)),
    IMTAN: of((z) => quotient(sine(z), cosine(z))),
  },
};
