/** Short times need their tenths, and what wasn't measured has none. */
export function formatMs(milliseconds: number | null): string {
  if (milliseconds === null) return "—";
  const maximumFractionDigits = Math.abs(milliseconds) < 10 ? 1 : 0;
  return `${milliseconds.toLocaleString("ru", { maximumFractionDigits })} мс`;
}
