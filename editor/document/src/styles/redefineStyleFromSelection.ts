import { logger } from "@zorvy/signals";
import {
  fontMembers,
  isTextNodeBase,
  ParagraphGlyphIdentity,
  type ParagraphNode,
  paragraphBorderSides,
  type Snapshot,
  type TextNodeBase,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isSameData } from "../editing/canJoinTexts.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { removableFormattingOf } from "../formatting/formatText.ts";
import { createRemoval } from "../instructions/snapshots.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterBefore, paragraphOf } from "../positions/positions.ts";
import { leavesIn, paragraphsToFormat } from "../positions/selectedNodes.ts";
import { commonFormattingKeysOf, formattableNodesOf } from "./applyParagraphStyle.ts";

const pathsOf = (property: string, members: readonly string[]) => members.map((member) => `${property}.${member}`);

/**
 * The properties that a style adopts, as groups of paths. The font of each script, each border, and each side of an
 * indent are inherited separately. Paths in one group only have a meaning together, such as a line spacing and its
 * rule, so they are adopted or removed together.
 */
const adoptedPaths = {
  rPr: [
    ...pathsOf("rFonts", Object.keys(fontMembers)),
    ..."sz b i u strike caps vertAlign color shd spacing w position bdr effect".split(" "),
  ].map((path) => [path]),
  pPr: [
    ...[
      ..."jc keepLines keepNext pageBreakBefore widowControl contextualSpacing outlineLvl tabs shd".split(" "),
      ...pathsOf("pBdr", paragraphBorderSides),
      ...pathsOf("ind", ["start", "end", "firstLineHanging"]),
    ].map((path) => [path]),
    pathsOf("spacing", ["before", "beforeLines", "beforeAutospacing"]),
    pathsOf("spacing", ["after", "afterLines", "afterAutospacing"]),
    pathsOf("spacing", ["line", "lineRule"]),
  ],
};

/**
 * Changes a style to the formatting that all selected text has in common, so that a bold word doesn't make every
 * paragraph of the style bold. Properties that are equal already stay inherited from the base style. Paragraphs that
 * aren't selected keep their direct formatting.
 */
export const redefineStyleFromSelection = command(
  { actionName: "redefineStyleFromSelection", revisionsNotSupported: true },
  (styleId: string) => {
    const { document } = commandManager;
    const style = document.styles.getById(styleId);
    if (!style) return logger.warn("attempt to update not existing style", "action", { additional: { styleId } });
    const texts = selectedTexts();
    const paragraphs = [...new Set(texts.map((text) => paragraphOf({ node: text, index: 0 })))];
    const sources = {
      rPr: texts.map(({ styles }) => styles),
      pPr: paragraphs.map(({ effectiveStyles }) => effectiveStyles),
    };
    // A style doesn't adopt a list, which would number all its paragraphs, and so it doesn't adopt the list's indents.
    const list = style.lookUp("pPr", "numPr");
    const isInOtherList = sources.pPr.some((source) => !isSameData(source.lookUp("pPr", "numPr"), list));
    const changes = (style.type === "paragraph" ? (["rPr", "pPr"] as const) : (["rPr"] as const)).flatMap((group) =>
      adoptedPaths[group].flatMap((paths) => {
        if (isInOtherList && paths[0]!.startsWith("ind.")) return [];
        const [first, ...others] = sources[group];
        const wantedAt = (path: string) => first!.lookUp(group, path);
        const isSame = (path: string) =>
          isSameData(wantedAt(path), style.lookUp(group, path) ?? document.styles.layer(group).get(path));
        if (paths.every(isSame)) return [];
        const isShared = (path: string) =>
          others.every((other) => isSameData(other.lookUp(group, path), wantedAt(path)));
        if (!paths.every(isShared)) return [];
        return paths.flatMap((path) => {
          const value = wantedAt(path);
          const [property, part] = path.split(".") as [string, string?];
          if (property !== "rFonts") return [{ value, path: [group, ...path.split(".")] }];
          const members = fontMembers[part as keyof typeof fontMembers];
          return members.map((member) => ({ value: value?.[member], path: [group, property, member] }));
        });
      }),
    );
    for (const { value, path } of changes) {
      edit().setNodeAsProperty(document, value, ["styles", "collection", styleId, "ownStyles", ...path]);
    }
    if (style.type === "paragraph") {
      removeRedundantFormatting(paragraphsToFormat().filter((selected) => selected.styleId === styleId));
    }
  },
);

/**
 * Removes direct formatting of paragraphs that equals their style, so that later changes of the style affect them and
 * text typed after them. Single words keep their formatting.
 */
function removeRedundantFormatting(paragraphs: readonly ParagraphNode[]): void {
  // Each change invalidates the inherited properties of all runs, so all changes are computed before the first is
  // applied.
  const changes = paragraphs.map((paragraph) => {
    const shared = commonFormattingKeysOf(paragraph).filter((key) => adoptedPathsOf(key).length);
    const runs = [...formattableNodesOf(paragraph)].filter(isTextNodeBase).map((run) => {
      const own = removableFormattingOf(run);
      const isStyled = (key: string) => key in own && adoptedPathsOf(key).every((path) => isAsStyled(run, path));
      return { run, keys: shared.filter(isStyled) };
    });
    return { paragraph, runs, pPr: createRedundancyRemoval(paragraph) };
  });
  for (const { paragraph, runs, pPr } of changes) {
    if (Object.keys(pPr).length) edit().updateParagraphStyles(paragraph, pPr);
    for (const { run, keys } of runs) if (keys.length) edit().updateRunStyles(run, createRemoval(keys), false);
  }
}

/** Returns the adopted paths that belong to a run property. */
function adoptedPathsOf(key: string): string[] {
  return adoptedPaths.rPr.flat().filter((path) => path.split(".")[0] === key);
}

/** Whether a run's direct value of a property equals that of its styles, or is absent. */
function isAsStyled({ styles }: TextNodeBase, path: string): boolean {
  const own = styles.ownStyles.getOwnCharStyle(path);
  return own === undefined || isSameData(own, styles.layer("rPr")?.get(path));
}

/** Returns the change that removes direct paragraph formatting equal to the style. */
function createRedundancyRemoval({ styles }: ParagraphNode): Snapshot {
  const change: Snapshot = {};
  const isStyled = (path: string) => isSameData(styles.getParagraphStyle(path), styles.getStyledParagraphStyle(path));
  for (const paths of adoptedPaths.pPr) {
    if (!paths.every(isStyled)) continue;
    for (const path of paths) {
      if (styles.ownStyles.getOwnParagraphStyle(path) === undefined) continue;
      const [key, member] = path.split(".") as [string, string?];
      change[key] = member ? { ...change[key], [member]: undefined } : undefined;
    }
  }
  return change;
}

/** At a caret, returns only the text whose formatting typing would continue. */
function selectedTexts(): TextNodeBase[] {
  const { caret, ranges, first } = editorSelection;
  const before = caret && characterBefore(caret)?.from.node;
  if (isTextNodeBase(before)) return [before];
  const texts = ranges.flatMap((range) => [...leavesIn(range)].filter(isTextNodeBase));
  const words = texts.filter((text) => text.length > 0 && !text.del && !ParagraphGlyphIdentity.is(text));
  return words.length ? words : [texts[0] ?? paragraphOf(first.from).glyphNode];
}
