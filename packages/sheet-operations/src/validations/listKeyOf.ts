/** The same for a value and an item of a list that mean the same, whatever their letters are and however a number is written. */
export function listKeyOf(value: string | number | boolean): string {
  const text = `${value}`.trim().toLowerCase();
  const number = Number(text.replace(",", "."));
  return text && !Number.isNaN(number) ? `${number}` : text;
}
