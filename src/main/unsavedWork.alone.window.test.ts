/*
 * Checks that typed text comes back after parts of the application, or all of it, have been
 * killed. The first test types one word before each loss, waits until the recovery copies have it,
 * ends something and waits for the documents to return; at the end, the saved files must have
 * every word. The second test checks that the offer of a recovery copy doesn't take the focus from
 * someone who is typing. The steps build on each other, so their order can't be changed.
 */
import { type ChildProcess, execFile } from "node:child_process";
import { once } from "node:events";
import { existsSync, writeFileSync } from "node:fs";
import { promisify } from "node:util";
import { findWindowProblem, findWindows } from "@zorvy/desktop-shell/testing";
import { expect, test } from "vitest";
import { config } from "./config.ts";
import { createRecoveryCopy } from "./testing/createRecoveryCopy.ts";
import { UserDesktop } from "./testing/UserDesktop.ts";

const run = promisify(execFile);

/** The question about unsaved changes stays open, and files are saved as "rescued". */
const ANSWERS = `
  *"несохранённые изменения"*) exec sleep 1000 ;;
  --file-selection*.docx*) echo "$TMPDIR/rescued.docx" ;;
  --file-selection*) echo "$TMPDIR/rescued.xlsx" ;;`;

test.skipIf(findWindowProblem())(
  "typed text survives the end of the browser, the renderers, the workers, the application and the session",
  async () => {
    const desktop = await UserDesktop.prepare(ANSWERS);
    const [act, budget] = await desktop.writeDocuments();
    const start = (...paths: string[]) => desktop.start([...desktop.command, ...paths]);
    let application: ChildProcess;
    // The negative number sends the signal to the whole process group, so the application must be
    // the leader of its own group. Listening starts before the signal, so that the exit can't be
    // missed.
    const end = async (signal: NodeJS.Signals) => {
      const ended = once(application, "exit");
      process.kill(-application.pid!, signal);
      await ended;
    };
    // A search without a match ends with an error and fails the test, so a signal is never sent to
    // a wrong number.
    const processes = async (...words: string[]) => (await run("pgrep", words)).stdout.trim().split("\n").map(Number);
    const typeWord = async (word: string) => {
      await desktop.type(word);
      await desktop.waitForCopies();
    };
    /** Waits until the recovery copies have been offered this many times and are shown. */
    const returnOf = async (times: number, count: number) => {
      await expect.poll(() => desktop.countMessageBoxes("Открыть копии")).toBe(times);
      await desktop.waitForDocuments(count);
    };

    application = start(act);
    await desktop.waitForDocuments(1);
    // The second start hands its file to the running application and exits, so the variable keeps
    // pointing to the first process.
    await once(start(budget), "exit");
    await desktop.waitForDocuments(2);
    await typeWord("first");
    const [browser] = await processes("-P", `${application.pid}`, "-f", "remote-debugging-pipe");
    process.kill(browser!, "SIGKILL");
    // The number of documents grows by two after such a loss, from 2 up to 10, because both are
    // shown again.
    await returnOf(1, 4);

    await typeWord("second");
    // The two dashes end the options, since the pattern itself begins with dashes. The folder of
    // this test in the pattern spares the renderers of other tests. No new offer is expected here:
    // the next one is counted as the second.
    for (const pid of await processes("-f", "--", `--type=renderer.*${desktop.at()}`)) process.kill(pid, "SIGKILL");
    await desktop.waitForDocuments(6);
    await typeWord("third");
    // No window has to return after the workers end. The proof is that the next word still reaches
    // the recovery copies.
    for (const pid of await processes("-P", `${application.pid}`, "-f", "File Converter")) process.kill(pid, "SIGKILL");
    await typeWord("fourth");
    application.kill("SIGKILL");
    await once(application, "exit");

    application = start();
    await returnOf(2, 8);
    await typeWord("fifth");
    // The whole group gets the signal, as at the end of a session. The question it causes stays
    // unanswered, so the application is still running when it is killed.
    process.kill(-application.pid!, "SIGTERM");
    await expect.poll(() => desktop.countMessageBoxes("Есть несохранённые изменения")).toBeGreaterThan(0);
    await end("SIGKILL");

    application = start();
    await returnOf(3, 10);
    for (const [title, name, mark] of [
      ["act", "rescued.docx", "T"],
      ["budget", "rescued.xlsx", "S"],
    ] as const) {
      await desktop.press(title, "key", "ctrl+s");
      await expect.poll(() => existsSync(desktop.at(name))).toBe(true);
      // An empty list means that all five words have survived, although no document was saved
      // before.
      expect(desktop.missingWords(mark, desktop.at(name))).toEqual([]);
    }
    // Everything has been saved, so this signal is enough to end the application.
    await end("SIGTERM");
  },
  600_000,
);

// Each case leaves a recovery copy behind and then starts the application with another file. For a
// document that was never saved, the copy has no path, and one window with just the product name
// is expected.
test.skipIf(findWindowProblem()).each([
  { left: "the copy of a file", name: "gone.docx", startWindows: 0 },
  { left: "a document that was never saved", name: undefined, startWindows: 1 },
])(
  "after a crash, the user can keep typing in another document while $left is offered, and afterwards the offer gets the focus",
  async ({ name, startWindows }) => {
    // This message box is real, so its window could take the focus.
    const desktop = await UserDesktop.prepare(`*"Открыть копии"*) PATH="\${PATH#*:}" exec zenity "$@" ;;`);
    const [act] = await desktop.writeDocuments();
    createRecoveryCopy(desktop.at(), { path: name && desktop.at(name) });
    // The first search for the message box fails, as it does if any other window closes during it.
    const xdotool = `#!/bin/sh
case "$*" in *windowactivate*) mkdir "$TMPDIR/searched" 2> /dev/null && exit 1 ;; esac
PATH="\${PATH#*:}" exec xdotool "$@"`;
    // Creating the folder succeeds only once, so only the first search that would activate a
    // window fails. Later calls drop the first folder from the search path and reach the real
    // program instead of this script.
    writeFileSync(desktop.at("bin/xdotool"), xdotool, { mode: 0o755 });
    const find = (...words: string[]) => findWindows(words, desktop.env);
    const boxes = () => find("--onlyvisible", "--class", "zenity");

    desktop.start([...desktop.command, act]);
    let isTyping = true;
    // The keys go to whichever window has the focus, so typing continues until the message box is
    // visible and the document has changed.
    const typeOn = async () => {
      while (isTyping) await run("xdotool", ["type", "--delay", "50", "x".repeat(10)], { env: desktop.env });
    };
    const typing = typeOn();
    const look = async () => {
      const open = await boxes();
      const changed = await find("--onlyvisible", "--name", "^act .+");
      // The message box shows the title that the window had when it appeared.
      return [open.length, changed.filter((id) => !open.includes(id)).length];
    };
    // Both must be true at the same moment: one message box is shown, and one document window has
    // a longer title than "act".
    await expect.poll(look).toEqual([1, 1]);
    isTyping = false;
    await typing;
    expect(await find("--name", `^${config.identity.productName}$`)).toHaveLength(startWindows);
    const [box] = await boxes();
    const active = async () => (await run("xdotool", ["getactivewindow"], { env: desktop.env })).stdout.trim();
    // The message box may take the focus only now that no more keys arrive.
    await expect.poll(active).toBe(box);
  },
);
