import { buildFontString } from "../strings/buildFontString.ts";

const probeText = "abcdefghijklmnopqrstuvwxyzабвгдежзийклмнопрстуфхцчшщъыьэюя";
/** No family has the same widths as both. */
const generics = ["monospace", "serif"];

let context: CanvasRenderingContext2D | undefined;

/**
 * Whether a font family is installed: if it is missing, text has the same width as in the fallback family. Each
 * measurement takes some milliseconds, and one is enough for families that are known to be proportional.
 */
export function isFamilyInstalled(family: string, isProportional = false): boolean {
  const font = buildFontString(family, 100, "normal", "normal", "normal", true, true);
  return (isProportional ? ["monospace"] : generics).some(
    (generic) => measureProbe(`${font}, ${generic}`) !== measureProbe(`100px ${generic}`),
  );
}

function measureProbe(font: string): number {
  context ??= document.createElement("canvas").getContext("2d")!;
  context.font = font;
  return context.measureText(probeText).width;
}
