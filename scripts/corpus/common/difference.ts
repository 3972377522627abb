import type { OOJSON } from "@zorvy/ooxml-transformer";

/**
 * Where two element trees first say different things; nothing when they mean the same. Files spell many values in several
 * ways, and some have elements out of the order that the schema asks for.
 */
export function difference(before: OOJSON, after: OOJSON, place = before.t_): string | undefined {
  const a = meaning(before);
  const b = meaning(after);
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
    const found = difference(child, counterpart, `${place}/${child.t_}`);
    if (found) return found;
  }
  const added = [...remaining.values()].flat()[0];
  return added && `${place} gained ${added.t_}`;
}

const words: Record<string, string> = { true: "1", on: "1", t: "1", false: "0", off: "0", f: "0" };

/** The later names of the sides stand for the earlier ones. */
function logical(name: string): string {
  return name.replace(/left/i, "start").replace(/right/i, "end");
}

/** Text and attributes, each under one of its names. */
function meaning(element: OOJSON): Map<string, string> {
  const values = new Map<string, string>();
  for (const [name, value] of Object.entries(element)) {
    if (name !== "t_" && name !== "c_") values.set(logical(name), String(value));
  }
  return values;
}

function isSameValue(a: string | undefined, b: string | undefined): boolean {
  // An on/off element is on when it says nothing.
  const [ours, theirs] = [a, b].map((value = "1") => words[value.toLowerCase()] ?? logical(value));
  // Strict files write percentages as such, all others in thousandths of one.
  const ourNumber = ours!.endsWith("%") ? Number.parseFloat(ours!) * 1000 : Number(ours);
  return ours === theirs || Math.abs(ourNumber - Number(theirs)) <= 0.5;
}
