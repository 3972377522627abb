import { SeededRandom } from "./SeededRandom.ts";

/**
 * Runs a series of random steps: one for each number from `turns`, chosen with `dice`. Throws if the result is wrong.
 */
export type RandomSeries = (dice: SeededRandom, turns: Iterable<number>) => Promise<void>;

/**
 * Runs a series of `count` random steps. If it fails, removes all steps that aren't needed to reproduce the
 * failure, and throws the error of the shortest series.
 */
export async function runRandomSeries(seed: number, count: number, play: RandomSeries): Promise<void> {
  /** The seed at the start of each step. */
  let starts: readonly (number | undefined)[] = Array.from({ length: count }, () => undefined);
  const attempt = async (chosen: typeof starts) => {
    const dice = new SeededRandom(seed);
    const played: number[] = [];
    function* turns() {
      for (const [turn, start = dice.seed] of chosen.entries()) {
        dice.seed = start;
        played.push(start);
        yield turn;
      }
    }
    try {
      await play(dice, turns());
      return undefined;
    } catch (error) {
      return { error, played };
    }
  };
  let failure = await attempt(starts);
  if (!failure) return;
  starts = failure.played;
  for (let size = starts.length; size > 0; ) {
    const { length } = starts;
    for (let at = 0; at < starts.length; ) {
      const shorter = await attempt(starts.toSpliced(at, size));
      if (shorter) [starts, failure] = [shorter.played, shorter];
      else at += size;
    }
    if (size > 1 || starts.length === length) size >>= 1;
  }
  throw failure.error;
}
