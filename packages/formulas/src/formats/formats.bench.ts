/*
 * Times three formats, one general, one grouped decimal and one date, each applied to 100,000
 * growing numbers with Russian conventions.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { numberFormatterOf } from "./numberFormatterOf.ts";

export default ["General", "#,##0.00", "d mmmm yyyy h:mm"].map(
  (code): Benchmark => ({
    name: `formats: 100,000 numbers as ${code}`,
    limit: 200,
    run: () => {
      // The formatter cache outlives a run, so later runs measure formatting without parsing the
      // code again.
      const format = numberFormatterOf(code, { locale: "ru", date1904: false });
      for (let at = 0; at < 100_000; at++) format(at * 1.37);
    },
  }),
);
