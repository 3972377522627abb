import { defaultCellFont } from "@zorvy/sheet-operations";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import { resolveDrawingColor } from "./resolveDrawingColor.ts";

/** The font of text in a chart. */
export interface RunFont {
  readonly family: string;
  /** In points. */
  readonly size: number;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
  readonly color: string;
}

type RunProperties = PartNode<"a:CT_TextCharacterProperties">;
type TextBody = PartNode<"a:CT_TextBody">;

const TEXT_COLOR = { schemeClr: { val: "tx1", colorTransforms: [] } };

/** The default font of titles and legends. */
export function defaultFont({ styleSheet, theme }: SpreadsheetModel, size: number): RunFont {
  const family = defaultCellFont(styleSheet).name ?? "Calibri";
  const color = resolveDrawingColor(TEXT_COLOR, theme) ?? "#000000";
  return { family, size, isBold: false, isItalic: false, isUnderlined: false, color };
}

/** The default font of axes and data labels: the body font of the theme. */
export function defaultAxisFont(model: SpreadsheetModel, size: number): RunFont {
  const font = defaultFont(model, size);
  return { ...font, family: familyOf(model, "+mn-lt") ?? font.family };
}

/** Applies the properties of a text run to the font `under`, which remains where the run has no properties. */
export function getRunFont(model: SpreadsheetModel, run: RunProperties | undefined, under: RunFont): RunFont {
  if (!run) return under;
  const { latin, sz, b, i, u, solidFill } = run;
  return {
    family: familyOf(model, latin?.typeface) ?? under.family,
    size: sz ? sz / 100 : under.size,
    isBold: b ?? under.isBold,
    isItalic: i ?? under.isItalic,
    isUnderlined: u === undefined ? under.isUnderlined : u !== "none",
    color: resolveDrawingColor(solidFill, model.theme) ?? under.color,
  };
}

/** Returns the font of the first paragraph of a text body, which is also that of the labels of its element. */
export function getBodyFont(model: SpreadsheetModel, body: TextBody | undefined, under: RunFont): RunFont {
  return getRunFont(model, body?.p[0]?.pPr?.defRPr, under);
}

/** Returns the text of a body, with a line for each paragraph. */
export function getBodyText(body: TextBody | undefined): string {
  const lines = body?.p.map(({ runs }) => runs.map((run) => (run.t_ === "a_br" ? "\n" : (run.t?.v_ ?? ""))).join(""));
  return lines?.join("\n") ?? "";
}

const THEME_FONTS = { mj: "majorFont", mn: "minorFont" } as const;
const SCRIPTS = { lt: "latin", ea: "ea", cs: "cs" } as const;

/** Parses a reference to a theme font, such as "+mn-lt". */
function parseThemeFontReference(typeface: string) {
  const [, type, script] = /^[+-](mj|mn)-(lt|ea|cs)$/.exec(typeface.trim()) ?? [];
  if (!type) return undefined;
  const [fontType, scriptType] = [THEME_FONTS[type as "mj"], SCRIPTS[script as "lt"]];
  return { fontType, scriptType };
}

function familyOf({ theme }: SpreadsheetModel, typeface = ""): string | undefined {
  const reference = parseThemeFontReference(typeface);
  if (!reference) return typeface.startsWith("+") ? undefined : typeface || undefined;
  return theme.themeElements?.fontScheme?.[reference.fontType]?.[reference.scriptType]?.typeface || undefined;
}
