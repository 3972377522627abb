import { join } from "node:path";
import { settleAllRevisions, TestEditor } from "@zorvy/document-editor/testing";
import { rewriteEach } from "./common/rewriteEach.ts";

/**
 * Accepts all tracked changes of every text document of a folder, and rejects them: verdicts FROM TO [PATTERN]. The files go to
 * TO/accept and TO/reject. Names those in which a change is left.
 */
export default async function verdicts([from, to, pattern = ""]: string[]): Promise<void> {
  if (!from || !to) throw new Error("usage: npm run corpus -- verdicts FROM TO [PATTERN]");
  for (const verdict of ["accept", "reject"] as const) {
    await rewriteEach(from, join(to, verdict), new RegExp(`(${pattern}).*\\.docx$`, "i"), (source) => {
      const editor = new TestEditor(source);
      const inNotes = settleAllRevisions(verdict);
      const snapshot = editor.save();
      const texts = Object.entries(snapshot).filter(([path]) => /\/(document|header|footer)[^/]*\.xml$/.test(path));
      const left = new Set(JSON.stringify(texts).match(/"w:(ins|del|move\w+|cell(Ins|Del|Merge)|\w+Change)"/g));
      return { snapshot, changes: left.size ? [`keeps ${[...left]}, ${inNotes} in notes and text boxes`] : [] };
    });
  }
}
