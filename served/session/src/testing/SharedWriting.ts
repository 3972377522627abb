import { commandManager } from "@zorvy/document-editor/editing";
import {
  deleteBackward,
  randomCommands,
  revisionMode,
  settleSelection,
  type TestEditor,
  typeText,
} from "@zorvy/document-editor/testing";
import { localSession } from "@zorvy/editor-shared";
import { LetterAccount } from "@zorvy/egwalker/testing";
import { type HistoryPoint, service } from "@zorvy/signals";
import type { Dice } from "@zorvy/utils/testing";
import { MarkAccount, marksOf } from "./MarkAccount.ts";

const FIRST_LETTER = 0x4e00;
const formats = ["toggleFontStyle", "formatParagraphs"];
const acts = ["type", "type", "enter", "delete", "delete", "delete", "format"] as const;
const verdicts = ["accept", "reject"] as const;

interface WritingOptions {
  /** Undo brings words back, which may hide that others are lost. So some users do without it. */
  readonly hasUndo: boolean;
  /** All changes are tracked, and users accept and reject them. What one of them accepts stays, though another one rejects it. */
  readonly isTracked: boolean;
}

/** What several users write into one text, each letter once, so that it is known what has to be there in the end. */
export class SharedWriting {
  readonly account = new LetterAccount();
  readonly marks = new MarkAccount();
  #letters = 0;
  #steps = 0;
  #users = 0;

  constructor(readonly options: WritingOptions) {}

  /** To be called with each user's editor while that still has the first text. */
  join(editor: TestEditor): Writer {
    if (this.options.isTracked) {
      service.instantiate(revisionMode);
      editor.document.settings.trackRevisions = true;
    }
    localSession.userName = `User ${++this.#users}`;
    if (!this.#steps) this.account.noteFirst(editor.plainText);
    return new Writer(this, editor);
  }

  newLetters(count: number): string {
    return Array.from({ length: count }, () => String.fromCharCode(FIRST_LETTER + this.#letters++)).join("");
  }

  newStep(): string {
    return `${++this.#steps}`;
  }

  check({ plainText: text, document }: TestEditor): void {
    const isWrong = (letter: string) => !this.options.isTracked || text.split(letter).length !== 2;
    const wrong = [...this.account.wrongOf(text)].filter(isWrong).join("");
    if (wrong) throw new Error(`Lost, come back or there twice: ${wrong} in ${text}`);
    const swapped = this.account.swappedIn(text);
    if (swapped) throw new Error(`Nobody has moved these letters: ${swapped} in ${text}`);
    const marks = this.marks.wrongOf(document, text);
    if (marks.length) throw new Error(`Marked although nobody did that, or no longer marked: ${marks} in ${text}`);
  }
}

interface Step {
  readonly name: string;
  readonly point: HistoryPoint;
}

class Writer {
  readonly #undoable: Step[] = [];
  #redoable: Step[] = [];

  constructor(
    private readonly writing: SharedWriting,
    private readonly editor: TestEditor,
  ) {}

  edit(dice: Dice, say: (what: string) => void): void {
    if (this.writing.options.hasUndo && dice.oneIn(4)) this.#takeBack(dice.oneIn(3) ? "redo" : "undo", say);
    else this.#write(dice, say);
  }

  /** Takes back all that this user has done. */
  undoAll(): void {
    while (this.#undoable.length) this.#takeBack("undo", () => {});
  }

  #takeBack(way: "undo" | "redo", say: (what: string) => void): void {
    const [from, to] = way === "undo" ? [this.#undoable, this.#redoable] : [this.#redoable, this.#undoable];
    if (!(way === "undo" ? commandManager.canUndo : commandManager.canRedo)) return;
    commandManager[way]();
    const { currentPoint } = commandManager;
    // It goes on where others keep all that a step has changed.
    do {
      const step = from.pop()!;
      say(`${way} ${step.name}`);
      to.push(step);
      this.writing.account.toggle(step.name);
      this.writing.marks.toggle(step.name);
    } while (from.length && this.#undoable.at(-1)?.point !== currentPoint);
  }

  #write(dice: Dice, say: (what: string) => void): void {
    const { editor, writing } = this;
    const before = editor.plainText;
    const marks = marksOf(editor.document);
    const at = dice.below(before.length);
    const end = dice.below(2) ? at : Math.min(before.length - 1, at + dice.below(8));
    commandManager.finishGrouping();
    const point = commandManager.currentPoint;
    editor.selectAt(at, end);
    const what = dice.pick(writing.options.isTracked ? [...acts, ...verdicts, ...verdicts] : acts);
    const typed = what === "type" ? writing.newLetters(1 + dice.below(3)) : "";
    if (typed) typeText(typed);
    else if (what === "enter") typeText("\n");
    else if (what === "delete") deleteBackward();
    else if (what === "accept" || what === "reject") settleSelection(what);
    else randomCommands[dice.pick(formats)]!.run(dice);
    commandManager.finishGrouping();
    if (commandManager.currentPoint === point) return;
    const [step, after] = [writing.newStep(), editor.plainText];
    say(`${step}: ${what} ${typed} at ${at}-${end} of ${before} → ${after}`);
    writing.account.note(step, before, after);
    writing.marks.note(step, before, marks, marksOf(editor.document), what === "reject");
    this.#undoable.push({ name: step, point: commandManager.currentPoint });
    this.#redoable = [];
  }
}
