import { setTimeout as sleep } from "node:timers/promises";
import { getLocale } from "@zorvy/i18n";
import { lacksGraphicsCard } from "../system/lacksGraphicsCard.ts";
import { type ProgramAnswer, runProgram } from "../system/runProgram.ts";

const WATCH_MS = 300;

/** The processes of the dialogs that are open. */
const running = new Set<number>();

/** Runs a program that shows a dialog on a Linux desktop. */
export async function runDialog(
  command: string,
  words: readonly string[],
  signal?: AbortSignal,
): Promise<ProgramAnswer> {
  // Under a locale of ASCII, or one that isn't installed, zenity would refuse Russian words as if the user had cancelled.
  // Dialogs for files have words of their own, which shall be in the application's language, too.
  const environment: Record<string, string> = { CHARSET: "UTF-8", LANGUAGE: getLocale() };
  // GTK 4 would look for a card all the same, and paint black windows where there is none.
  if (lacksGraphicsCard()) environment.GSK_RENDERER = "cairo";
  const answer = runProgram(command, words, environment, undefined, signal);
  const { pid } = answer;
  if (pid) running.add(pid);
  return answer.finally(() => pid && running.delete(pid));
}

/** Lets `ask` open a dialog, which `dismiss` ends as if the user had closed it. */
export function noteDialogs<Answer>(ask: () => Promise<Answer>): { answer: Promise<Answer>; dismiss: () => void } {
  const others = new Set(running);
  const answer = ask();
  const opened = [...running].filter((pid) => !others.has(pid));
  return {
    answer,
    dismiss() {
      for (const pid of opened) if (running.has(pid)) process.kill(pid);
    },
  };
}

/**
 * The desktop doesn't know which window such a dialog belongs to, and lets that cover it: the window would just seem to hang.
 * A page that ignores input isn't told of the focus either, so the display is asked, where xdotool can do that.
 */
export async function keepDialogsBefore(title: string, answer: Promise<unknown>): Promise<void> {
  let isOpen = running.size > 0;
  const end = () => (isOpen = false);
  answer.then(end, end);
  let owner: string | undefined;
  while (isOpen) {
    const words = ["getactivewindow", "getwindowname", "getwindowpid", "getactivewindow"];
    const active = await runProgram("xdotool", words).catch(() => undefined);
    if (!active) return;
    const [name, pid, id] = active.text.split("\n");
    // Boxes have the title of their window, and so may another window.
    if (name === title && !running.has(Number(pid))) owner ??= id;
    if (owner && id === owner) await Promise.allSettled([...running].map(raise));
    await sleep(WATCH_MS);
  }
}

function raise(pid: number): Promise<unknown> {
  return runProgram("xdotool", [
    "search",
    "--all",
    "--onlyvisible",
    "--pid",
    String(pid),
    "--class",
    ".",
    "windowactivate",
  ]);
}
