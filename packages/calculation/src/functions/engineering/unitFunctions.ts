/*
 * Converts a number by multiplying it by the factor of its unit and dividing it by the factor of
 * the target unit. Both factors are relative to the first unit of a group in KINDS, so they can be
 * combined only if the units come from the same group. Temperatures are tried before that, because
 * their scales also differ in their zero points. Names that aren't listed as they stand are split
 * into a prefix and a unit.
 */
import { NA_ERROR } from "../../values/FormulaError.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";

type Factors = Readonly<Record<string, number>>;

/**
 * Lengths are in metres, and the areas and volumes derived from them in square and cubic metres,
 * to match the first units of their groups.
 */
const INCH = 0.0254;
const FOOT = 12 * INCH;
const YARD = 3 * FOOT;
const MILE = 1760 * YARD;
/**
 * Slightly longer than MILE: about 1609.347 instead of 1609.344.
 */
const SURVEY_MILE = (5280 * 1200) / 3937;
const NAUTICAL_MILE = 1852;
const POINT = INCH / 72;
const LIGHT_YEAR = 9.4607304725808e15;
/**
 * In grams, the first unit of its group. Formulas for force, pressure, energy and power therefore
 * divide it by 1000 to get kilograms.
 */
const POUND = 453.59237;
const GRAVITY = 9.80665;
const GALLON = 231 * INCH ** 3;
const BRITISH_GALLON = 0.00454609;

/**
 * The size of each unit, relative to the first one of its group. Units with "*" support metric prefixes; the asterisk
 * isn't part of their name.
 */
const KINDS: readonly Factors[] = [
  {
    "g*": 1,
    sg: ((POUND / 1000) * GRAVITY * 1000) / FOOT,
    lbm: POUND,
    "u*": 1.660538782e-24,
    ozm: POUND / 16,
    grain: POUND / 7000,
    cwt: 100 * POUND,
    shweight: 100 * POUND,
    uk_cwt: 112 * POUND,
    lcwt: 112 * POUND,
    hweight: 112 * POUND,
    stone: 14 * POUND,
    ton: 2000 * POUND,
    uk_ton: 2240 * POUND,
    LTON: 2240 * POUND,
    brton: 2240 * POUND,
  },
  {
    "m*": 1,
    mi: MILE,
    Nmi: NAUTICAL_MILE,
    in: INCH,
    ft: FOOT,
    yd: YARD,
    "ang*": 1e-10,
    ell: 45 * INCH,
    "ly*": LIGHT_YEAR,
    "parsec*": 3.08567758128155e16,
    "pc*": 3.08567758128155e16,
    Picapt: POINT,
    Pica: POINT,
    pica: 12 * POINT,
    survey_mi: SURVEY_MILE,
  },
  { "sec*": 1, "s*": 1, mn: 60, min: 60, hr: 3600, day: 86_400, d: 86_400, yr: 31_557_600 },
  {
    "Pa*": 1,
    "p*": 1,
    "atm*": 101_325,
    "at*": 101_325,
    "mmHg*": 133.322,
    psi: ((POUND / 1000) * GRAVITY) / INCH ** 2,
    Torr: 101_325 / 760,
  },
  { "N*": 1, "dyn*": 1e-5, "dy*": 1e-5, lbf: (POUND / 1000) * GRAVITY, "pond*": GRAVITY / 1000 },
  {
    "J*": 1,
    "e*": 1e-7,
    "c*": 4.184,
    "cal*": 4.1868,
    "eV*": 1.602176487e-19,
    "ev*": 1.602176487e-19,
    HPh: 550 * 3600 * FOOT * (POUND / 1000) * GRAVITY,
    hh: 550 * 3600 * FOOT * (POUND / 1000) * GRAVITY,
    "Wh*": 3600,
    "wh*": 3600,
    flb: FOOT * (POUND / 1000) * GRAVITY,
    BTU: 1055.05585262,
    btu: 1055.05585262,
  },
  {
    "W*": 1,
    "w*": 1,
    HP: 550 * FOOT * (POUND / 1000) * GRAVITY,
    h: 550 * FOOT * (POUND / 1000) * GRAVITY,
    PS: 75 * GRAVITY,
  },
  { "T*": 1, "ga*": 1e-4 },
  {
    "m3*": 1,
    "m^3*": 1,
    tsp: GALLON / 768,
    tspm: 5e-6,
    tbs: GALLON / 256,
    oz: GALLON / 128,
    cup: GALLON / 16,
    pt: GALLON / 8,
    us_pt: GALLON / 8,
    uk_pt: BRITISH_GALLON / 8,
    qt: GALLON / 4,
    uk_qt: BRITISH_GALLON / 4,
    gal: GALLON,
    uk_gal: BRITISH_GALLON,
    "l*": 0.001,
    "L*": 0.001,
    "lt*": 0.001,
    barrel: 42 * GALLON,
    bushel: 2150.42 * INCH ** 3,
    MTON: 40 * FOOT ** 3,
    regton: 100 * FOOT ** 3,
    GRT: 100 * FOOT ** 3,
    ...toPower(3),
  },
  {
    "m2*": 1,
    "m^2*": 1,
    uk_acre: 4840 * YARD ** 2,
    us_acre: SURVEY_MILE ** 2 / 640,
    "ar*": 100,
    ha: 10_000,
    Morgen: 2500,
    ...toPower(2),
  },
  { "bit*": 1, "byte*": 8 },
  {
    "m/s*": 1,
    "m/sec*": 1,
    "m/h*": 1 / 3600,
    "m/hr*": 1 / 3600,
    mph: MILE / 3600,
    kn: NAUTICAL_MILE / 3600,
    admkn: (6080 * FOOT) / 3600,
  },
];

