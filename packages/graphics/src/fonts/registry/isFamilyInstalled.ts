import { buildFontString } from "../strings/buildFontString.ts";

const probeText = "abcdefghijklmnopqrstuvwxyzабвгдежзийклмнопрстуфхцчшщъыьэюя";
/** No family has the widths of both. */
const generics = ["monospace", "serif"];

let context: CanvasRenderingContext2D | undefined;

/** Whether the machine has a font family: text with it is as wide as in another family only where it is missing. */
export function isFamilyInstalled(family: string): boolean {
  const font = buildFontString(family, 100, "normal", "normal", "normal", true, true);
  return generics.some((generic) => measureProbe(`${font}, ${generic}`) !== measureProbe(`100px ${generic}`));
}

function measureProbe(font: string): number {
  context ??= document.createElement("canvas").getContext("2d")!;
  context.font = font;
  return context.measureText(probeText).width;
}
