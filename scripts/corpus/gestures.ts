import { app } from "@zorvy/desktop-shell";
import { type Box, DrivenWorkbook, type Point } from "@zorvy/main/testing";
import { err, ok } from "@zorvy/utils";
import { SeededRandom } from "@zorvy/utils/testing";
import { writeEach } from "./common/writeEach.ts";

const GESTURES = 200;

const MOVES =
  `ArrowUp ArrowDown ArrowLeft ArrowRight Mod+ArrowDown Mod+ArrowRight Mod+ArrowUp Mod+ArrowLeft Shift+ArrowDown
  Shift+ArrowRight Mod+Shift+ArrowDown Home End Mod+Home PageDown PageUp Enter Tab Shift+Tab Mod+PageDown Mod+KeyA Shift+Space
  Mod+Space Escape F2`.split(/\s+/);
const EDITS =
  `Delete Mod+KeyB Mod+KeyI Mod+Shift+KeyE Mod+Shift+Digit5 Alt+Equal Mod+Alt+Equal Mod+Alt+Minus Mod+KeyC Mod+KeyX
  Mod+KeyV Mod+KeyZ Mod+KeyY`.split(/\s+/);
const TEXTS = ["7", "12,5", "=A1+1", "=СУММ(A1:B3)", "15.03.2027", "50%", "слово", "'007", "=1/0"];

/**
 * Applies random keys and drags in each workbook of a folder, undoes everything, and compares the result: gestures FROM
 * TO [NAME...]. SEED=7 selects other gestures. A workbook fails if an error is logged.
 */
export default function playRandomGestures(words: string[]): Promise<void> {
  const errors: string[] = [];
  app.on("page-log", ({ level, text, record }) => {
    if (level === "error") errors.push(`${text} ${JSON.stringify(record).slice(0, 500)}`);
  });
  const write: Parameters<typeof writeEach>[2] = async (_, opened, path) => {
    errors.length = 0;
    const dice = new SeededRandom(Number(process.env.SEED ?? 1));
    const window = await DrivenWorkbook.of(opened);
    window.window.page.on("process-lost", (loss) =>
      errors.push(`The page's process has ended: ${JSON.stringify(loss)}`),
    );
    const before = await window.describe();
    const sheet = await window.find("#sheet");
    const done: string[] = [];
    for (let step = 0; step < GESTURES && !errors.length; step++) {
      const [name, act] = choose(window, dice, sheet);
      done.push(name);
      // If the renderer hangs or crashes, the last printed gesture is the cause.
      if (process.env.TRACE) console.log(name);
      await act().catch((error) => errors.push(String(error)));
    }
    if (errors.length) return err(`${errors[0]}\nafter ${done.slice(-8).join(", ")}`);
    await window.press("Escape", "Escape");
    for (let step = 0; step < 2 * GESTURES; step++) await window.press("Mod+KeyZ");
    // Keys that were pressed while a dialog was loading are only handled now.
    await window.waitFor(`document.querySelector("[data-action=undo]").disabled`).catch(() => {});
    const after = await window.describe();
    await window.screenshot(path);
    if (errors.length) return err(`${errors[0]}\nwhile undoing`);
    const changed = Object.keys(before).filter((name) => before[name] !== after[name]);
    return changed.length ? err(`undoing leaves changes in ${changed.join(", ")}`) : ok();
  };
  return writeEach(words, ".png", write, /\.xlsx$/i);
}

/** Chooses a gesture, and returns it with its description. */
function choose(window: DrivenWorkbook, dice: SeededRandom, sheet: Box): [name: string, act: () => Promise<unknown>] {
  const kind = dice.below(12);
  if (kind < 6) {
    const keys = dice.pick(kind < 4 ? MOVES : EDITS);
    return [keys, () => window.press(keys)];
  }
  if (kind < 8) {
    const text = dice.pick(TEXTS);
    return [`"${text}"`, () => window.type(`${text}\n`)];
  }
  // Sometimes in a header.
  const along = (start: number, length: number) => start + (dice.below(8) ? dice.below(length) : 10);
  const place = (): Point => ({ x: along(sheet.x, sheet.width), y: along(sheet.y, sheet.height) });
  const [from, to] = [place(), place()];
  const said = `${from.x}, ${from.y}`;
  const holding = dice.below(4) ? undefined : dice.pick(["Mod", "Shift"]);
  if (kind === 8) return [`a click at ${said} with ${holding}`, () => window.click(from, { holding })];
  if (kind === 9)
    return [`a drag from ${said} to ${to.x}, ${to.y} with ${holding}`, () => window.drag(from, to, { holding })];
  const fills = kind === 10;
  return [
    `the cell at ${said} ${fills ? "filled" : "moved"} to ${to.x}, ${to.y}`,
    async () => {
      await window.click(from);
      const { x, y, width, height } = await window.evaluate<Box>(
        "document.querySelector('.zrv-cell-editor').getBoundingClientRect().toJSON()",
      );
      await window.drag(fills ? { x: x + width, y: y + height } : { x: x + width / 2, y }, to);
    },
  ];
}
