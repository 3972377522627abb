/** Times below 10 ms are formatted with one decimal place, and `null` as a dash. */
export function formatMs(milliseconds: number | null): string {
  if (milliseconds === null) return "—";
  const maximumFractionDigits = Math.abs(milliseconds) < 10 ? 1 : 0;
  return `${milliseconds.toLocaleString("ru", { maximumFractionDigits })} мс`;
}
