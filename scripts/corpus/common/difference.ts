import type { OOJSON } from "@zorvy/ooxml-transformer";

/** The names and values that are equivalent in a kind of file. */
interface Spelling {
  logical(name: string): string;
  isSameValue(a: string | undefined, b: string | undefined): boolean;
}

/** Text documents have two names for each side and rounded measures. */
export const documentSpelling: Spelling = {
  logical: (name) => name.replace(/left/i, "start").replace(/right/i, "end"),
  isSameValue(a, b) {
    // An on/off element without a value is on.
    const [ours, theirs] = [a, b].map((value = "1") => words[value.toLowerCase()] ?? documentSpelling.logical(value));
    return ours === theirs || Math.abs(numberOf(ours!) - Number(theirs)) <= 0.5;
  },
};

/** In a workbook, every attribute matters, and numbers must stay identical as doubles. */
export const workbookSpelling: Spelling = {
  logical: (name) => name,
  isSameValue(a, b) {
    if (a === undefined || b === undefined || a === "" || b === "") return a === b;
    const [ours, theirs] = [a, b].map((value) => words[value.toLowerCase()] ?? value);
    return ours === theirs || numberOf(ours!) === Number(theirs);
  },
};

/**
 * Returns the first difference in meaning between two element trees, or `undefined` if they are equivalent. Many values
 * can be written in several ways, and some files don't have the order of elements that the schema requires.
 */
export function difference(before: OOJSON, after: OOJSON, spelling: Spelling, place = before.t_): string | undefined {
  const { logical, isSameValue } = spelling;
  const a = meaning(before, spelling);
  const b = meaning(after, spelling);
  for (const name of new Set([...a.keys(), ...b.keys()])) {
    if (!isSameValue(a.get(name), b.get(name))) return `${place} ${name}="${a.get(name)}" became "${b.get(name)}"`;
  }
  const remaining = new Map<string, OOJSON[]>();
  for (const child of [...(after.c_ ?? [])].reverse()) {
    const namesakes = remaining.get(logical(child.t_));
    if (namesakes) namesakes.push(child);
    else remaining.set(logical(child.t_), [child]);
  }
  for (const child of before.c_ ?? []) {
    const counterpart = remaining.get(logical(child.t_))?.pop();
    if (!counterpart) return `${place} lost ${child.t_}`;
    const found = difference(child, counterpart, spelling, `${place}/${child.t_}`);
    if (found) return found;
  }
  const added = [...remaining.values()].flat()[0];
  return added && `${place} gained ${added.t_}`;
}

const words: Record<string, string> = { true: "1", on: "1", t: "1", false: "0", off: "0", f: "0" };

/** Returns the text and attributes of an element by their normalised names. */
function meaning(element: OOJSON, { logical }: Spelling): Map<string, string> {
  const values = new Map<string, string>();
  for (const [name, value] of Object.entries(element)) {
    if (name !== "t_" && name !== "c_") values.set(logical(name), String(value));
  }
  return values;
}

/** Strict files contain percentages with a sign, others thousandths of a percent. */
function numberOf(text: string): number {
  return text.endsWith("%") ? Number.parseFloat(text) * 1000 : Number(text);
}
