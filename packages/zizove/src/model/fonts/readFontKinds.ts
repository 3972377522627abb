import type { FontKind } from "@zorvy/graphics";
import type { Typed } from "@zorvy/xsd-types";

/** Reads the kinds of font families from the font table of a file. Families without this information are omitted. */
export function readFontKinds({ children }: Typed<"w:CT_FontsList">): Record<string, FontKind> {
  const kinds: Record<string, FontKind> = {};
  for (const font of children as Typed<"w:CT_Font">[]) {
    const kind = font.name && (readPanose(font.panose1?.val) ?? readFamily(font));
    if (kind) kinds[font.name!] = kind;
  }
  return kinds;
}

/**
 * A PANOSE classification consists of ten two-digit hexadecimal numbers, including the family kind, the serif style and
 * the proportion.
 */
function readPanose(digits = ""): FontKind | undefined {
  const [kind = 0, serifs = 0, , proportion] = (digits.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));
  const isLatinText = kind === 2;
  if (!isLatinText) return undefined;
  if (proportion === 9) return "monospace";
  return serifs > 10 ? "sans-serif" : serifs > 1 ? "serif" : undefined;
}

/**
 * The family is only reliable with a known pitch: programs write "roman" and "default" for fonts that they don't have.
 */
function readFamily({ family, pitch }: Typed<"w:CT_Font">): FontKind | undefined {
  if (pitch?.val === "fixed") return "monospace";
  if (pitch?.val !== "variable") return undefined;
  return family?.val === "roman" ? "serif" : family?.val === "swiss" ? "sans-serif" : undefined;
}
