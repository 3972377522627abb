/*
 * Shows the print pages as a scrollable list of canvases, each scaled to fit the same room. A page
 * is painted with its cells first, and again when its drawings have arrived. Sizes come from the
 * page setup of the workbook, both for the layout and for the bitmap.
 */
import { VirtualList } from "@zorvy/design-system";
import { type Size, toDrawingContext } from "@zorvy/graphics";
import type { PrintedWorkbook, PrintPage } from "@zorvy/grid";
import { logger } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useLayoutEffect, useRef } from "react";
import { t } from "./messages.ts";
import { printSnapshotService } from "./PrintSnapshotService.ts";

/** In pixels: the maximum size of a page in the list. */
const ROOM = { width: 700, height: 620 };
const GAP = 16;

/** The pages one below the other. Only the visible ones are painted. */
export const PageList = observer(() => {
  const { pages, workbook } = printSnapshotService;
  // There has to be at least one page. Its scaled height serves as the usual height of the list
  // items.
  const first = workbook.setupOf(pages[0]!);
  return (
    <VirtualList
      label={t("pages")}
      items={pages}
      keyOf={keyOf}
      usualHeight={Math.round(first.height * scaleFor(first))}
      gap={GAP}
    >
      {(page) => <PageView page={page} workbook={workbook} />}
    </VirtualList>
  );
});

function scaleFor({ width, height }: Size): number {
  // The tighter side decides: a page of 1400 by 1000 gets min(0.5, 0.62) = 0.5 and is shown as 700
  // by 500. Smaller pages are enlarged.
  return Math.min(ROOM.width / width, ROOM.height / height);
}

function keyOf({ path: [sheet], box }: PrintPage): string {
  // Sheet and corner together identify a page, as boxes on different sheets may start at the same
  // point.
  return [sheet, box.x, box.y].join();
}

function PageView({ page, workbook }: { page: PrintPage; workbook: PrintedWorkbook }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const setup = workbook.setupOf(page);
  const scale = scaleFor(setup);
  const [width, height] = [Math.round(setup.width * scale), Math.round(setup.height * scale)];
  useLayoutEffect(() => {
    let isShown = true;
    const paint = (drawings: Parameters<PrintedWorkbook["paint"]>[2]) => {
      // Drawings may arrive after the page has left the list or changed, when this canvas must no
      // longer be painted from here.
      if (isShown) paintOn(canvas.current!, page, workbook, drawings, scale);
    };
    // The cells are painted first, before charts and pictures are loaded.
    paint([]);
    workbook
      .drawingsOn(page)
      .then((drawings) => (drawings.length || workbook.hasCellPictures) && paint(drawings))
      .catch((error) => logger.error("The drawings of a page can't be shown", "print", { error }));
    return () => {
      isShown = false;
    };
  }, [page, workbook, scale]);
  return <canvas ref={canvas} className="zrv-print-page" style={{ width, aspectRatio: width / height }} />;
}

function paintOn(
  canvas: HTMLCanvasElement,
  page: PrintPage,
  workbook: PrintedWorkbook,
  drawings: Parameters<PrintedWorkbook["paint"]>[2],
  scale: number,
): void {
  // With a scale of 0.5 and two device pixels per CSS pixel the ratio is 1, so the bitmap has
  // twice the shown width and stays sharp.
  const ratio = scale * devicePixelRatio;
  const { width, height } = workbook.setupOf(page);
  // Setting the size also clears the canvas and resets its transform, so the scale below doesn't
  // add up over repeated paints.
  Object.assign(canvas, { width: Math.round(width * ratio), height: Math.round(height * ratio) });
  const context = toDrawingContext(canvas.getContext("2d", { alpha: false })!);
  context.fillStyle = "#ffffff";
  // A canvas without alpha starts out black. It is filled before scaling, because its size is in
  // bitmap pixels.
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.scale(ratio, ratio);
  workbook.paint(context, page, drawings);
}
