/*
 * Turns formatting into plain data that can stand apart from the styles it came from. The two
 * functions for run and paragraph properties need only a lookup by path, so they accept an object
 * with its own styles as well as the merged layers of a style. `resolveStyle` relies on this: it
 * stacks defaults, style and list, wraps each stack in such a lookup and passes it to them.
 */
import { defaultFontFamily, defaultFontSize } from "@zorvy/graphics";
import type { LanguageMark } from "@zorvy/i18n";
import { SINGLE_LINE } from "@zorvy/mapper";
import {
  type DocumentNode,
  type Numbering,
  paragraphBorderSides,
  type ShadingStyle,
  type Snapshot,
  type StyleClass,
} from "@zorvy/zizove";
import { normalizeData, toData } from "../instructions/snapshots.ts";
import type { ResolvedStyle } from "./Fragment.ts";

export const NO_OUTLINE_LEVEL = 9;

/**
 * Returns displayed formatting that is independent of the document: it refers to no styles or theme, and contains "off"
 * for properties that aren't set.
 */

export function effectiveRunProperties(styles: { getCharStyle(path: string): any }): Snapshot {
  const get = (path: string) => styles.getCharStyle(path);
  const family = get("rFonts.value") ?? defaultFontFamily;
  const underline = get("u");
  // `??` replaces only null and undefined, so an explicit `false` or 0 is kept. Colors lose their
  // first character: "#ff0000" becomes "ff0000". The underline color stays undefined if there is
  // none, without a fallback to "auto".
  return {
    rFonts: { ascii: family, hAnsi: family, cs: family },
    sz: get("sz") ?? defaultFontSize,
    b: get("b") ?? false,
    i: get("i") ?? false,
    color: { color: get("color")?.value?.slice(1) ?? "auto" },
    u: { val: underline?.val ?? "none", color: underline?.value?.slice(1) },
    strike: get("strike") ?? "none",
    vertAlign: get("vertAlign") ?? "baseline",
    caps: get("caps") ?? "none",
    spacing: get("spacing") ?? 0,
    shd: shadingOf(get("shd")),
    rtl: get("rtl") ?? false,
    vanish: get("vanish") ?? false,
  };
}

export function effectiveParagraphProperties(styles: { getParagraphStyle(path: string): any }): Snapshot {
  const get = (path: string) => styles.getParagraphStyle(path);
  // Reads several keys of one group, with 0 for unset ones: "spacing" with "before" looks up
  // "spacing.before".
  const numbers = (group: string, keys: string[]) =>
    Object.fromEntries(keys.map((key) => [key, get(`${group}.${key}`) ?? 0]));
  const tabs: Snapshot[] | undefined = get("tabs");
  // `line` uses `||`, so a line spacing of 0 also becomes `SINGLE_LINE`. `beforeLines` and
  // `afterLines` stay undefined if unset, and so does an empty list of tabs.
  return {
    ind: numbers("ind", ["start", "end", "firstLineHanging"]),
    spacing: {
      ...numbers("spacing", ["before", "after"]),
      beforeLines: get("spacing.beforeLines"),
      afterLines: get("spacing.afterLines"),
      beforeAutospacing: get("spacing.beforeAutospacing") ?? false,
      afterAutospacing: get("spacing.afterAutospacing") ?? false,
      line: get("spacing.line") || SINGLE_LINE,
      lineRule: get("spacing.lineRule") ?? "auto",
    },
    jc: get("jc") ?? "start",
    shd: shadingOf(get("shd")),
    tabs: tabs?.length ? toData(tabs) : undefined,
    pBdr: normalizeData(Object.fromEntries(paragraphBorderSides.map((side) => [side, toData(get(`pBdr.${side}`))]))),
    keepNext: get("keepNext") ?? false,
    keepLines: get("keepLines") ?? false,
    pageBreakBefore: get("pageBreakBefore") ?? false,
    contextualSpacing: get("contextualSpacing") ?? false,
    outlineLvl: get("outlineLvl") ?? NO_OUTLINE_LEVEL,
  };
}

/** Returns the language of text that doesn't define one. */
export function defaultLanguage({ styles }: DocumentNode): string | undefined {
  const mark: LanguageMark = styles.layer("rPr").with(styles.getDefault("paragraph")).get("lang");
  return typeof mark === "object" ? mark.val : mark;
}

/** Returns the resolved formatting of a style, or that of paragraphs without one. */
export function resolveStyle({ styles, numbering }: DocumentNode, style: StyleClass | undefined): ResolvedStyle {
  const plain = styles.getDefault("paragraph");
  // The paragraph layer doesn't include the style yet, because a list has to be applied between
  // two parts of it.
  const [text, rPr] = [styles.layer("pPr").with(plain), styles.layer("rPr").with(plain).with(style)];
  const list = numbering.getNumById(style?.getParagraphStyle("numPr.numId"));
  // Without a list this stays undefined. A list without a known level counts as level 0.
  const ilvl = list && (levelInList(style!, list) ?? 0);
  const pPr = list ? text.with(style!.withoutList).with(list, ilvl).with(style!.overList) : text.with(style);
  const formatting = effectiveParagraphProperties({ getParagraphStyle: (path) => pPr.get(path) });
  // Indents are left out of the result if they are just those of the list level. With 720 and -360
  // in both, `ind` becomes undefined; with a start of 1080 in the style, it is kept. A side that
  // the list leaves undefined never matches, since unset indents were resolved to 0.
  const hasIndentOfList =
    list &&
    (["start", "firstLineHanging"] as const).every(
      (side) => formatting.ind[side] === list.getParagraphStyle(`ind.${side}`, ilvl),
    );
  return {
    name: style?.name,
    type: style?.type,
    pPr: hasIndentOfList ? { ...formatting, ind: undefined } : formatting,
    rPr: effectiveRunProperties({ getCharStyle: (path) => rPr.get(path) }),
    numPr: list && { numId: list.numId, ilvl: ilvl! },
  };
}

/**
 * A level that the numbering links to the style takes precedence over the style's own `ilvl`.
 */
function levelInList(style: StyleClass, { abstractNum }: Numbering): number | undefined {
  return (abstractNum && style.getLinkedNumberingLevel(abstractNum)) ?? style.getParagraphStyle("numPr.ilvl");
}

function shadingOf(shading: ShadingStyle | undefined): Snapshot {
  return { val: "clear", fill: shading?.displayedColor?.slice(1) ?? "auto" };
}
