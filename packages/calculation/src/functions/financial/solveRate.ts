const PRECISION = 1e-15;
const MAX_STEPS = 50;
/** The rates between which a change of sign is looked for if the search from the guess fails. */
const RATES = [-0.99, -0.9, -0.5, -0.1, -0.01, 0, 0.01, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 100, 1000, 1e5];

/** Finds the rate at which `balance` is zero, starting from a guess. Returns `NaN` if there is none. */
export function solveRate(balance: (rate: number) => number, guess: number): number {
  if (!(guess > -1)) return Number.NaN;
  let [last, rate] = [guess, guess + 0.001 * Math.max(1, Math.abs(guess))];
  let [lastBalance, rest] = [balance(last), balance(rate)];
  for (let step = 0; step < MAX_STEPS && Number.isFinite(rest); step++) {
    if (rest === 0 || Math.abs(rate - last) < PRECISION * Math.max(1, Math.abs(rate))) return rate;
    const next = rate - (rest * (rate - last)) / (rest - lastBalance);
    if (!(next > -1)) break;
    [last, lastBalance] = [rate, rest];
    [rate, rest] = [next, balance(next)];
  }
  return solveBetween(balance, guess);
}

function solveBetween(balance: (rate: number) => number, guess: number): number {
  const changes = RATES.slice(1).flatMap((high, at) => {
    const low = RATES[at]!;
    return balance(low) * balance(high) <= 0 ? [[low, high] as const] : [];
  });
  const distance = ([low, high]: readonly [number, number]) => Math.max(low - guess, guess - high, 0);
  const [nearest] = changes.sort((a, b) => distance(a) - distance(b));
  if (!nearest) return Number.NaN;
  let [low, high] = nearest;
  const isRising = balance(high) > balance(low);
  for (let step = 0; step < 200 && high - low > PRECISION * Math.abs(low); step++) {
    const middle = (low + high) / 2;
    if (balance(middle) > 0 === isRising) high = middle;
    else low = middle;
  }
  return (low + high) / 2;
}
