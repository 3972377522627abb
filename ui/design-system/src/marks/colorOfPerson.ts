/**
 * Returns the colour of a person, given by id or name. It is nearly always the same in all windows, regardless of the
 * order in which people appear. Within a window, all people have different colours while there are enough.
 */
export function colorOfPerson(person: number | string, colors: readonly string[], taken: Iterable<string>): string {
  const first = (typeof person === "string" ? numberOf(person) : Math.abs(person)) % colors.length;
  const inTurn = [...colors.slice(first), ...colors.slice(0, first)];
  const others = new Set(taken);
  return inTurn.find((color) => !others.has(color)) ?? inTurn[0]!;
}

function numberOf(name: string): number {
  let number = 0;
  for (const letter of name) number = (number * 31 + letter.codePointAt(0)!) % 1_000_003;
  return number;
}
