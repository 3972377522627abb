/** What the switches of a TOC instruction are about. */
const KINDS = {
  o: "outlineLevels",
  t: "styles",
  n: "omitPageNumbers",
  p: "pageSeparator",
  h: "hyperlinks",
  z: "hideWebPageNumbers",
  u: "useOutlineLevel",
  w: "preserveTabs",
  x: "preserveLineBreaks",
} as const;

type KnownKind = (typeof KINDS)[keyof typeof KINDS];

/** A switch as the settings of a table of contents see it. One that is not as it should be is "unknown". */
export interface TocFieldCodeSwitch {
  readonly kind: KnownKind | "unknown";
  /** The letter as it stands. */
  readonly sourceCode: string;
  readonly value?: string;
  readonly quoted?: boolean;
}

export interface TocFieldCode {
  readonly switches: readonly TocFieldCodeSwitch[];
}

/** Kinds that say nothing without a value. Those that are named nowhere here take none. */
const NEED_VALUE = new Set<string>(["outlineLevels", "styles", "pageSeparator"]);

/** A switch with its value, which stands in quotes or goes up to the next blank or switch. */
const SWITCH = /\\(.)\s*(?:"((?:\\["\\]|[^"])*)(?:"|$)|([^\s\\]+))?/gsu;

/** Reads the switches of a TOC instruction, whatever else stands in it. */
export function parseTocFieldCode(text: string): TocFieldCode {
  return { switches: Array.from(text.matchAll(SWITCH), ([, code, quoted, word]) => readSwitch(code!, quoted, word)) };
}

/** The instruction with these switches. One that has no letter yet gets that of its kind. */
export function buildTocInstruction(
  switches: readonly (Omit<TocFieldCodeSwitch, "sourceCode"> & { sourceCode?: string })[],
): string {
  const parts = switches.map(({ kind, sourceCode, value, quoted }) => {
    const code = `\\${sourceCode ?? Object.entries(KINDS).find(([, other]) => other === kind)![0]}`;
    if (value === undefined) return code;
    return `${code} ${quoted ? `"${value.replace(/["\\]/g, "\\$&")}"` : value}`;
  });
  return ["TOC", ...parts].join(" ");
}

function readSwitch(sourceCode: string, quoted: string | undefined, word: string | undefined): TocFieldCodeSwitch {
  const value = quoted?.replace(/\\(["\\])/g, "$1") ?? word;
  const known = (KINDS as Record<string, KnownKind | undefined>)[sourceCode.toLowerCase()];
  const isSound = known === "omitPageNumbers" || (value !== undefined) === NEED_VALUE.has(known ?? "");
  return {
    kind: (isSound && known) || "unknown",
    sourceCode,
    ...(value !== undefined && { value, quoted: quoted !== undefined }),
  };
}
