import { cssColor, cssLength, cssTokensOf } from "./cssValues.ts";
import type { Declarations } from "./StyleSheets.ts";

/** The border on one side of a box. */
export interface CssBorder {
  /** In pixels. */
  width?: number;
  /** The lowercase keyword. "none" and "hidden" mean that there is no border. */
  style?: string;
  /** Six hexadecimal digits. */
  color?: string;
}

type Side = "top" | "right" | "bottom" | "left";

const styleKeyword = /^(none|hidden|solid|dotted|dashed|double|groove|ridge|inset|outset)$/;
const namedWidths = new Map(Object.entries({ thin: 1, medium: 3, thick: 5 }));

/** Parses a value such as "1px solid red", with its parts in any order and all of them optional. */
export function parseCssBorder(value: string): CssBorder {
  const border: CssBorder = {};
  for (const token of cssTokensOf(value.toLowerCase())) {
    const [width, color] = [namedWidths.get(token) ?? cssLength(token), cssColor(token)];
    if (width !== undefined) border.width ??= width;
    else if (styleKeyword.test(token)) border.style ??= token;
    else if (color) border.color ??= color;
  }
  return border;
}

/** Returns the borders of the sides that have any declaration. */
export function readBorders(declarations: Declarations): Partial<Record<Side, CssBorder>> {
  const borders: Partial<Record<Side, CssBorder>> = {};
  for (const [property, value] of declarations) {
    const [found, only, part] = /^border(?:-(top|right|bottom|left))?(?:-(width|style|color))?$/.exec(property) ?? [];
    if (!found) continue;
    const [top = "", right = top, bottom = top, left = right] = part ? cssTokensOf(value) : [value];
    for (const [side, text] of Object.entries({ top, right, bottom, left }) as [Side, string][]) {
      if (!only || only === side)
        borders[side] = { ...(part ? borders[side] : { style: "none" }), ...parseCssBorder(text) };
    }
  }
  return borders;
}
