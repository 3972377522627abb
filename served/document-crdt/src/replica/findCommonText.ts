/** A piece of text, and its index `at` in the other text if it occurs there. */
export interface TextPiece {
  readonly text: string;
  readonly at: number | undefined;
}

/** Maximum product of the lengths of compared texts. */
const LARGEST = 250_000;

/** Divides a text into pieces that another text contains in the same order, and the others. */
export function findCommonText(text: string, other: string): TextPiece[] {
  const at = other.indexOf(text);
  if (at >= 0) return [{ text, at }];
  const places = text.length * other.length > LARGEST ? [] : commonPlaces(text, other);
  const pieces: { text: string; at: number | undefined }[] = [];
  for (const [index, letter] of [...text.split("")].entries()) {
    const last = pieces.at(-1);
    const place = places[index];
    if (
      last &&
      (place === undefined ? last.at === undefined : last.at !== undefined && place === last.at + last.text.length)
    ) {
      last.text += letter;
    } else pieces.push({ text: letter, at: place });
  }
  return pieces;
}

/** Returns the index of each character in the other text, or `undefined`. */
function commonPlaces(text: string, other: string): (number | undefined)[] {
  const width = other.length + 1;
  const lengths = new Uint32Array((text.length + 1) * width);
  for (let i = text.length - 1; i >= 0; i--) {
    for (let j = other.length - 1; j >= 0; j--) {
      const [below, beside] = [lengths[(i + 1) * width + j]!, lengths[i * width + j + 1]!];
      lengths[i * width + j] = text[i] === other[j] ? lengths[(i + 1) * width + j + 1]! + 1 : Math.max(below, beside);
    }
  }
  const places: (number | undefined)[] = [];
  for (let i = 0, j = 0; i < text.length && j < other.length; ) {
    if (text[i] === other[j]) places[i++] = j++;
    else if (lengths[(i + 1) * width + j]! >= lengths[i * width + j + 1]!) i++;
    else j++;
  }
  return places;
}
