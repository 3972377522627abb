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

/** Disables loading pictures, because only text is compared. */
class NoPictures extends AssetManagerBase {
  override getAsset(): undefined {}
  override async ensureDownload(): Promise<void> {}
}

service.override(assetManager, NoPictures);

/**
 * Runs random commands in a document, and returns its saved package. After each command, checks that the text on the
 * pages equals that of the PDF and of the saved file.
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
 * Returns the displayed text of a saved file. Uses a separate model, because its nodes have the same ids as the edited
 * ones.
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

/**
 * Ignores invisible characters, which may be missing in the PDF, and the difference between hyphens, because a
 * non-breaking one is copied as a normal one.
 */
function withoutBlanks(text: string): string {
  return text.replace(/[\s\p{Cf}\p{Variation_Selector}]/gu, "").replaceAll("\u2011", "-");
}
