import type { DrawingContext } from "@zorvy/graphics";
import { formulaLinkAt, linkIndexOf } from "@zorvy/sheet-operations";
import type { SeenCells } from "./SeenCells.ts";

/** Makes cells with a link to an address one on paper too. Links into the workbook lead nowhere there. */
export function addCellLinks(context: DrawingContext, cells: SeenCells): void {
  const {
    worksheet,
    view: { model, sheet, findLink = () => undefined },
  } = cells;
  const links = worksheet.hyperlinks.hyperlink;
  const index = linkIndexOf(worksheet);
  cells.eachBox((row, col, { x, y, width, height }) => {
    const { target, location } =
      links[index.at(row, col) ?? -1] ?? formulaLinkAt(model, [sheet, row, col], findLink) ?? {};
    if (target) context.addLink(x, y, width, height, location ? `${target}#${location}` : target);
  });
}
