import type { Box, Size } from "@zorvy/graphics";

/** Where a picture lies in its cell: as large as fits, and where the alignment of the cell puts it. */
export function fitImageInCell(image: Size, cell: Box, align: string | undefined, valign: string): Box {
  const scale = image.width && image.height ? Math.min(cell.width / image.width, cell.height / image.height) : 0;
  const [width, height] = [image.width * scale, image.height * scale];
  const before = align === "center" ? 0.5 : align === "right" ? 1 : 0;
  const above = valign === "top" ? 0 : valign === "center" ? 0.5 : 1;
  return { x: cell.x + before * (cell.width - width), y: cell.y + above * (cell.height - height), width, height };
}
