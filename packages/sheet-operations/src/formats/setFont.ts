import type { RangePath } from "@zorvy/ranges";
import type { FontNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { cellFormatOf, findOrAddCellXf } from "../styles/cellFormat.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import { updateStyles } from "../styles/updateStyles.ts";
import { copyWithFields } from "./copyWithFields.ts";
import { updateRichTexts } from "./updateRichTexts.ts";

/** The changes of a font. `false` removes a property. */
export type FontChange = Pick<FontNode, "name" | "sz"> & {
  readonly [Field in "b" | "i" | "strike" | "u" | "vertAlign" | "color"]?: FontNode[Field] | false;
};

/** Changes the font of cells, and also of the rich text in them, which has its own fonts. */
export function setFont(context: InstructionContext, paths: readonly RangePath[], change: FontChange): void {
  updateStyles(context, paths, (style) => styleWithFont(context, style, change));
  updateRichTexts(context, paths, (text) => ({
    ...text,
    r: text.r.map((run) => (run.rPr ? { ...run, rPr: fontWith(run.rPr, change, "rFont") } : run)),
  }));
}

/** Returns the style with a changed font. */
export function styleWithFont(context: InstructionContext, style: number, change: FontChange): number {
  const { font, fontId } = cellFormatOf(context.model.styleSheet, style);
  return findOrAddCellXf(context, style, { font: findOrAdd(context, "font", fontWith(font, change, "name"), fontId) });
}

function fontWith<Font extends object>(font: Font, { name, ...change }: FontChange, nameField: "name" | "rFont"): Font {
  // A scheme would still select the theme's font, and family and character set describe the previous font.
  const named = name === undefined ? {} : { [nameField]: name, scheme: false, family: false, charset: false };
  return copyWithFields(font, { ...change, ...named });
}
