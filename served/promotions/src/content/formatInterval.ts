const UNITS = { d: 86_400_000, h: 3_600_000, m: 60_000, s: 1000 };

/** Formats milliseconds as "1d,2h". An exact unit is written in the next smaller one, such as "60s". */
export function formatInterval(milliseconds: number): string {
  let rest = milliseconds;
  const parts = Object.entries(UNITS).map(([letter, length]) => {
    const count = rest > length ? Math.floor(rest / length) : 0;
    rest -= count * length;
    return count && `${count}${letter}`;
  });
  return [...parts, rest && `${rest}ms`].filter(Boolean).join();
}
