/**
 * * Fails when a comment is wider than the code. With --write it breaks the lines of such comments anew, and leaves
 * alone all others.
 */
import { execFileSync } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import { parseSync } from "oxc-parser";

const WIDTH = 120;
/** Words to a tool must stay in one line. */
const FOR_TOOLS = /^\s*(biome-|@ts-|@vitest|\/ <)/;
/** Samples of code are indented, and lists and tags begin anew. */
const BEGINS_ANEW = /^( {2,}|- |\d+\. |@|$)/;
const writes = process.argv.includes("--write");

const files = execFileSync("git", ["ls-files", "-co", "--exclude-standard", "*.ts", "*.tsx", "*.mjs"], {
  encoding: "utf8",
});
const wide = files.split("\n").filter((path) => path && isChanged(path));
if (wide.length && !writes) {
  console.error(`${wide.join("\n")}\n\n${wide.length} files have comments that are wider than the code: npm run fix`);
  process.exit(1);
}

function isChanged(path: string): boolean {
  const source = readFileSync(path, "utf8");
  if (!source.split("\n").some((line) => line.length > WIDTH)) return false;
  let text = source;
  for (const { start, end } of blocksOf(path, source).reverse()) {
    const indent = source.slice(source.lastIndexOf("\n", start - 1) + 1, start);
    text = text.slice(0, start) + reflow(source.slice(start, end), indent) + text.slice(end);
  }
  if (text !== source && writes) writeFileSync(path, text);
  return text !== source;
}

/** The comments that have their lines for themselves. Those in lines that follow each other are one. */
function blocksOf(path: string, source: string): { start: number; end: number }[] {
  const blocks: { start: number; end: number; isLine: boolean }[] = [];
  for (const { type, start, end } of parseSync(path, source).comments) {
    const isAlone = /(^|\n)[ \t]*$/.test(source.slice(0, start).slice(-200)) && /^[ \t]*(\n|$)/.test(source.slice(end));
    if (!isAlone) continue;
    const before = blocks.at(-1);
    const isLine = type === "Line";
    if (isLine && before?.isLine && /^\n[ \t]*$/.test(source.slice(before.end, start))) before.end = end;
    else blocks.push({ start, end, isLine });
  }
  return blocks;
}

/** Breaks those paragraphs anew that have too wide a line. */
function reflow(comment: string, indent: string): string {
  const lines = comment.split("\n");
  if (lines.every((line, index) => (index ? line : indent + line).length <= WIDTH)) return comment;
  if (comment.startsWith("//")) {
    return wrap(
      lines.map((line) => line.trimStart().slice(2).replace(/^ /, "")),
      `${indent}// `,
    ).trimStart();
  }
  const [, opening, inside] = /^(\/\*\*?)\s*([\s\S]*?)\s*\*\/$/.exec(comment)!;
  const texts = inside!.split("\n").map((line) => line.replace(/^\s*\* ?/, ""));
  return `${opening}\n${wrap(texts, `${indent} * `)}\n${indent} */`;
}

function wrap(texts: readonly string[], prefix: string): string {
  const paragraphs: string[][] = [];
  for (const text of texts) {
    if (!paragraphs.length || BEGINS_ANEW.test(text) || !paragraphs.at(-1)!.at(-1)) paragraphs.push([text]);
    else paragraphs.at(-1)!.push(text);
  }
  return paragraphs
    .flatMap((lines) => {
      const isFine = lines.every((line) => prefix.length + line.length <= WIDTH);
      return isFine || FOR_TOOLS.test(lines[0]!) || lines[0]!.startsWith("  ")
        ? lines
        : fill(lines, WIDTH - prefix.length);
    })
    .map((line) => (prefix + line).trimEnd())
    .join("\n");
}

function fill(lines: readonly string[], width: number): string[] {
  const hanging = /^(- |\d+\. )/.exec(lines[0]!)?.[0].replace(/./g, " ") ?? "";
  const filled: string[] = [];
  for (const word of lines.join(" ").split(/ +/)) {
    const last = filled.at(-1);
    if (last !== undefined && last.length + 1 + word.length <= width) filled[filled.length - 1] = `${last} ${word}`;
    else filled.push(filled.length ? hanging + word : word);
  }
  return filled;
}
