/*
 * Checks that two open documents can still be saved after the disk was full, and after the
 * terminal that started the application was killed. Both tests type a word into the documents and
 * press the keys for saving until no typed word is missing from the files. Meanwhile, the prepared
 * answers decline every question about unsaved changes and every file dialog, so that nothing but
 * the original paths can receive the text.
 */
import { execFileSync } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { expect, onTestFinished, test } from "vitest";
import { UserDesktop } from "./testing/UserDesktop.ts";

/** The user doesn't close the application and chooses no other path for a file. */
const ANSWERS = `*"несохранённые изменения"* | --file-selection*) exit 1 ;;`;

/**
 * Presses the keys for saving until that has an effect. If a message box of the window has just closed, the window may
 * lose the focus once.
 */
async function saveUntil(desktop: UserDesktop, title: string, hasEffect: () => boolean): Promise<void> {
  // The effect is looked up right after the keys, so a slower save is noticed one round later,
  // after the keys have been pressed again.
  const press = async () => {
    await desktop.press(title, "key", "ctrl+s");
    return hasEffect();
  };
  await expect.poll(press, { interval: 1000 }).toBe(true);
}

async function saveBoth(desktop: UserDesktop, [act, budget]: [string, string]): Promise<void> {
  await saveUntil(desktop, "act", () => !desktop.missingWords("T", act).length);
  await saveUntil(desktop, "budget", () => !desktop.missingWords("S", budget).length);
}

test.skipIf(findWindowProblem())(
  "a full disk damages no files, and saving works again after space has been freed",
  async (context) => {
    const desktop = await UserDesktop.prepare(ANSWERS);
    const disk = desktop.at("disk");
    mkdirSync(disk);
    try {
      execFileSync("mount", ["-t", "tmpfs", "-o", "size=3m", "none", disk], { stdio: "ignore" });
    } catch {
      context.skip("Only an administrator can make a small disk");
    }
    // This is registered after the mount has succeeded, so a skipped test unmounts nothing. The
    // lazy form works even while a process still has files open on the disk.
    onTestFinished(() => void execFileSync("umount", ["--lazy", disk]));
    mkdirSync(desktop.at("disk/copies"));
    mkdirSync(desktop.at("lumoko-scrivo"));
    // The link places the recovery copies on the small disk as well, so that they fail together
    // with the documents.
    symlinkSync(desktop.at("disk/copies"), desktop.at("lumoko-scrivo/AutoRecover"));
    const paths = await desktop.writeDocuments("disk");
    // The time after which a failed recovery copy is written again.
    desktop.env.ZORVY_RECOVERY_SECONDS = "5";
    desktop.start([...desktop.command, ...paths]);
    await desktop.waitForDocuments(2);
    await desktop.type("first");
    await saveBoth(desktop, paths);

    const saved = paths.map((path) => readFileSync(path));
    // The disk holds 3 MB, so writing 4 MB must fail, and the part that was written until then
    // uses up the space.
    const ballast = desktop.at("disk/ballast");
    expect(() => writeFileSync(ballast, new Uint8Array(4 * 1024 * 1024))).toThrow("ENOSPC");
    await desktop.type("second");
    await expect.poll(() => desktop.countLogLines("Recovery copy failed")).toBeGreaterThan(1);
    for (const [index, title] of ["act", "budget"].entries()) {
      // The awaited effect of a failed save is a file dialog for the same path. The prepared
      // answer cancels it with exit code 1, so the file keeps its old bytes.
      await saveUntil(desktop, title, () => desktop.countMessageBoxes(`--filename=${paths[index]}`) > 0);
    }
    expect(desktop.countMessageBoxes("Не хватает места на диске")).toBeGreaterThan(1);
    expect(paths.map((path) => readFileSync(path))).toEqual(saved);

    rmSync(ballast);
    // Keys that were waiting may save the documents now.
    await desktop.waitForCopies(...paths);
    await saveBoth(desktop, paths);
  },
);

test.skipIf(findWindowProblem())(
  "after the terminal closes, an application that stays open can still save and open files",
  async () => {
    const desktop = await UserDesktop.prepare(ANSWERS);
    const paths = await desktop.writeDocuments();
    const command = [...desktop.command, ...paths].map((word) => `'${word}'`).join(" ");
    // The shell writes its process number to a file, and exec keeps that number for the command.
    // Without this, the test would know only the number of the terminal, which it kills below.
    const terminal = desktop.start(["script", "-qfc", `echo $$ > "$TMPDIR/pid"; exec ${command}`, "/dev/null"]);
    await desktop.waitForDocuments(2);
    const pid = Number(readFileSync(desktop.at("pid"), "utf8"));
    onTestFinished(() => void process.kill(pid, "SIGKILL"));
    await desktop.type("first");
    await desktop.waitForCopies();
    terminal.kill("SIGKILL");
    await expect.poll(() => desktop.countMessageBoxes("Есть несохранённые изменения")).toBe(1);
    await saveBoth(desktop, paths);
    for (const word of ["second", "third"]) {
      await desktop.type(word);
      await saveBoth(desktop, paths);
    }
    const other = desktop.at("other.docx");
    writeFileSync(other, readFileSync(paths[0]));
    // The second start exits once the running application has taken over the file, so the third
    // document proves that the old process still opens files.
    await once(desktop.start([...desktop.command, other]), "exit");
    await desktop.waitForDocuments(3);
  },
);
