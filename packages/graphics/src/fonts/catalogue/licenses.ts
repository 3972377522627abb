import type { FontFamilyRecord, FontLicense } from "./FontFamilyRecord.ts";

/** Whether a family may only be used if the user has installed it. */
export function isRestricted(licensed: FontLicense | Pick<FontFamilyRecord, "license">): boolean {
  const license = typeof licensed === "string" ? licensed : licensed.license;
  return license === "commercial" || license === "unknown";
}

/** Whether a family may be shipped with the program. */
export function isUnrestricted(licensed: FontLicense | Pick<FontFamilyRecord, "license">): boolean {
  return !isRestricted(licensed);
}
