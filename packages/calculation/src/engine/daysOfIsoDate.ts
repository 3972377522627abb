const DAY = 86_400_000;
const FIRST_DAY = Date.UTC(1899, 11, 30);

/** The number of a day and its time that a file holds as "2024-03-15T12:00:00". */
export function daysOfIsoDate(text: string): number {
  return (Date.parse(`${text.replace(/Z$/, "")}Z`) - FIRST_DAY) / DAY;
}
