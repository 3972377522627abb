import { assert } from "@zorvy/utils";
import {
  buildTocInstruction,
  type LevelRange,
  parseLevelRange,
  type TocFieldCodeSwitch,
  type TocNode,
} from "@zorvy/zizove";

/** The levels that a new table of contents lists. */
export const PRESET_LEVELS: LevelRange = [1, 3];
const ALL_LEVELS: LevelRange = [1, 9];

/** What the instruction of a table of contents says. */
export interface TocSwitchSettings {
  readonly headingLevels: LevelRange;
  /** Whether it also lists paragraphs by other styles. */
  readonly hasAlternativeSources: boolean;
  readonly showPageNumbers: boolean;
  /** What stands before the page numbers, if not a tab. */
  readonly pageSeparator: string | undefined;
}

/** What can be changed in an instruction. */
export interface TocSwitchChange {
  readonly headingLevels?: LevelRange;
  readonly styles?: readonly (readonly [name: string, level: number])[];
  readonly hyperlinks?: boolean;
  readonly showPageNumbers?: boolean;
  readonly hideWebPageNumbers?: boolean;
  readonly useOutlineLevel?: boolean;
}

type TocSwitch = Omit<TocFieldCodeSwitch, "sourceCode">;

const kinds = {
  headingLevels: "outlineLevels",
  styles: "styles",
  hyperlinks: "hyperlinks",
  showPageNumbers: "omitPageNumbers",
  hideWebPageNumbers: "hideWebPageNumbers",
  useOutlineLevel: "useOutlineLevel",
} as const satisfies Record<keyof TocSwitchChange, TocSwitch["kind"]>;

export function readTocSwitchSettings({ fieldCode: { switches } }: TocNode): TocSwitchSettings {
  const first = (kind: TocSwitch["kind"]) => switches.find((other) => other.kind === kind);
  const [levels, omitted] = [first("outlineLevels"), first("omitPageNumbers")].map(
    (found) => found && parseLevelRange(found.value),
  );
  // Paragraphs with an outline level of their own are listed within the same levels, so they are no other source.
  const headingLevels = levels ?? ALL_LEVELS;
  return {
    headingLevels,
    hasAlternativeSources: Boolean(!levels || first("styles")),
    showPageNumbers: !omitted || omitted[0] > headingLevels[0] || omitted[1] < headingLevels[1],
    pageSeparator: first("pageSeparator")?.value,
  };
}

/** The switches that say a change. Throws for levels and names that no instruction can hold. */
export function buildTocSwitches({ headingLevels, styles, showPageNumbers, ...flags }: TocSwitchChange): TocSwitch[] {
  const switches: TocSwitch[] = [];
  if (headingLevels) {
    const value = headingLevels.join("-");
    assert(parseLevelRange(value) !== undefined, "TOC heading levels must be in ascending order");
    switches.push({ kind: "outlineLevels", value, quoted: true });
  }
  for (const [name, level] of styles ?? []) {
    assert(/^[1-9]$/.test(String(level)), "TOC level must be from 1 to 9");
    assert(
      /^[^,;]+$/.test(name) && name === name.trim(),
      "TOC style name must be nonempty and contain no list separators or surrounding whitespace",
    );
  }
  if (styles?.length) switches.push({ kind: "styles", value: styles.flat().join(), quoted: true });
  if (flags.hyperlinks) switches.push({ kind: "hyperlinks" });
  if (showPageNumbers === false) switches.push({ kind: "omitPageNumbers" });
  if (flags.hideWebPageNumbers) switches.push({ kind: "hideWebPageNumbers" });
  if (flags.useOutlineLevel) switches.push({ kind: "useOutlineLevel" });
  return switches;
}

/** The instruction after a change, with all other switches as they are. Nothing if it would say the same. */
export function changedInstruction({ fieldCode: { switches } }: TocNode, change: TocSwitchChange): string | undefined {
  const named = Object.entries(kinds).filter(([key]) => change[key as keyof TocSwitchChange] !== undefined);
  const kept = switches.filter(({ kind }) => !named.some(([, other]) => other === kind));
  const changed = [...buildTocSwitches(change), ...kept];
  const meaningOf = (all: readonly TocSwitch[]) =>
    all
      .map(({ kind, value }) => `${kind} ${value}`)
      .sort()
      .join();
  return meaningOf(changed) === meaningOf(switches) ? undefined : buildTocInstruction(changed);
}
