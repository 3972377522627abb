/** The kinds of switches in a TOC instruction. */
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

/** A switch in the settings of a table of contents. The kind is "unknown" if the switch is invalid. */
export interface TocFieldCodeSwitch {
  readonly kind: KnownKind | "unknown";
  /** The letter of the switch as it was written. */
  readonly sourceCode: string;
  readonly value?: string;
  readonly quoted?: boolean;
}

export interface TocFieldCode {
  readonly switches: readonly TocFieldCodeSwitch[];
}

/** Kinds that require a value. All others don't accept one, except "omitPageNumbers", for which it is optional. */
const NEED_VALUE = new Set<string>(["outlineLevels", "styles", "pageSeparator"]);

/** A switch with its value, which is quoted or ends at the next space or backslash. */
const SWITCH = /\\(.)\s*(?:"((?:\\["\\]|[^"])*)(?:"|$)|([^\s\\]+))?/gsu;

/** Reads the switches of a TOC instruction, and ignores everything else in it. */
export function parseTocFieldCode(text: string): TocFieldCode {
  return { switches: Array.from(text.matchAll(SWITCH), ([, code, quoted, word]) => readSwitch(code!, quoted, word)) };
}

/** Returns the instruction with these switches. Switches without `sourceCode` get the letter of their kind. */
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
