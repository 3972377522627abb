import { spawnSync } from "node:child_process";

let variables: Record<string, string> | undefined;

/**
 * With these a program knows files by their names. Where the user's locale isn't installed, or is one of an old character set,
 * it would take Russian letters for question marks. Its language stays that of the user.
 */
export function localeVariables(): Record<string, string> {
  return (variables ??= process.platform === "linux" && !writesUnicode() ? unicodeVariables() : {});
}

function writesUnicode(): boolean {
  const { stdout } = spawnSync("locale", ["charmap"], { encoding: "utf8" });
  return !stdout || stdout.trim() === "UTF-8";
}

function unicodeVariables(): Record<string, string> {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  return { LC_ALL: "C.UTF-8", LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG || "" };
}
