import { parseColor } from "@zorvy/utils";
import type { PdfText } from "./PdfCanvasContext.ts";
import type { EncodedText, PdfFace } from "./PdfFace.ts";
import { pdfNumber as n } from "./pdfNumber.ts";

/** The tangent of the angle of slanted letters, twelve degrees. */
const SLANT = 0.2126;
/** Difference in width that isn't visible, in pixels. */
const UNSEEN = 0.3;

/**
 * Consecutive texts on one baseline with the same font and colour. They are written together, so that users can select
 * and find them as one.
 */
interface Line {
  look: string;
  /** The start position, as a transformation matrix. */
  place: string;
  code: string;
  meaning: string | undefined;
  /** The current end position, and the width of a thousandth of the font size. */
  x: number;
  unit: number;
}

/** Writes the texts of a page. Each is scaled to its layout width, whichever font draws it. */
export class PdfTextWriter {
  readonly #output: string[];
  #line: Line | undefined;

  constructor(output: string[]) {
    this.#output = output;
  }

  /** `meaning` is the text that users copy, if it doesn't follow from the glyphs. */
  write(text: PdfText, encoded: EncodedText, { embedded, face }: PdfFace, size: number, meaning?: string): void {
    const { x, baselineY, width, spacing, color, outlined } = text;
    const ownWidth = (encoded.width / 1000) * size;
    const room = width - spacing * text.text.length;
    const stretch = room > 0 && ownWidth > 0 && Math.abs(room - ownWidth) > UNSEEN ? room / ownWidth : 1;

    let look = `/${embedded.id} ${n(size)} Tf ${n(spacing / stretch)} Tc ${n(stretch * 100)} Tz`;
    if (outlined) look = `2 Tr ${look}`;
    else if (face.needsWeight) {
      const [red, green, blue] = parseColor(color).map((channel) => n(channel / 255));
      look = `${red} ${green} ${blue} RG ${n(size / 30)} w 2 Tr ${look}`;
    }
    const line = this.#line;
    if (line && !meaning && !line.meaning && line.look === look && line.place.endsWith(` ${n(baselineY)} Tm`)) {
      const gap = (x - line.x) / line.unit;
      if (Math.abs(gap) >= 1) line.code += n(-gap, 0);
      line.code += encoded.code;
    } else {
      this.end();
      // The y axis of the page points downwards, that of glyphs upwards.
      const place = `1 0 ${face.needsSlant ? SLANT : 0} -1 ${n(x)} ${n(baselineY)} Tm`;
      this.#line = { look, place, code: encoded.code, meaning, x, unit: (size / 1000) * stretch };
    }
    this.#line!.x = x + ownWidth * stretch + spacing * text.text.length;
  }

  /** Ends the current line, before anything else is drawn. */
  end(): void {
    if (!this.#line) return;
    const { look, place, code, meaning } = this.#line;
    const glyphs = `[${code.replaceAll("><", "")}] TJ`;
    this.#output.push(`q BT ${look} ${place} ${meaning ? standingFor(meaning, glyphs) : glyphs} ET Q`);
    this.#line = undefined;
  }
}

function standingFor(text: string, glyphs: string): string {
  let codes = "";
  for (let index = 0; index < text.length; index++) codes += text.charCodeAt(index).toString(16).padStart(4, "0");
  return `/Span <</ActualText <feff${codes}>>> BDC ${glyphs} EMC`;
}
