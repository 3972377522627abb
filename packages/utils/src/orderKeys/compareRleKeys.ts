import { VError } from "../errors/VError.ts";

const isDigit = (code: number) => code >= 48 && code <= 57;

/**
 * Compares two order keys as if their runs were expanded: "y2" is "yy" and so comes after "yx". A key comes after its
 * own prefixes.
 */
export function compareRleKeys(x: string, y: string): -1 | 0 | 1 {
  if (!x || !y) throw new VError("Cannot compare an empty index", { additional: { x, y } });
  if (x === y) return 0;
  let i = 0;
  while (i < x.length && x.charCodeAt(i) === y.charCodeAt(i)) i++;
  // After the end of a key the code is NaN, which is neither a digit nor equal to anything.
  const a = x.charCodeAt(i);
  const b = y.charCodeAt(i);
  if (!isDigit(a) && !isDigit(b)) return order(a, b);

  // The lengths of a run differ. After the shorter run, compare its next letter with the letter of the longer run.
  const endOfX = endOfRun(x, i);
  const endOfY = endOfRun(y, i);
  let letter = i - 1;
  while (isDigit(x.charCodeAt(letter))) letter--;
  const isLonger = endOfX === endOfY ? a > b : endOfX > endOfY;
  return isLonger
    ? order(x.charCodeAt(letter), y.charCodeAt(endOfY))
    : order(x.charCodeAt(endOfX), x.charCodeAt(letter));
}

function endOfRun(key: string, index: number): number {
  while (isDigit(key.charCodeAt(index))) index++;
  return index;
}

/** Compares two letters. NaN means the end of a key and comes first. */
function order(a: number, b: number): -1 | 0 | 1 {
  if (a === b) return 0;
  return Number.isNaN(a) || a < b ? -1 : 1;
}
