import type { Box } from "@zorvy/graphics";
import { CHIP_COLOR } from "@zorvy/sheet-operations";
import type { CellText } from "../formats/CellText.ts";
import type { ResolvedCellFormat } from "../formats/ResolvedCellFormat.ts";
import { CHIP_GAP, type PlacedText, placeChipText, placeText, VERTICAL_SHARES } from "./placeText.ts";

/** Largest size of a button. */
const SIZE = 14;
/** Distance between the button and the edge of its cell or chip. */
const GAPS = { arrow: 1, chip: 4 } as const;
/**
 * Width that a button takes from its cell, in addition to the margins of a chip. On a chip, it partly covers the
 * padding.
 */
export const LIST_BUTTON_WIDTHS = { arrow: SIZE + 2, chip: SIZE - 4 } as const;
/** Height of a chip without text. */
const EMPTY_CHIP_HEIGHT = 15;

type ListView = keyof typeof GAPS;

/** Lays out a value next to the button of its drop-down list. Leaves the button out if it would cut off the value. */
export function placeTextWithListButton(
  format: ResolvedCellFormat,
  text: CellText,
  box: Box,
  view: ListView,
  chip: string | undefined,
): PlacedText {
  const place = (space: number) =>
    chip
      ? placeChipText(format, text, box, chip, space)
      : placeText(format, text, { ...box, width: box.width - space });
  const [whole, beside] = [place(0), place(LIST_BUTTON_WIDTHS[view])];
  const isCut = !!beside.clip || !!beside.overflow || (beside.turn?.scale ?? 1) < 1;
  // Numbers are rounded if they have little space.
  if (isCut || (text.number && plainTextOf(beside) !== plainTextOf(whole))) return whole;
  const listButton = findButtonBox(format, beside.chip ?? box, view);
  return listButton ? { ...beside, listButton } : whole;
}

/** Lays out the button, and the chip, of a cell without a value. */
export function placeEmptyListButton(format: ResolvedCellFormat, box: Box, view: ListView): PlacedText {
  const height = Math.min(EMPTY_CHIP_HEIGHT, box.height - 4);
  const inner = {
    x: box.x + CHIP_GAP,
    width: box.width - 1 - 2 * CHIP_GAP,
    y: alignedTop(format, box, height),
    height,
  };
  const isChip = view === "chip" && height > 0 && inner.width > height;
  const chip = isChip ? { ...inner, color: CHIP_COLOR } : undefined;
  const listButton = findButtonBox(format, chip ?? box, view);
  return { lines: [], clip: undefined, turn: undefined, overflow: undefined, chip, listButton };
}

function findButtonBox(format: ResolvedCellFormat, box: Box, view: ListView): Box | undefined {
  const height = view === "chip" ? box.height : Math.min(SIZE, box.height - 4);
  if (height < SIZE / 2 || box.width < 2 * SIZE) return undefined;
  const x = box.x + box.width - (view === "chip" ? 0 : 1) - GAPS[view] - SIZE;
  return { x, y: view === "chip" ? box.y : alignedTop(format, box, height), width: SIZE, height };
}

/** Returns the top of an element that is aligned vertically like the text of its cell. */
function alignedTop({ vertical }: ResolvedCellFormat, { y, height: whole }: Box, height: number): number {
  return y + 1 + Math.round(VERTICAL_SHARES[vertical] * (whole - 3 - height));
}

function plainTextOf({ lines }: PlacedText): string {
  return lines.flatMap(({ line }) => line.pieces.map(({ text }) => text)).join("");
}
