import { assert } from "@zorvy/utils";
import {
  buildTocInstruction,
  type LevelRange,
  parseLevelRange,
  type TocFieldCodeSwitch,
  type TocNode,
} from "@zorvy/zizove";

/** The levels in a new table of contents. */
export const PRESET_LEVELS: LevelRange = [1, 3];
const ALL_LEVELS: LevelRange = [1, 9];

/** The settings in the field instruction of a table of contents. */
export interface TocSwitchSettings {
  readonly headingLevels: LevelRange;
  /** Whether it also lists paragraphs with other styles than headings. */
  readonly hasAlternativeSources: boolean;
  readonly showPageNumbers: boolean;
  /** The text before the page numbers, or `undefined` for a tab. */
  readonly pageSeparator: string | undefined;
}

/** The settings that can be changed in the field instruction. */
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
  // Paragraphs with a direct outline level are listed within the same levels, so they don't count as an alternative
  // source.
  const headingLevels = levels ?? ALL_LEVELS;
  return {
    headingLevels,
    hasAlternativeSources: Boolean(!levels || first("styles")),
    showPageNumbers: !omitted || omitted[0] > headingLevels[0] || omitted[1] < headingLevels[1],
    pageSeparator: first("pageSeparator")?.value,
  };
}

/** Returns the field switches for a change. Throws if a level or name can't be stored in an instruction. */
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

/**
 * Returns the changed field instruction, which keeps all other switches. Returns `undefined` if nothing would change.
 */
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
