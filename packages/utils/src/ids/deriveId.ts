const PREFIX = "qix:";
const LENGTH = 14;
const COUNT = 36n ** BigInt(LENGTH);

/** Derives an id from two others. All clients get the same result. */
export function deriveId(first: string, second: string): string {
  const mixed = (numberOf(first) * 31n + numberOf(second)) % COUNT;
  return `${PREFIX}${mixed.toString(36).padStart(LENGTH, "0")}`;
}

function numberOf(id: string): bigint {
  let number = 0n;
  for (const digit of id.slice(PREFIX.length)) number = number * 36n + BigInt(Number.parseInt(digit, 36) || 0);
  return number;
}
