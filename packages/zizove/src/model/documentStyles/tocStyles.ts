import type { StyleDefinition } from "./buildStyleGraph.ts";

/** Returns the formatting of the entries of a level (1 to 9). */
type LevelFormatting = (level: number) => { pPr: { spacing: object; ind?: object }; rPr?: object };

const minor = { rFonts: { cstheme: "minorHAnsi" } };
const major = { rFonts: { asciiTheme: "majorHAnsi", hAnsiTheme: "majorHAnsi", cstheme: "majorHAnsi" } };
const doubleLine = { between: { val: "double", sz: 1, space: 0, color: "auto" } };

const spaced = (before: number, after = 0) => ({ spacing: { before, after } });
const tight = { spacing: { after: 0 } };
const indented = (steps: number, step = 16) => (steps > 0 ? { ind: { start: steps * step } } : {});

const formattingBySet = {
  zorvy(level) {
    const pPr = { spacing: { before: 0, after: 0, line: 21, lineRule: "auto" }, ...indented(level - 1, 24) };
    return level === 1 ? { pPr, rPr: { b: true } } : { pPr };
  },
  classic: (level) => ({
    pPr: { ...([spaced(24), spaced(16)][level - 1] ?? tight), ...indented(level - 2) },
    rPr: level === 1 ? { ...major, b: true, caps: "normal" } : { ...minor, ...(level === 2 && { b: true }), sz: 10 },
  }),
  distinctive: (level) => ({
    pPr: { ...(level <= 2 ? spaced(8) : tight), ...indented(level - 1) },
    rPr: ofLevel(level, { b: true, i: true }, { b: true, sz: 11 }, { sz: 10 }),
  }),
  fancy: (level) => ({
    pPr: level === 1 ? spaced(24, 24) : tight,
    rPr: {
      ...ofLevel(
        level,
        { b: true, caps: "normal", u: { val: "single" } },
        { b: true, caps: "small" },
        { caps: "small" },
        {},
      ),
      sz: 11,
    },
  }),
  modern: (level) => ({
    pPr: { ...spaced(8, 8), ...indented(level - 2), jc: "center", pBdr: doubleLine },
    rPr: ofLevel(level, { b: true, i: true }, { i: true, sz: 10 }, { sz: 10 }),
  }),
  formal: (level) => ({
    pPr: { ...(level === 1 ? spaced(8, 8) : tight), ...indented(level - 1) },
    rPr: ofLevel(level, { b: true, caps: "normal", sz: 10 }, { caps: "small", sz: 10 }, { i: true, sz: 10 }, { sz: 9 }),
  }),
  simple: (level) => ({
    pPr: { ...([spaced(16, 8), spaced(8)][level - 1] ?? tight), ...indented(level - 1) },
    rPr: { ...ofLevel(level, { b: true }, { i: true }, {}), sz: 10 },
  }),
} satisfies Record<string, LevelFormatting>;

/** Returns the run properties of a level. The last ones apply to all deeper levels. */
function ofLevel(level: number, ...levels: object[]): object {
  return { ...minor, ...(levels[level - 1] ?? levels.at(-1)) };
}

export type TocStyleSetName = keyof typeof formattingBySet;

const common = { type: "paragraph", next: "Normal", uiPriority: 39, unhideWhenUsed: true } as const;

const heading: StyleDefinition = {
  ...common,
  styleId: "TOCHeading",
  name: "TOC Heading",
  basedOn: "Heading1",
  qFormat: true,
  ownStyles: {
    pPr: { spacing: { before: 32, after: 0, line: 18.4, lineRule: "auto" }, outlineLvl: 9 },
    rPr: { b: true, sz: 14 },
  },
};

/** Returns the style for table of contents entries of a level (1 to 9), used if the document has none. */
export function getTocLevelStyle(level: number, set: TocStyleSetName = "zorvy"): StyleDefinition {
  const formatting: ReturnType<LevelFormatting> = formattingBySet[set](level);
  // Set explicitly, because otherwise the first-line indent is inherited from the base style, and programs differ in
  // how they inherit parts of an indent.
  const ind = { start: 0, end: 0, firstLineHanging: 0, ...formatting.pPr.ind };
  const ownStyles = { ...formatting, pPr: { ...formatting.pPr, ind } };
  return { ...common, styleId: `TOC${level}`, name: `toc ${level}`, basedOn: "Normal", autoRedefine: true, ownStyles };
}

/** Returns the styles for one design of a table of contents: that of its heading, and those of the nine levels. */
export function tocStyleSet(name: TocStyleSetName): StyleDefinition[] {
  return [heading, ...Array.from({ length: 9 }, (_, index) => getTocLevelStyle(index + 1, name))];
}
