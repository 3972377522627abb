import type { RangePath } from "@zorvy/ranges";

/** What a user did, as he would say it himself: to what, and what. */
export interface EditSummary {
  readonly thing:
    | "comment"
    | "link"
    | "validation"
    | "rule"
    | "filter"
    | "table"
    | "drawing"
    | "name"
    | "sheet"
    | "cells"
    | "other";
  readonly act: "added" | "deleted" | "moved" | "renamed" | "sorted" | "merged" | "changed";
  /** Whether he wanted to undo that, or to redo it. */
  readonly way?: "undo" | "redo";
  /** Of a sheet. One that is renamed was to get the new one. */
  readonly name?: string | undefined;
  readonly newName?: string;
  readonly range?: RangePath | undefined;
  /** What other users have done to the only cell that he wanted to change, to those that he has cut, or to what pasted formulas read. */
  readonly cause?: "deleted" | "hidden" | "merged" | "moved" | "replaced" | "other";
}
