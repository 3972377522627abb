import type { FormatChange } from "../styles/cellFormat.ts";

/** A bar behind the value of a cell, from one share of its width to another. */
export interface DataBar {
  readonly from: number;
  readonly to: number;
  readonly color: string;
}

/** An icon by the name of its set and its place there, counted from the one for the lowest values. */
export interface CellIcon {
  readonly iconSet: string;
  readonly iconId: number;
}

/** What the conditional formats of a sheet make of a cell. */
export interface CellCondition {
  /** The first that counts comes first. Equal changes are the same list. */
  readonly changes: readonly FormatChange[];
  readonly bar?: DataBar;
  readonly icon?: CellIcon;
  readonly hidesValue?: boolean;
}

/** Tells what a rule makes of a cell that it covers, if anything. */
export type RuleReader = (row: number, col: number) => Partial<CellCondition> | undefined;
