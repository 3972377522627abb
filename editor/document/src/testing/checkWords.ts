import { renderPdf } from "@zorvy/core";
import { readPaintedText } from "@zorvy/core/testing";
import type { PackageSnapshot } from "@zorvy/core-contracts";
import { AssetManagerBase, assetManager } from "@zorvy/graphics";
import { readFontFile, readPdf, readPdfTexts } from "@zorvy/graphics/testing";
import { DocumentLayout, type PageLayout } from "@zorvy/mapper";
import { service } from "@zorvy/signals";
import { runToEnd } from "@zorvy/utils";
import { ZizoveModel } from "@zorvy/zizove";
import { openPackage } from "@zorvy/zizove/testing";
import { assertSame, TestEditor } from "./openEditor.ts";
import { type CommandSeries, commandsOf, playCommands } from "./playCommands.ts";
import { withSampleImages } from "./sampleImage.ts";

/** There are words to check, and no pictures. */
class NoPictures extends AssetManagerBase {
  override getAsset(): undefined {}
  override async ensureDownload(): Promise<void> {}
}

service.override(assetManager, NoPictures);

/**
 * Runs commands at random selections of a document, and returns its saved package. After each, what stands on the
 * screen has to stand in its PDF and in the saved file, word for word.
 */
export async function checkWords(source: PackageSnapshot, series: CommandSeries): Promise<PackageSnapshot> {
  let saved = source;
  await playCommands(series, async (dice, turns, steps) => {
    const editor = new TestEditor(source);
    const layout = new DocumentLayout(editor.document);
    const runCommand = commandsOf(series.seed);
    const check = async () => {
      runToEnd(layout.update());
      const shown = lettersOn(layout.pages);
      saved = editor.save();
      assertSame(lettersIn(saved), shown, "The saved file");
      const pdf = await renderPdf(layout.pages, { readFont: readFontFile });
      assertSame(withoutBlanks(readPdfTexts(await readPdf(pdf!)).join("")), shown, "The PDF");
    };
    await check();
    for (const _ of turns) {
      runCommand(editor.document, dice, steps);
      await check();
    }
  });
  return withSampleImages(saved);
}

/**
 * What a file shows once it is opened again, in a model of its own: its nodes have the ids of those that are edited.
 */
function lettersIn(saved: PackageSnapshot): string {
  const model = new ZizoveModel({ reactive: false });
  const letters = model.run(() => {
    const layout = new DocumentLayout(openPackage(saved).toDocumentModel());
    runToEnd(layout.update());
    return lettersOn(layout.pages);
  });
  model.destroy();
  return letters;
}

function lettersOn(pages: readonly PageLayout[]): string {
  return withoutBlanks(pages.map(readPaintedText).join(""));
}

/** What shows nothing is drawn or not, and whoever copies a hyphen that breaks no line gets a plain one. */
function withoutBlanks(text: string): string {
  return text.replace(/[\s\p{Cf}\p{Variation_Selector}]/gu, "").replaceAll("\u2011", "-");
}
