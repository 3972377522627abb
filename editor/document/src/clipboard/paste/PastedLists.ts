import type { Numbering, ParagraphNode, Snapshot } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { addList } from "../../lists/applyListToSelection.ts";
import { namesLevelAbove, numbersClauses } from "../../lists/clauses.ts";
import { itemAbove } from "../../lists/itemAbove.ts";
import { hasLabel } from "../../lists/listDefinitions.ts";
import { NO_OUTLINE_LEVEL } from "../effectiveProperties.ts";
import { type Fragment, nodesIn, type ResolvedStyle } from "../Fragment.ts";

/**
 * The lists of the document that those of a fragment become, within a command. Chapters and clauses go on with those of
 * the document, and any other list is a new one.
 */
export class PastedLists {
  readonly #here = new Map<number, number>();

  constructor(
    private readonly fragment: Fragment,
    private readonly target: ParagraphNode,
  ) {}

  /** The document's list for one of the fragment, which is added when it is first asked for. */
  readonly get = (numId: number): number | undefined => {
    const levels = this.fragment.lists[numId];
    if (levels && !this.#here.has(numId)) {
      const joined = this.#findAbove(numId, levels);
      this.#here.set(numId, joined ? addListTo(joined, levels) : addList(levels));
    }
    return this.#here.get(numId);
  };

  /**
   * Other programs look up the level of a style's paragraphs in the list. One that has another style there keeps it.
   */
  giveLevel({ numId, ilvl }: NonNullable<ResolvedStyle["numPr"]>, styleId: string): void {
    const { document } = commandManager;
    const definition = document.numbering.getNumById(this.get(numId))?.abstractNum;
    const level = definition?.getNumberingLevel(ilvl);
    if (!level || document.styles.getById(level.styleId)) return;
    const path = ["numbering", "abstractNumsCollection", String(definition!.abstractNumId), "lvlCollection"];
    edit().setNodeAsProperty(document, styleId, [...path, String(ilvl), "styleId"]);
  }

  /** The list of the nearest clauses above whose labels look alike, if the pasted ones are clauses. */
  #findAbove(numId: number, levels: Snapshot): Numbering | undefined {
    const { blocks, source } = this.fragment;
    const labelAt = (ilvl: number) => [levels[ilvl]?.numFmt?.val, levels[ilvl]?.lvlText?.val] as const;
    const clause = nodesIn(blocks)
      .flatMap(({ look }) => source?.looks[look] ?? [])
      .find(
        ({ numPr, outlineLvl }) =>
          numPr?.numId === numId && (outlineLvl < NO_OUTLINE_LEVEL || namesLevelAbove(labelAt(numPr.ilvl)[1])),
      );
    if (!clause) return undefined;
    const { ilvl } = clause.numPr;
    const goesOn = (list: Numbering) => hasLabel(list, ilvl, ...labelAt(ilvl)) && numbersClauses(list);
    return itemAbove(this.target, goesOn, { orSelf: true })?.styles.numberingStyle;
  }
}

/** The list itself if it has these labels, or else one with them that is counted together with it. */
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
