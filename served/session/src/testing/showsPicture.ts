import type { DrivenWindow } from "@zorvy/main/testing";

/** Whether the window shows the red of the picture from `drawPicture`. */
export const showsPicture = (window: DrivenWindow) =>
  window.evaluate<boolean>(`[...document.querySelectorAll("canvas")].some((canvas) => {
    const context = canvas.width && canvas.height && canvas.getContext("2d");
    const data = context ? context.getImageData(0, 0, canvas.width, canvas.height).data : [];
    for (let at = 0; at < data.length; at += 4) if (data[at] === 0xee && data[at + 1] === 0x44) return true;
  })`);
