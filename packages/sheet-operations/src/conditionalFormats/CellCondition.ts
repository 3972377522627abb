import type { FormatChange } from "../styles/cellFormat.ts";

/** A bar behind the value of a cell. `from` and `to` are relative to the width of the cell. */
export interface DataBar {
  readonly from: number;
  readonly to: number;
  readonly color: string;
}

/** An icon, by the name of its set and its index there, beginning with the icon for the lowest values. */
export interface CellIcon {
  readonly iconSet: string;
  readonly iconId: number;
}

/** The results of conditional formats for a cell. */
export interface CellCondition {
  /** In order of priority. Equal changes share the same array. */
  readonly changes: readonly FormatChange[];
  readonly bar?: DataBar;
  readonly icon?: CellIcon;
  readonly hidesValue?: boolean;
}

/** Returns the result of a rule for a cell that it covers, or `undefined` if it doesn't apply. */
export type RuleReader = (row: number, col: number) => Partial<CellCondition> | undefined;
