import { writeFileSync } from "node:fs";
import type { DrivenWindow } from "./DrivenWindow.ts";

/**
 * Draws a picture in the window and saves it as a PNG or WebP file, depending on the extension. It is 200 by 100 pixels
 * large, red on the left and blue on the right.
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
