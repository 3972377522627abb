import { writeFileSync } from "node:fs";
import type { DrivenWindow } from "./DrivenWindow.ts";

/**
 * Writes a PNG or WebP file, as its name says, of 200 by 100 pixels, red on the left and blue on the right. The window
 * draws it.
 */
export async function drawPicture(window: DrivenWindow, path: string): Promise<void> {
  const address = await window.evaluate<string>(`(() => {
    const canvas = Object.assign(document.createElement("canvas"), { width: 200, height: 100 });
    const context = canvas.getContext("2d");
    for (const [x, fillStyle] of [[0, "#e44"], [100, "#48e"]]) Object.assign(context, { fillStyle }).fillRect(x, 0, 100, 100);
    return canvas.toDataURL("image/${path.endsWith(".webp") ? "webp" : "png"}");
  })()`);
  writeFileSync(path, address.split(",")[1]!, "base64");
}
