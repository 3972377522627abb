import type { FormattedText, SegmentFont, TextSegment } from "@zorvy/grid";
import type { CellPath, RangePath } from "@zorvy/ranges";
import { type InstructionContext, setFont, writeCellText } from "@zorvy/sheet-operations";
import { isEqual } from "@zorvy/utils";
import { getRichEditText } from "./getRichEditText.ts";
import { toCellFont, toCellText } from "./toCellText.ts";

/**
 * Writes edited text into its cell. A font that applies to the whole text becomes the font of the cell, unless the cell
 * contained rich text before.
 */
export function writeTypedText(
  context: InstructionContext,
  path: CellPath,
  text: FormattedText,
  arrayPath?: RangePath,
) {
  const font = getRichEditText(context.model, path) ? undefined : commonFont(text.segments);
  if (!font) return writeCellText(context, path, toCellText(text), { arrayPath });
  const [sheet, row, col] = path;
  setFont(context, [[sheet, row, col, row, col]], toCellFont(font));
  return writeCellText(context, path, text.plainText, { arrayPath });
}

function commonFont([first, ...others]: readonly TextSegment[]): SegmentFont | undefined {
  const fontOf = ({ text: _, ...font }: TextSegment) => font;
  if (!first || !Object.keys(fontOf(first)).length) return undefined;
  return others.every((other) => isEqual(fontOf(other), fontOf(first))) ? fontOf(first) : undefined;
}
