import { err, type Failure } from "@zorvy/utils";

/** Why an operation can't be done. The page has a text for each. */
export type Refusal =
  | "array-in-merge"
  | "array-in-sort"
  | "array-in-table"
  | "cell-has-thread"
  | "changes-query-table"
  | "deletes-table-header"
  | "fill-meets-values"
  | "filter-meets-table"
  | "formula-in-table-header"
  | "formula-too-long"
  | "hides-everything"
  | "in-pivot-table"
  | "invalid-name"
  | "invalid-value"
  | "last-visible-sheet"
  | "link-too-long"
  | "list-too-long"
  | "locked-cells"
  | "merge-in-table"
  | "moves-table-column"
  | "name-taken"
  | "name-too-long"
  | "no-name"
  | "no-series"
  | "no-worksheet"
  | "part-of-array"
  | "paste-leaves-sheet"
  | "paste-too-large"
  | "pushes-cells-off"
  | "ranges-apart"
  | "reserved-name"
  | "restricted-symbols"
  | "same-name"
  | "selections-overlap"
  | "splits-array"
  | "table-without-header"
  | "tables-overlap"
  | "tears-filter"
  | "tears-merge"
  | "tears-pivot-table"
  | "tears-table"
  | "text-too-long"
  | "too-many-comments"
  | "too-many-number-formats"
  | "too-many-series";

/** What an operation returns when it can't be done. The page drops the bundle. */
export function refuse<const Reason extends Refusal>(reason: Reason): Failure<Reason> {
  return err(reason);
}
