/** Patterns for errors of extensions and other programs' scripts. Reports contain the number of the pattern. */
const OUTSIDE_PATTERNS = {
  url: {
    0: /(miscellaneous|extension)_bindings/,
    1: /^chrome:/,
    2: /kaspersky-labs\.com\//,
    3: /^(?:moz|chrome|safari)-extension:\/\//,
    4: /^file:/,
    5: /^resource:\/\//,
    6: /^https?:\/\/(?:[\w-]+\.)*superfish\.com\//,
    7: /^https?:\/\/local\.adguard\./,
  },
  message: {
    0: /__adgRemoveDirect/,
    1: /Content Security Policy/,
    2: /vid_mate_check/,
    3: /ucapi/,
    4: /Access is denied/i,
    5: /^Uncaught SecurityError/i,
    6: /__lmbro/,
    7: /__show__deepen/,
    8: /ntp is not defined/,
    9: /Cannot set property 'install' of undefined/,
    10: /NS_ERROR/,
    11: /Error loading script/,
    12: /^TypeError: undefined is not a function$/,
    13: /__firefox__\.(?:favicons|metadata|reader|searchQueryForField|searchLoginField)/,
  },
  stack: { 0: /(?:moz|chrome|safari)-extension:\/\//, 1: /adguard.*\.user\.js/i },
};

/** Harmless messages that browsers report as errors. */
export const ignoredErrorPatterns = {
  message: {
    0: "ResizeObserver loop limit exceeded",
    1: "ResizeObserver loop completed with undelivered notifications",
  },
};

interface ErrorTexts {
  readonly url: string;
  readonly message: string;
  readonly stack: string;
}
export type ErrorPatterns = { readonly [Field in keyof ErrorTexts]?: Readonly<Record<number, RegExp | string>> };

/**
 * Returns the patterns that an error matches, such as "url~3;stack~0". Both strings are empty for errors of the web
 * page itself.
 */
export function matchExternalErrors(
  error: ErrorTexts,
  filters: ErrorPatterns = {},
): { common: string; custom: string } {
  return { common: match(OUTSIDE_PATTERNS, error), custom: match(filters, error) };
}

function match(patterns: ErrorPatterns, error: ErrorTexts): string {
  const fields = (["url", "message", "stack"] as const).map((field) => {
    const numbers = Object.entries(patterns[field] ?? {}).filter(([, pattern]) =>
      new RegExp(pattern).test(error[field]),
    );
    return numbers.length ? `${field}~${numbers.map(([number]) => number).join("_")}` : "";
  });
  return fields.filter(Boolean).join(";");
}
