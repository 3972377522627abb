import { commandManager } from "@zorvy/document-editor/editing";
import { randomCommands, typeText } from "@zorvy/document-editor/testing";
import { Dice } from "@zorvy/utils/testing";
import type { SharedText } from "./SharedText.ts";

/** Where somebody writes into the "ABCD" of another one, and the paragraph once that is taken back, and once it is done again. */
const courses = [
  ["gh|AB", "XY", "ghXYijkl", "ghXYABCDijkl"],
  ["AB|CD", "XY", "ghXYijkl", "ghABXYCDijkl"],
  ["CD|ij", "XY", "ghXYijkl", "ghABCDXYijkl"],
  ["A[BC]D", "XY", "ghXYijkl", "ghAXYDijkl"],
  ["AB|CD", "X\nY", "ghX¶Yijkl", "ghABX¶YCDijkl"],
] as const;

/** Returns where words don't stay in their place that one writes into what another takes back: tracked words or bold ones. */
export async function findJumpedWords(text: SharedText): Promise<string[]> {
  const faults: string[] = [];
  const writeBold = () => {
    randomCommands.toggleFontStyle!.run(new Dice(1));
    typeText("ABCD");
  };
  for (const isTracked of [true, false]) {
    for (const [place, letters, ...expected] of courses) {
      const [anna, boris] = [text.open(), text.open()];
      anna.edit("gh|ij", isTracked ? () => typeText("ABCD") : writeBold, isTracked);
      await text.meet(anna, boris);
      boris.edit(place, () => typeText(letters), isTracked);
      await text.meet(anna, boris);
      for (const [index, way] of (["undo", "redo"] as const).entries()) {
        anna.run(() => commandManager[way]());
        await text.meet(anna, boris);
        const line = boris.text.replace(/^abcdef¶|¶mnopqr.*/g, "");
        if (line !== expected[index]) faults.push(`${place}, ${way}: ${line} in place of ${expected[index]}`);
      }
      for (const user of [anna, boris]) user.close();
      text.forget();
    }
  }
  return faults;
}
