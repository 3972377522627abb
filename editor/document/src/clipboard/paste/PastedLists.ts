import type { Numbering, ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { addList } from "../../lists/applyListToSelection.ts";
import { includesHigherLevel, isClauseList } from "../../lists/clauses.ts";
import { findItemAbove } from "../../lists/findItemAbove.ts";
import { hasLabel } from "../../lists/listDefinitions.ts";
import { NO_OUTLINE_LEVEL } from "../effectiveProperties.ts";
import { type Fragment, type ResolvedStyle, withDescendants } from "../Fragment.ts";

/**
 * Converts the lists of a fragment to lists of the document, within a command. Chapters and clauses continue those of
 * the document; all other lists are new.
 */
export class PastedLists {
  readonly #here = new Map<number, number>();

  constructor(
    private readonly fragment: Fragment,
    private readonly target: ParagraphNode,
  ) {}

  /** Returns the document's list for one of the fragment's lists. Creates it on first use. */
  readonly get = (numId: number): number | undefined => {
    const levels = this.fragment.lists[numId];
    if (levels && !this.#here.has(numId)) {
      const joined = this.#findAbove(numId, levels);
      this.#here.set(numId, joined ? addListTo(joined, levels) : addList(levels));
    }
    return this.#here.get(numId);
  };

  /**
   * Other applications look up the level of a style's paragraphs in the list, so the style is added to the level unless
   * it has another one.
   */
  giveLevel({ numId, ilvl }: NonNullable<ResolvedStyle["numPr"]>, styleId: string): void {
    const { document } = commandManager;
    const definition = document.numbering.getNumById(this.get(numId))?.abstractNum;
    const level = definition?.getNumberingLevel(ilvl);
    if (!level || document.styles.getById(level.styleId)) return;
    const path = ["numbering", "abstractNumsCollection", String(definition!.abstractNumId), "lvlCollection"];
    edit().setNodeAsProperty(document, styleId, [...path, String(ilvl), "styleId"]);
  }

  /** If the pasted paragraphs are clauses, returns the list of the nearest previous clauses with the same labels. */
  #findAbove(numId: number, levels: Snapshot): Numbering | undefined {
    const { blocks, source } = this.fragment;
    const labelAt = (ilvl: number) => [levels[ilvl]?.numFmt?.val, levels[ilvl]?.lvlText?.val] as const;
    const clause = withDescendants(blocks)
      .flatMap(({ look }) => source?.looks[look] ?? [])
      .find(
        ({ numPr, outlineLvl }) =>
          numPr?.numId === numId && (outlineLvl < NO_OUTLINE_LEVEL || includesHigherLevel(labelAt(numPr.ilvl)[1])),
      );
    if (!clause) return undefined;
    const { ilvl } = clause.numPr;
    const goesOn = (list: Numbering) => hasLabel(list, ilvl, ...labelAt(ilvl)) && isClauseList(list);
    return findItemAbove(this.target, goesOn, { orSelf: true })?.styles.numberingStyle;
  }
}

/** Returns the id of the list if it has these labels. Otherwise adds a list with them that shares its numbering. */
function addListTo(list: Numbering, levels: Snapshot): number {
  const isAlike = Object.entries<Snapshot>(levels).every(([ilvl, { numFmt, lvlText }]) =>
    hasLabel(list, Number(ilvl), numFmt?.val, lvlText?.val),
  );
  if (isAlike) return list.numId;
  const { document } = commandManager;
  const numId = commandManager.chooseNumber(document.numbering.getNextNumId());
  const { abstractNumId } = list.linkedNumberingStyle ?? list;
  const overrides = Object.entries<Snapshot>(levels).map(([ilvl, level]) => [ilvl, { ...level, keepsCounting: true }]);
  const data = { numId, abstractNumId, lvlOverridesCollection: Object.fromEntries(overrides) };
  edit().setNodeAsProperty(document, data, ["numbering", "numsCollection", String(numId)]);
  return numId;
}
