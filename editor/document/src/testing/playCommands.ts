import { FixedRandomness, runRandomSeries, SeededRandom, VirtualTime } from "@zorvy/utils/testing";
import type { DocumentNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { commentTextsIn } from "./commentTextsIn.ts";
import { assertSame } from "./openEditor.ts";
import { type RandomCommand, randomCommands } from "./randomCommands.ts";
import { selectAtRandom } from "./selectAtRandom.ts";

/** Number of consecutive seeds of which one includes a command without a weight. */
const GROUP = 3;

export interface CommandSeries {
  readonly seed: number;
  readonly count: number;
}

/** Runs a random command in a document, after adding its description to `steps`. */
export type RunCommand = (document: DocumentNode, dice: SeededRandom, steps: { push(step: string): void }) => void;

/**
 * Runs a series of random commands in which time, ids and dates depend only on the seed. If `play` throws, throws an
 * error with the seed and the shortest sequence of commands that causes it.
 */
export function playCommands(
  { seed, count }: CommandSeries,
  play: (dice: SeededRandom, turns: Iterable<number>, steps: string[]) => void | Promise<void>,
): Promise<void> {
  return runRandomSeries(seed, count, async (dice, turns) => {
    const steps: string[] = [];
    const [time, chance] = [new VirtualTime(), new FixedRandomness(seed)];
    function* timedTurns() {
      for (const turn of turns) {
        time.skip(1);
        // So that a command gets the same random ids when others are omitted.
        chance.restart(dice.seed);
        yield turn;
      }
    }
    try {
      await play(dice, timedTurns(), steps);
    } catch (cause) {
      throw new Error(`seed ${seed}, after these ${steps.length} commands: ${steps.join("; ")}`, { cause });
    } finally {
      for (const fixed of [time, chance]) fixed.end();
    }
  });
}

/**
 * Returns the function that runs the commands of a seed. A command without a weight is only used by one of several
 * consecutive seeds, so adding one doesn't affect the others.
 */
export function commandsOf(
  seed: number,
  commands: Readonly<Record<string, RandomCommand>> = randomCommands,
): RunCommand {
  const isChosen = (name: string) =>
    SeededRandom.of(`${Math.floor(seed / GROUP)} ${name}`).below(GROUP) === seed % GROUP;
  const names = Object.entries(commands).flatMap(([name, { weight = Number(isChosen(name)) }]) =>
    Array<string>(weight).fill(name),
  );
  return (document, dice, steps) => {
    // Half of the commands run at the selection that the previous one has left.
    const selection = dice.below(2) ? selectAtRandom(document, dice) : "there";
    const name = dice.below(10) ? dice.pick(names) : dice.pick(["undo", "redo"]);
    steps.push(`${name} ${selection}`);
    if (name === "undo" || name === "redo") {
      commandManager[name]();
      return;
    }
    const { run, isMove } = commands[name]!;
    const discussed = isMove && commentTextsIn(document);
    run(dice);
    // Headers and footers can't contain comments. The user is notified that these are left out.
    const isInBody = editorSelection.first.from.node.closestRoot === document;
    if (discussed && isInBody) assertSame(commentTextsIn(document), discussed, "The comments after a move");
  };
}
