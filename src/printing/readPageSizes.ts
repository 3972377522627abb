/** In points. */
export interface PageSize {
  width: number;
  height: number;
}

const PAGE = /^<<\n\/Type \/Page\n(?:\/.*\n)*?\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/gm;

/** The pages of a PDF that an editor has written: it leaves their dictionaries uncompressed, and in their order. */
export function readPageSizes(pdf: Buffer): PageSize[] {
  return Array.from(pdf.toString("latin1").matchAll(PAGE), ([, width, height]) => ({
    width: Number(width),
    height: Number(height),
  }));
}
