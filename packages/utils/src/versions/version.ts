const DEFAULT_VERSION = "0.0.1";

/** Whether a string is a version in the form of releases: major.minor.build. */
export function isCanonicalVersion(version: string): boolean {
  return numbersOf(version) !== undefined;
}

/**
 * Returns the version of a build. A version in canonical form stays. A plain build number is converted by its digits,
 * so that two builds of a day have different versions. Any other string gives the first version.
 */
export function normalizeVersion(buildVersion: string | undefined): string {
  const version = buildVersion ?? "";
  if (isCanonicalVersion(version)) return version;
  if (!/^\d+$/.test(version)) return DEFAULT_VERSION;
  const half = Math.floor(version.length / 2);
  return `0.${sumOfDigits(version.slice(0, half))}.${sumOfDigits(version.slice(half))}`;
}

/** Whether `a` is a later version than `b`. `false` if either isn't a version. */
export function isNewerVersion(a: string, b: string): boolean {
  const newer = numbersOf(a);
  const older = numbersOf(b);
  const difference = newer && older && newer.map((number, index) => number - older[index]!).find((step) => step);
  return (difference ?? 0) > 0;
}

/** Whether `a` is a later major version than `b`. */
export function isMajorUpgrade(a: string, b: string): boolean {
  return isNewerVersion(a, b) && numbersOf(a)![0]! > numbersOf(b)![0]!;
}

function numbersOf(version: string): number[] | undefined {
  if (!/^(?:0|[1-9]\d*)(?:\.(?:0|[1-9]\d*)){2}$/.test(version)) return;
  const numbers = version.split(".").map(Number);
  return numbers.every(Number.isSafeInteger) ? numbers : undefined;
}

function sumOfDigits(digits: string): number {
  return [...digits].reduce((sum, digit) => sum + Number(digit), 0);
}
