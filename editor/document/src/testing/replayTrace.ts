import { letOthersWork } from "@zorvy/utils";
import type { CursorLike } from "@zorvy/zizove";
import { editorSelection } from "../places/EditorSelection.ts";
import { offsetOf } from "../places/places.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { typeText } from "../typing/typeText.ts";
import { assertSame, openEditor, TestEditor } from "./openEditor.ts";

/** Recorded typing: each patch is a place in a plain text, how many characters go there, and what is typed. */
export interface Trace {
  readonly endContent: string;
  readonly txns: readonly { readonly patches: readonly (readonly [at: number, deleted: number, typed: string])[] }[];
}

/**
 * Types a trace into an empty document, and throws unless that ends in the trace's text, also saved and opened again.
 */
export async function replayTrace({ txns, endContent }: Trace): Promise<void> {
  const editor = await openEditor("<w:p/>");
  let caretAt = 0;
  for (const [step, [at, deleted, typed]] of txns.flatMap(({ patches }) => patches).entries()) {
    // What weak references have been read of stays in memory until the event loop has its turn.
    if (step % 1000 === 0) await letOthersWork();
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

/** The place so many characters behind the caret, or before it. */
function fromCaret(distance: number): CursorLike {
  const { caret } = editorSelection;
  let { node } = caret!;
  let index = offsetOf(caret!) + distance;
  while (index < 0) index += (node = node.prevTraversal!).length;
  for (; index >= node.length; node = node.nextTraversal!) index -= node.length;
  return { node, index };
}
