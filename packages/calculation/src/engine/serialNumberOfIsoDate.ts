const DAY = 86_400_000;
const FIRST_DAY = Date.UTC(1899, 11, 30);

/** Returns the serial number of a date that a file stores as "2024-03-15T12:00:00". */
export function serialNumberOfIsoDate(text: string): number {
  return (Date.parse(`${text.replace(/Z$/, "")}Z`) - FIRST_DAY) / DAY;
}
