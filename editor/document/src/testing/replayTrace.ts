import { yieldToOtherTasks } from "@zorvy/utils";
import type { CursorLike } from "@zorvy/zizove";
import { editorSelection } from "../positions/EditorSelection.ts";
import { offsetOf } from "../positions/positions.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { typeText } from "../typing/typeText.ts";
import { assertSame, openEditor, TestEditor } from "./openEditor.ts";

/**
 * Recorded typing. Each patch consists of a position in plain text, the number of characters deleted there, and the
 * typed text.
 */
export interface Trace {
  readonly endContent: string;
  readonly txns: readonly { readonly patches: readonly (readonly [at: number, deleted: number, typed: string])[] }[];
}

/**
 * Types a trace into an empty document. Throws unless the result is the trace's text, also after saving and reopening.
 */
export async function replayTrace({ txns, endContent }: Trace): Promise<void> {
  const editor = await openEditor("<w:p/>");
  let caretAt = 0;
  for (const [step, [at, deleted, typed]] of txns.flatMap(({ patches }) => patches).entries()) {
    // The targets of weak references stay in memory until the next turn of the event loop.
    if (step % 1000 === 0) await yieldToOtherTasks();
    if (deleted) editorSelection.selectBetween(fromCaret(at - caretAt), fromCaret(at + deleted - caretAt));
    else editorSelection.setCaret(fromCaret(at - caretAt));
    if (typed) typeText(typed);
    else if (deleted) deleteBackward();
    caretAt = at + typed.length;
  }
  const expected = `${endContent.replaceAll("\n", "¶")}¶`;
  assertSame(editor.plainText, expected, "The trace");
  assertSame(new TestEditor(editor.save()).plainText, expected, "The saved file");
}

/** Returns the position at a distance from the caret, counted in characters. */
function fromCaret(distance: number): CursorLike {
  const { caret } = editorSelection;
  let { node } = caret!;
  let index = offsetOf(caret!) + distance;
  while (index < 0) index += (node = node.prevTraversal!).length;
  for (; index >= node.length; node = node.nextTraversal!) index -= node.length;
  return { node, index };
}
