import { unitRatios } from "@zorvy/utils";

const paper = (w: number, h: number) => ({
  w: w * unitRatios.pixelsPerMillimeter,
  h: h * unitRatios.pixelsPerMillimeter,
});

/** Paper sizes in pixels, in portrait orientation. Their names are the same in all languages. */
export const papers = {
  A3: paper(297, 420),
  A4: paper(210, 297),
  A5: paper(148, 210),
  B5: paper(176, 250),
  Letter: paper(215.9, 279.4),
  Legal: paper(215.9, 355.6),
};
