/** The conditions for a variant of a picture. A missing condition and "all" match everything. */
export interface ImageVariant {
  readonly platform?: string | undefined;
  readonly theme?: string | undefined;
  readonly orientation?: string | undefined;
  readonly langs?: readonly string[] | undefined;
  readonly lang?: string | undefined;
}

export interface ImageRequirements {
  readonly platform?: string;
  readonly theme?: string;
  readonly orientation?: string | undefined;
  readonly lang: string;
}

/** The language whose pictures are used if there is none in the key's language. */
const FALLBACKS = new Map([
  ["ro", "en"],
  ["tr", "en"],
  ...["en", "az", "be", "hy", "ka", "kk", "tt", "uk", "uz"].map((lang) => [lang, "ru"] as const),
]);

/** Returns the best matching variant. Of equally good ones, returns the first. */
export function findImage<T extends ImageVariant>(variants: readonly T[], wanted: ImageRequirements): T | undefined {
  let best: T | undefined;
  let most = -1;
  for (const variant of variants) {
    const weight = rateVariant(variant, wanted);
    if (weight <= most) continue;
    best = variant;
    most = weight;
  }
  return best;
}

/** Returns a negative number if the variant doesn't match. */
function rateVariant(variant: ImageVariant, wanted: ImageRequirements): number {
  let weight = rateLanguage(variant, wanted.lang);
  for (const field of ["platform", "theme", "orientation"] as const) {
    const value = variant[field];
    if (!value) continue;
    if (!wanted[field] || value === wanted[field]) weight++;
    else if (value !== "all") return -1;
  }
  return weight;
}

function rateLanguage({ langs, lang }: ImageVariant, wanted: string): number {
  const suited = langs?.length ? langs : lang ? [lang] : undefined;
  if (!suited) return 0;
  let weight = 1;
  for (let next: string | undefined = wanted; next; next = FALLBACKS.get(next)) {
    if (suited.includes(next)) return weight;
    weight /= 2;
  }
  return suited.includes("all") ? 0 : Number.NEGATIVE_INFINITY;
}
