import { setTimeout as sleep } from "node:timers/promises";
import { getLocale } from "@zorvy/i18n";
import { findCommand } from "../system/findCommand.ts";
import { lacksGraphicsCard } from "../system/lacksGraphicsCard.ts";
import { localeVariables } from "../system/localeVariables.ts";
import { type ProgramAnswer, runProgram } from "../system/runProgram.ts";

const WATCH_MS = 300;
/** A dialog that hasn't appeared by then isn't one that xdotool could see. */
const APPEARS_MS = 10_000;
/** Its program makes a hidden window first, which takes it much longer than this before the dialog can be seen. */
const STARTS_MS = 50;
/** The desktop gives a new dialog the keyboard a moment after it can be seen. */
const HAND_BACK = { times: 20, pauseSeconds: "0.02" };

/** The processes of the dialogs that are open, with when the user is done with each. */
const running = new Map<number, Promise<void>>();

/** Runs a program that shows a dialog on a Linux desktop. */
export async function runDialog(
  command: string,
  words: readonly string[],
  signal?: AbortSignal,
): Promise<ProgramAnswer> {
  // Dialogs for files have words of their own, which shall be in the application's language, too.
  const environment: Record<string, string> = { ...localeVariables(), LANGUAGE: getLocale() };
  // GTK 4 would look for a card all the same, and paint black windows where there is none.
  if (lacksGraphicsCard()) environment.GSK_RENDERER = "cairo";
  // Otherwise the question of an application that was killed would stay, and its answer go nowhere.
  const endsWithUs = findCommand(command) && findCommand("setpriv");
  const [program, ...allWords] = [...(endsWithUs ? ["setpriv", "--pdeathsig", "TERM"] : []), command, ...words];
  const answer = runProgram(program!, allWords, environment, undefined, signal);
  const { pid, spoke } = answer;
  // Some go from sight as soon as they have said what was chosen, but take half a second to end.
  if (pid) running.set(pid, spoke);
  return answer.finally(() => pid && running.delete(pid));
}

export interface NotedDialogs<Answer> {
  answer: Promise<Answer>;
  /** Resolves when the user is done with them, which may be before the answer. */
  done: Promise<unknown>;
  pids: readonly number[];
  /** Ends them as if the user had closed them. */
  dismiss(): void;
}

/** Lets `ask` open a dialog. */
export function noteDialogs<Answer>(ask: () => Promise<Answer>): NotedDialogs<Answer> {
  const others = new Set(running.keys());
  const answer = ask();
  const pids = [...running.keys()].filter((pid) => !others.has(pid));
  const done = pids.length ? Promise.all(pids.map((pid) => running.get(pid))) : answer.catch(() => {});
  return {
    answer,
    done,
    pids,
    dismiss() {
      for (const pid of pids) if (running.has(pid)) process.kill(pid);
    },
  };
}

/**
 * The desktop doesn't know which window such a dialog belongs to, and lets that cover it: the window would just seem to
 * hang. A page that ignores input isn't told of the focus either, so the display is asked, where xdotool can do that.
 */
export async function keepDialogsBefore(
  title: string,
  pids: readonly number[],
  answer: Promise<unknown>,
  leavesKeyboard = false,
): Promise<void> {
  const commands = [leavesKeyboard ? "windowraise" : "windowactivate"];
  const isOpen = watch(pids, answer);
  let owner: string | undefined;
  while (isOpen()) {
    const active = await activeWindow();
    if (!active) return;
    const { id, pid, name } = active;
    // Boxes have the title of their window, and so may another window.
    if (name === title && !running.has(pid)) owner ??= id;
    if (owner && id === owner) await Promise.allSettled(pids.map((pid) => tellWindows(pid, commands)));
    await sleep(WATCH_MS);
  }
}

/**
 * Gives the keyboard back to whoever had it when the dialogs appeared. After that they get it only from the user. There
 * is no way to open them without it: desktops differ in what they heed, and the dialogs' programs in what they can ask
 * for. While they have it, a blank that the user types presses a button. So once they are about to appear, nothing
 * waits between the looks.
 */
export async function leaveKeyboard(pids: readonly number[], answer: Promise<unknown>): Promise<void> {
  const isOpen = watch(pids, answer);
  const giveUpAt = performance.now() + APPEARS_MS;
  let owner: string | undefined;
  let isAboutToAppear = false;
  while (isOpen() && performance.now() < giveUpAt) {
    const active = await activeWindow();
    if (!active) return;
    const { id, pid } = active;
    if (id && !running.has(pid)) owner = id;
    isAboutToAppear ||= (await Promise.all(pids.map(hasWindow))).includes(true);
    if (!isAboutToAppear) await sleep(STARTS_MS);
    if (!isAboutToAppear || !owner) continue;
    const handBack = Array(HAND_BACK.times).fill(["windowfocus", owner, "sleep", HAND_BACK.pauseSeconds]).flat();
    const told = await Promise.all(pids.map((pid) => tellWindows(pid, handBack)));
    if (told.some(({ exitCode }) => exitCode === 0)) return;
  }
}

/** Gives the dialogs the keyboard, as far as they are still open. */
export async function takeKeyboard(pids: readonly number[]): Promise<void> {
  await Promise.allSettled(pids.filter((pid) => running.has(pid)).map((pid) => tellWindows(pid, ["windowactivate"])));
}

/** Returns whether dialogs are still open. */
function watch(pids: readonly number[], answer: Promise<unknown>): () => boolean {
  let isOpen = pids.length > 0;
  const end = () => (isOpen = false);
  answer.then(end, end);
  return () => isOpen;
}

/**
 * What has the keyboard, or nothing where the display can't be asked. It is asked only once which window that is: a
 * dialog that appears between two such questions would be taken for the window it belongs to.
 */
async function activeWindow(): Promise<{ id?: string; pid: number; name?: string } | undefined> {
  const words = ["getactivewindow", "getwindowgeometry", "--shell", "getwindowpid", "getwindowname"];
  const answer = await runProgram("xdotool", words).catch(() => undefined);
  if (!answer) return;
  const [, id, pid, name] = /^WINDOW=(\d+)\n(?:\w+=.*\n)*(\d+)\n(.*)$/.exec(answer.text) ?? [];
  return { id, pid: Number(pid), name };
}

/** Whether the process has any window, also a hidden one. */
async function hasWindow(pid: number): Promise<boolean> {
  return (await runProgram("xdotool", ["search", "--pid", String(pid)])).exitCode === 0;
}

/** Runs commands of xdotool once the process has a window on the screen, and fails before. */
function tellWindows(pid: number, commands: readonly string[]): Promise<ProgramAnswer> {
  return runProgram("xdotool", ["search", "--all", "--onlyvisible", "--pid", String(pid), "--class", ".", ...commands]);
}
