import { runToEnd } from "@zorvy/utils";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { commit, largeWorkbook } from "../testing/largeWorkbook.ts";
import { replaceInCells } from "./replaceInCells.ts";
import { searchCells } from "./searchCells.ts";

/** 20,000 rows of 10 columns, half of them texts. */
const query = (text: string) => ({ text, isCaseSensitive: false, paths: [[0, 0, 0, 19_999, 9]] as const });

export default [
  {
    name: "search: find in 200,000 cells",
    limit: 500,
    prepare: largeWorkbook,
    run: (model) => runToEnd(searchCells(model, query("99"), "ru")),
  },
  {
    name: "search: replace in 100,000 cells",
    limit: 2000,
    prepare: async () => {
      const model = await largeWorkbook();
      return { model, matches: runToEnd(searchCells(model, query("строка"), "ru")) };
    },
    run: ({ model, matches }) =>
      commit(model, (context) => replaceInCells(context, matches, { ...query("строка"), value: "Запись" })),
  },
] satisfies Benchmark[];