/** Returns the units of area or volume that are powers of a length, such as `ft2` and `ft^2`. */
function toPower(power: 2 | 3): Factors {
  // This runs while KINDS is being built, so it can only use constants that are declared before
  // KINDS.
  const lengths: Factors = {
    "ang*": 1e-10,
    ft: FOOT,
    in: INCH,
    ly: LIGHT_YEAR,
    mi: MILE,
    Nmi: NAUTICAL_MILE,
    Picapt: POINT,
    Pica: POINT,
    yd: YARD,
  };
  // The power goes before the asterisk, which must stay last to mark prefix support: "ang*"
  // becomes "ang2*" and "ang^2*".
  const names = (unit: string) => ["", "^"].map((sign) => unit.replace(/\*?$/, (star) => `${sign}${power}${star}`));
  return Object.fromEntries(
    Object.entries(lengths).flatMap(([unit, factor]) => names(unit).map((name) => [name, factor ** power])),
  );
}

const PREFIXES: Factors = {
  Y: 1e24,
  Z: 1e21,
  E: 1e18,
  P: 1e15,
  T: 1e12,
  G: 1e9,
  M: 1e6,
  k: 1e3,
  h: 100,
  da: 10,
  e: 10,
  d: 0.1,
  c: 0.01,
  m: 1e-3,
  u: 1e-6,
  n: 1e-9,
  p: 1e-12,
  f: 1e-15,
  a: 1e-18,
  z: 1e-21,
  y: 1e-24,
};

/**
 * The order matters, as the position determines the power of 1024: "ki" is 1024, "Mi" is 1024 **
 * 2.
 */
const BINARY_PREFIXES = ["ki", "Mi", "Gi", "Ti", "Pi", "Ei", "Zi", "Yi"];

/** For each scale, the number of degrees per kelvin, and the freezing point of water. */
const TEMPERATURES: Readonly<Record<string, readonly [degrees: number, freezing: number]>> = {
  K: [1, 273.15],
  kel: [1, 273.15],
  C: [1, 0],
  cel: [1, 0],
  F: [1.8, 32],
  fah: [1.8, 32],
  Rank: [1.8, 491.67],
  Reau: [0.8, 0],
};

interface Unit {
  /**
   * The index of the group in KINDS. Units with different kinds can't be converted into each
   * other.
   */
  readonly kind: number;
  /**
   * Relative to the first unit of the group, with any prefix included.
   */
  readonly factor: number;
}

function unitOf(text: string): Unit | undefined {
  // Listed names go first in all groups, so "pc" is the unit of length and not "c" with the prefix
  // "p".
  for (const [kind, factors] of KINDS.entries()) {
    const factor = factors[text] ?? factors[`${text}*`];
    if (factor !== undefined) return { kind, factor };
  }
  // Prefixes have one or two characters. "dag" fails as "d" and "ag", then succeeds as "da" and
  // "g".
  for (let length = 1; length <= 2; length++) {
    const [prefix, name] = [text.slice(0, length), text.slice(length)];
    const kind = KINDS.findIndex((factors) => `${name}*` in factors);
    if (kind === -1) continue;
    // The prefix belongs to the length, so it is raised to the same power: "km2" is 1000 ** 2
    // square metres, not 1000.
    const power = Number(/[23]$/.exec(name)?.[0] ?? 1);
    // Binary prefixes apply to bits and bytes only. 2 "Mibyte" are 2 * 8 * 1024 ** 2 bits, which
    // makes 16,777.216 "kbit".
    const binary = /^(?:bit|byte)$/.test(name) ? BINARY_PREFIXES.indexOf(prefix) : -1;
    const multiple = binary === -1 ? PREFIXES[prefix] : 1024 ** (binary + 1);
    // An unknown prefix has no multiple, so the loop goes on with the next length.
    if (multiple) return { kind, factor: KINDS[kind]![`${name}*`]! * multiple ** power };
  }
  return undefined;
}

export const unitFunctions: FunctionGroup = {
  plain: {
    CONVERT: (number: number, from: string, to: string) => {
      const [fromScale, toScale] = [TEMPERATURES[from], TEMPERATURES[to]];
      // Goes through degrees above freezing in kelvins: 68 "F" is (68 - 32) / 1.8 = 20, which is
      // already the result for "C".
      if (fromScale && toScale) return ((number - fromScale[1]) / fromScale[0]) * toScale[0] + toScale[1];
      const [source, target] = [unitOf(from), unitOf(to)];
      // An unknown target has no kind and so never matches. A temperature paired with another unit
      // ends here as well, since KINDS has no temperatures.
      return source && source.kind === target?.kind ? (number * source.factor) / target.factor : NA_ERROR;
    },
  },
};
