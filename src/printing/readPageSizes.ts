/** In points. */
export interface PageSize {
  width: number;
  height: number;
}

const PAGE = /^<<\n\/Type \/Page\n(?:\/.*\n)*?\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/gm;

/**
 * Returns the page sizes of a PDF that an editor has written. Such a PDF contains its page dictionaries uncompressed
 * and in order.
 */
export function readPageSizes(pdf: Buffer): PageSize[] {
  return Array.from(pdf.toString("latin1").matchAll(PAGE), ([, width, height]) => ({
    width: Number(width),
    height: Number(height),
  }));
}
