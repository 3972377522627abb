/*
 * Times the measuring of 100,000 words in one fixed font. The setup resets the services, replaces
 * the font ruler and hands its words to the timed part, which adds up their widths.
 */
import { service } from "@zorvy/signals";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { FileRuler } from "../testing/FileRuler.ts";
import { fontRuler } from "./FontRuler.ts";
import { type TextSizeAttributes, textMeasurer } from "./LayoutTextMeasurer.ts";

const look: TextSizeAttributes = {
  fontFamily: "Calibri",
  fontString: "12pt Calibri",
  fontStringWithoutVertAlign: "12pt Calibri",
  vertAlign: "baseline",
  caps: undefined,
  spacing: undefined,
};

/** Returns words of 3 to 14 letters, of which each occurs several times. */
function makeWords(): string[] {
  const letters = "оеаинтсрвлкмдпуяыьгзбчйхжшюцщэфъ";
  return Array.from({ length: 100_000 }, (_, index) => {
    // Seeds repeat after 30,011 words, so each occurs three or four times. Index 1 gives 7919,
    // whose remainder 11 makes a word of 14 letters.
    const seed = (index * 7919) % 30_011;
    return Array.from({ length: 3 + (seed % 12) }, (_, at) => letters[(seed >> (at % 9)) % 32]).join("");
  });
}

export default [
  {
    name: "text: the room that 100,000 words take, never measured before",
    limit: 100,
    prepare: () => {
      service.destroy();
      service.override(fontRuler, FileRuler);
      return makeWords();
    },
    run: (words: string[]) => {
      let width = 0;
      for (const word of words) width += textMeasurer.measure(word, look).width;
      // Also catches NaN, which a comparison with zero would miss.
      if (!(width > 0)) throw new Error("Nothing was measured");
    },
  },
] satisfies Benchmark<any>[];
