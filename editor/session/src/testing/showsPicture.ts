import type { DrivenDocument } from "@zorvy/main/testing";

/** Whether a page shows something red, as the picture of `drawPicture` is. */
export const showsPicture = (window: DrivenDocument) =>
  window.evaluate<boolean>(`[...document.querySelectorAll(".zrv-page canvas")].some((canvas) => {
    const { data } = canvas.getContext("2d").getImageData(0, 0, canvas.width, canvas.height);
    for (let at = 0; at < data.length; at += 4) if (data[at] === 0xee && data[at + 1] === 0x44) return true;
  })`);
