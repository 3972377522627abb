import { MAX_COLUMNS, MAX_ROWS, toA1Text } from "@zorvy/ranges";

/**
 * Converts a reference in R1C1 notation, such as "R[-1]C2" or "Data!R1C1:R5C3", to A1 notation. Relative parts start
 * from the given cell.
 */
export function convertR1C1ToA1(text: string, row: number, column: number): string | undefined {
  const [, sheet = "", cells = ""] = /^(.*!)?([^!]*)$/.exec(text) ?? [];
  const corners = cells.split(":").map((corner) => {
    const match = /^R(\[-?\d+\]|\d+)?C(\[-?\d+\]|\d+)?$/i.exec(corner);
    if (!match) return undefined;
    const [top, left] = [lineAt(match[1], row), lineAt(match[2], column)];
    return top >= 0 && left >= 0 && top < MAX_ROWS && left < MAX_COLUMNS ? toA1Text([top, left, top, left]) : undefined;
  });
  return corners.includes(undefined) ? undefined : sheet + corners.join(":");
}

function lineAt(text: string | undefined, own: number): number {
  if (text === undefined) return own;
  return text.startsWith("[") ? own + Number(text.slice(1, -1)) : Number(text) - 1;
}
