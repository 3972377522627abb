import type { OOJSON } from "@zorvy/ooxml-transformer";

export const ALTERNATE_CONTENT = "mc:AlternateContent";
export const PROCESS_CONTENT = "mc:ProcessContent";

/** The prefixes of the namespaces that the program supports. */
const UNDERSTOOD = new Set(
  [
    "a ac bibliography c cdr characteristics cp ct customProperties customXml dc dcmitype dcterms drawDiag drawLc ds ep",
    "int2 m mc o oel p p188 pc pic ppt qix r rd rd2 rel s sc sl st v vt w w10 w14 w15 w16 w16cex w16cid w16sdtdh",
    "wp wp14 wpg x x14 xda xdr xm xr xr10 xr6 xrvr",
  ]
    .join(" ")
    .split(" "),
);

/**
 * Returns the supported branch of an `mc:AlternateContent`: the first whose namespaces are all supported, else the
 * fallback, if any.
 */
export function chosenBranch(alternatives: OOJSON): OOJSON | undefined {
  let fallback: OOJSON | undefined;
  for (const branch of alternatives.c_ ?? []) {
    if (branch.t_ === "mc:Fallback") fallback = branch;
    else if (branch.t_ === "mc:Choice" && words(branch.Requires).every((prefix) => UNDERSTOOD.has(prefix))) {
      return branch;
    }
  }
  return fallback;
}

/** The names of unknown elements that are replaced by their content: qualified names, or "prefix:*". */
export type ProcessContent = ReadonlySet<string>;

/** Returns the names that apply inside an element: its own and those from outside. */
export function processContentInside(element: OOJSON, around: ProcessContent | undefined): ProcessContent | undefined {
  const names = element[PROCESS_CONTENT];
  return names === undefined ? around : new Set([...(around ?? []), ...words(names)]);
}

export function isProcessContent(names: ProcessContent, tag: string): boolean {
  return names.has(tag) || names.has(`${tag.slice(0, tag.indexOf(":"))}:*`);
}

function words(value: unknown): string[] {
  return String(value ?? "")
    .split(/[\s,]+/)
    .filter(Boolean);
}
