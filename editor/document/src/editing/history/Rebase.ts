import {
  type Command,
  type Instruction,
  isTreeInstruction,
  type TreeInstruction,
  TreeOp,
  type UpdateSelection,
} from "../../instructions/Instruction.ts";
import type { AppliedCommand } from "../CommandManager.ts";
import { keepForeignWords } from "./keepForeignWords.ts";
import { learnMovedEnds } from "./movedEnds.ts";
import { survivingNode } from "./survivingNode.ts";
import { transformBundles } from "./transform.ts";

/** Moves one's own commands over foreign instructions that were made for the document before them. */
export class Rebase {
  #own: readonly (readonly Instruction[])[];
  readonly #passed: Instruction[];

  constructor(commands: readonly AppliedCommand[], foreign: Command) {
    const { own, insertions } = keepForeignWords(commands, foreign.bundle.filter(isTreeInstruction));
    this.#own = own.map((bundle) => bundle.filter(isTreeInstruction));
    this.#passed = [...insertions];
  }

  /** Takes the next foreign instruction. The document is as that finds it. */
  pass(instruction: TreeInstruction): void {
    learnMovedEnds(instruction);
    const kept = instruction[0] === TreeOp.Delete ? survivingNode(instruction, this.#own.flat()) : undefined;
    let passing: readonly Instruction[] = kept?.deletions ?? [instruction];
    this.#own = this.#own.map((bundle) => {
      const [moved, passed] = transformBundles(bundle, passing);
      passing = passed;
      return moved;
    });
    if (kept) this.#own = [[kept.insertion, ...this.#own[0]!], ...this.#own.slice(1)];
    this.#passed.push(...passing);
  }

  /** One's own commands as they follow the foreign instructions. */
  get own(): readonly (readonly Instruction[])[] {
    return this.#own;
  }

  /** The foreign instructions as they would follow one's own commands. */
  get foreign(): Command {
    return { bundle: this.#passed };
  }

  /** Where a selection is that was made after one's own commands. */
  follow(selection: UpdateSelection): UpdateSelection {
    return transformBundles([selection], this.#passed)[0][0] as UpdateSelection;
  }
}
