/*
 * Computes text measurements in ems from font files on disk, without a canvas. Widths are sums of
 * glyph advances, while heights come from the catalogue and need a file only if it has no metrics.
 * Parsed fonts stay in a map by path that all rulers share.
 */
import { readFileSync } from "node:fs";
import { event } from "@zorvy/signals";
import { create, type Font } from "fontkit";
import { fontCatalogue } from "../fonts/catalogue/fontCatalogue.ts";
import type { StyleKey } from "../fonts/catalogue/styleKey.ts";
import { type AdjustedFace, findFaces } from "../fonts/faces/findFaces.ts";
import { catalogueHeight, type FamilyHeight, toFamilyHeight } from "../text/FamilyHeight.ts";
import type { FontRuler } from "../text/FontRuler.ts";

const fonts = new Map<string, Font>();

function openFont({ file }: AdjustedFace): Font {
  let font = fonts.get(file.path);
  if (!font) fonts.set(file.path, (font = create(readFileSync(file.path)) as Font));
  return font;
}

/**
 * Measures text with the shipped font files, like a renderer on a computer without other fonts:
 * `service.override(fontRuler, FileRuler)`.
 */
export class FileRuler implements FontRuler {
  /**
   * Nothing here fires it, because fonts are read synchronously and a first measurement is already
   * final.
   */
  readonly familyChanged = event<string>();

  measureWidth(family: string, key: StyleKey, text: string): number {
    const faces = findFaces(family, key).map(openFont);
    let width = 0;
    for (const character of text) {
      const code = character.codePointAt(0)!;
      // The first face with the glyph wins. If none has it, the first face supplies its advance
      // for a missing glyph.
      const font = faces.find((font) => font.hasGlyphForCodePoint(code)) ?? faces[0]!;
      // Faces can differ in their units, so each advance is converted to ems before it is added.
      width += font.glyphForCodePoint(code).advanceWidth / font.unitsPerEm;
    }
    return width * (fontCatalogue.get(family)?.stretch ?? 1);
  }

  measureHeight(family: string): FamilyHeight {
    const face = findFaces(family, "normal_400")[0]!;
    return catalogueHeight(face.family) ?? toFamilyHeight(openFont(face));
  }
}
