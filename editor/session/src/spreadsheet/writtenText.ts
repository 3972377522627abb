/*
 * Collects texts in one pass over the instructions: the loop chooses which values count, and
 * `visit` walks down into them. Shared strings and threads that earlier steps insert are
 * remembered for later ones, so the order of the steps matters.
 */
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import type { SpreadsheetModel } from "@zorvy/workbook";

const THREADED = "threadedComment";

/** What instructions write into cells, comments and links, one below the other, for a user who has to put it there by hand. */
export function writtenText(steps: readonly EditInstruction[], { sst }: SpreadsheetModel): string {
  const texts: unknown[] = [];
  const added = new Map<number, unknown>();
  const threads = new Set<unknown>();
  // Looks at all steps beforehand, so a note's new text is left out even if it comes before that
  // of the thread.
  const isThreadChanged = steps.some((step) => step.t === SheetOp.UpdateElement && step.path.at(-2) === THREADED);
  const visit = (value: unknown): void => {
    if (typeof value === "string") texts.push(value);
    if (!(value instanceof Object)) return;
    // A formula wins over its result: `{ f: { v_: "A1*2" }, v: { v_: "8" } }` gives `=A1*2`. With
    // `t` being "s", `v` holds the index of a shared string, sought first among those added here.
    const { t, v, v_, f } = value as { t?: unknown; v?: { v_: string }; v_?: unknown; f?: { v_?: string } };
    if (v_ !== undefined) texts.push(v_);
    else if (f?.v_) texts.push(`=${f.v_}`);
    else if (t === "s" && v) visit(added.get(Number(v.v_)) ?? sst.si.at(Number(v.v_)));
    else for (const part of Object.values(value)) if (part instanceof Object) visit(part);
  };
  for (const step of steps) {
    if (step.t === SheetOp.UpdateCells && !step.sideEffect)
      visit("toJSON" in step.rows ? step.rows.toJSON() : step.rows);
    if (step.t === SheetOp.UpdateElement && !step.sideEffect) {
      const list = step.path.at(-2);
      const isNote = list === "comment" && !isThreadChanged;
      const isWritten =
        step.prop === "text"
          ? list === THREADED || isNote
          : list === "hyperlink" && /^(target|location)$/.test(step.prop);
      if (isWritten) visit(step.v);
    }
    if (step.t !== SheetOp.InsertElement) continue;
    // `Object` makes missing content an empty object, which can be taken apart without an error.
    const { id, uid, target = "", location } = Object(step.content);
    if (step.path[0] === "sst") added.set(Number(step.path.at(-1)), step.content);
    else if (step.path.at(-2) === THREADED) {
      // Only notes that come after their thread are recognised by this id.
      threads.add(id);
      visit(step.content);
    } else if (step.path.at(-2) === "hyperlink") texts.push(location ? `${target}#${location}` : target);
    // A note that stands for a thread says the same once more.
    else if (step.path.at(-2) === "comment" && !threads.has(uid)) visit(step.content);
  }
  return texts.join("\n");
}
