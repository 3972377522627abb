/*
 * Measures writing a long text document as PDF. Words are placed by their measured widths and
 * painted one at a time, and a run fails if the finished file is empty. The preparation must come
 * first, because it installs the ruler that reads widths from font files.
 */
import { service } from "@zorvy/signals";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { paintText } from "../drawing/paintText.ts";
import { parseFontString } from "../fonts/strings/parseFontString.ts";
import { FileRuler } from "../testing/FileRuler.ts";
import { readFontFile } from "../testing/readFontFile.ts";
import { fontRuler } from "../text/FontRuler.ts";
import { type TextSizeAttributes, textMeasurer } from "../text/LayoutTextMeasurer.ts";
import { PdfFile } from "./PdfFile.ts";

const looks = ["12pt Times New Roman", "bold 12pt Times New Roman", "11pt Calibri"].map(
  (fontString): TextSizeAttributes => ({
    fontFamily: parseFontString(fontString, true).name,
    fontString,
    fontStringWithoutVertAlign: fontString,
    vertAlign: "baseline",
    caps: undefined,
    spacing: undefined,
  }),
);
const words = "Съешь ещё этих мягких французских булок, да выпей же чаю: договор № 25 вступает в силу".split(" ");

/** Writes 100 pages of 50 lines, with each word drawn separately, as in justified text. */
async function writePages(): Promise<Blob> {
  const pdf = new PdfFile({ readFont: readFontFile });
  for (let page = 0; page < 100; page++) {
    await pdf.addPage(794, 1123, (context) => {
      for (let line = 0; line < 50; line++) {
        const look = looks[line % 10 ? 0 : 1 + (page % 2)]!;
        let x = 76;
        // Starting at `line + page` varies the words between neighbouring lines. `x` is tested
        // before a word is painted, so the last one may extend past 650.
        for (let index = line + page; x < 650; index++) {
          const word = words[index % words.length]!;
          paintText(context, word, x, 90 + line * 20, look);
          x += textMeasurer.widthOf(word, look) + 5;
        }
      }
    });
  }
  return pdf.finish();
}

export default [
  {
    name: "pdf: 100 pages of text",
    limit: 1000,
    prepare: () => {
      service.destroy();
      service.override(fontRuler, FileRuler);
    },
    run: async () => {
      if (!(await writePages()).size) throw new Error("Nothing was written");
    },
  },
] satisfies Benchmark<any>[];
