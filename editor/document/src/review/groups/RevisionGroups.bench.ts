/*
 * Measures how long reading the groups takes in a document of 2,500 paragraphs, with opening it
 * left out of the time.
 */
import { assert } from "@zorvy/utils";
import type { Benchmark } from "../../../../../scripts/build/benchmark.ts";
import { openEditor } from "../../testing/index.ts";
import { del, ins, p, run } from "../../testing/xml.ts";
import { revisionGroups } from "./RevisionGroups.ts";

/**
 * Plain text separates the insertion from the deletion, so each paragraph yields two groups: 2,500
 * × 2 = 5,000.
 */
const paragraph = (index: number) =>
  p(run("стороны ") + ins(run(`срок ${index}`)) + run(" договорились ") + del(run(`цена ${index}`)));

export default [
  {
    name: "review: group 5,000 tracked changes",
    limit: 500,
    rounds: 3,
    async run() {
      await openEditor(Array.from({ length: 2500 }, (_, index) => paragraph(index)).join(""));
      const start = performance.now();
      assert(revisionGroups.groups.length === 5000, "Each change is a group");
      return performance.now() - start;
    },
  },
] satisfies Benchmark[];
