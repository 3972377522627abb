import { buildFontString } from "../strings/buildFontString.ts";

const probeText = "abcdefghijklmnopqrstuvwxyzабвгдежзийклмнопрстуфхцчшщъыьэюя";
/** No family has the widths of both. */
const generics = ["monospace", "serif"];

let context: CanvasRenderingContext2D | undefined;

/**
 * Whether the machine has a font family: text with it is as wide as in another family only where it is missing. Each
 * look at another family takes the browser some milliseconds, and one is enough where the letters are known to differ
 * in width.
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
