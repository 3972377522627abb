import { setTimeout as sleep } from "node:timers/promises";
import { getLocale } from "@zorvy/i18n";
import { findCommand } from "../system/findCommand.ts";
import { lacksGraphicsCard } from "../system/lacksGraphicsCard.ts";
import { localeVariables } from "../system/localeVariables.ts";
import { type ProgramResult, runProgram } from "../system/runProgram.ts";
import type { Window } from "../window/Window.ts";

const WATCH_MS = 300;
/** A dialog that hasn't appeared after this time is invisible to xdotool. */
const APPEARANCE_TIMEOUT_MS = 10_000;
/**
 * The dialog's program first creates a hidden window, much earlier than the dialog becomes visible, so it can't be
 * missed at this interval.
 */
const STARTS_MS = 50;
/** The desktop focuses a new dialog a moment after it has become visible, so the focus is returned repeatedly. */
const HAND_BACK = { times: 20, pauseSeconds: "0.02" };

/** Some desktops don't let an application move the focus. */
const MAX_FOCUS_ATTEMPTS = 10;

/** The processes of open dialogs, each with a promise that resolves when the user has closed the dialog. */
const running = new Map<number, Promise<void>>();

/** Runs a program that shows a dialog on a Linux desktop. */
export async function runDialog(
  command: string,
  words: readonly string[],
  signal?: AbortSignal,
): Promise<ProgramResult> {
  // File dialogs have their own texts, which should be in the application's language, too.
  const environment: Record<string, string> = { ...localeVariables(), LANGUAGE: getLocale() };
  // GTK 4 would use a graphics card anyway, and draw black windows if there is none.
  if (lacksGraphicsCard()) environment.GSK_RENDERER = "cairo";
  // Otherwise, the dialog would stay open after the application was killed.
  const endsWithUs = findCommand(command) && findCommand("setpriv");
  const [program, ...allWords] = [...(endsWithUs ? ["setpriv", "--pdeathsig", "TERM"] : []), command, ...words];
  const answer = runProgram(program!, allWords, environment, undefined, signal);
  const { pid, firstOutput } = answer;
  // Some programs hide the dialog as soon as they have printed the result, but take half a second to exit.
  if (pid) running.set(pid, firstOutput);
  return answer.finally(() => pid && running.delete(pid));
}

export interface TrackedDialogs<Answer> {
  answer: Promise<Answer>;
  /** Resolves when the user has closed the dialogs, which may be before the result. */
  done: Promise<unknown>;
  pids: readonly number[];
  /** Closes the dialogs as if the user had cancelled them. */
  dismiss(): void;
}

/** Calls `ask`, which opens dialogs, and returns their processes. */
export function trackDialogs<Answer>(ask: () => Promise<Answer>): TrackedDialogs<Answer> {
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
 * Keeps dialogs above their window until they close. The desktop doesn't know which window they belong to. It would let
 * that window cover them, and the window would seem to hang. A page that ignores input doesn't report the focus, so the
 * display is queried if xdotool is available.
 */
export async function keepDialogsInFront(
  parent: Pick<Window, "title">,
  pids: readonly number[],
  answer: Promise<unknown>,
  leavesFocus = false,
): Promise<void> {
  const commands = [leavesFocus ? "windowraise" : "windowactivate"];
  const isOpen = watch(pids, answer);
  let owner: string | undefined;
  while (isOpen()) {
    const active = await activeWindow();
    if (!active) return;
    const { id, pid, name } = active;
    // Dialogs have the same title as their window, and so may another window. The title can change at any time.
    if (name === parent.title() && !running.has(pid)) owner ??= id;
    if (owner && id === owner) await Promise.allSettled(pids.map((pid) => tellWindows(pid, commands)));
    await sleep(WATCH_MS);
  }
}

/**
 * Returns the focus to the window that had it when the dialogs appeared, and resolves with the id of that window. After
 * that, the dialogs only get the focus from the user or `focusDialogs`.
 *
 * Dialogs can't be opened without the focus: desktops and dialog programs differ in what they support. While a dialog
 * has the focus, a typed space presses a button, so there is no delay between the checks once it is about to appear.
 */
export async function returnFocus(pids: readonly number[], answer: Promise<unknown>): Promise<string | undefined> {
  const isOpen = watch(pids, answer);
  const giveUpAt = performance.now() + APPEARANCE_TIMEOUT_MS;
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
    if (told.some(({ exitCode }) => exitCode === 0)) return owner;
  }
}

/**
 * Moves the focus from the window `owner` to dialogs as soon as `waitForPause` resolves. If another window has the
 * focus by then, the user may be typing there.
 *
 * Repeated until the focus has moved, because xdotool finds no dialog if any other window closes during its search.
 */
export async function focusDialogs(
  pids: readonly number[],
  answer: Promise<unknown>,
  owner: string | undefined,
  waitForPause: () => Promise<void>,
): Promise<void> {
  const isOpen = watch(pids, answer);
  for (let attempt = 0; attempt < MAX_FOCUS_ATTEMPTS; attempt++) {
    await waitForPause();
    const active = await activeWindow();
    if (!active || !isOpen() || (active.id && active.id !== owner)) return;
    await Promise.all(pids.map((pid) => tellWindows(pid, ["windowactivate"])));
    await sleep(WATCH_MS);
  }
}

/** Returns a function that tells whether dialogs are still open. */
function watch(pids: readonly number[], answer: Promise<unknown>): () => boolean {
  let isOpen = pids.length > 0;
  const end = () => (isOpen = false);
  answer.then(end, end);
  return () => isOpen;
}

/**
 * Returns the focused window, or `undefined` if the display can't be queried. Uses a single query: a dialog that
 * appears between two queries would be taken for the window it belongs to.
 */
async function activeWindow(): Promise<{ id?: string; pid: number; name?: string } | undefined> {
  const words = ["getactivewindow", "getwindowgeometry", "--shell", "getwindowpid", "getwindowname"];
  const answer = await runProgram("xdotool", words).catch(() => undefined);
  if (!answer) return;
  const [, id, pid, name] = /^WINDOW=(\d+)\n(?:\w+=.*\n)*(\d+)\n(.*)$/.exec(answer.text) ?? [];
  return { id, pid: Number(pid), name };
}

/** Whether the process has any window, even a hidden one. */
async function hasWindow(pid: number): Promise<boolean> {
  return (await runProgram("xdotool", ["search", "--pid", String(pid)])).exitCode === 0;
}

/** Runs commands of xdotool on the visible windows of a process. Fails if there are none. */
function tellWindows(pid: number, commands: readonly string[]): Promise<ProgramResult> {
  return runProgram("xdotool", ["search", "--all", "--onlyvisible", "--pid", String(pid), "--class", ".", ...commands]);
}
