/**
 * Fails if any comment is wider than the code. With `--write`, wraps these comments again and leaves all others alone.
 */
import { execFileSync } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import { parseSync } from "oxc-parser";
import { COMMENT_WIDTH, wrapComment } from "./wrapComment.ts";

const writes = process.argv.includes("--write");

/**
 * Lists tracked files and also new ones that git doesn't ignore, so a file is checked before it is
 * added.
 */
const files = execFileSync("git", ["ls-files", "-co", "--exclude-standard", "*.ts", "*.tsx", "*.mjs"], {
  encoding: "utf8",
});
/**
 * With `--write`, this filter also rewrites the files. The output of git ends with a line break,
 * which leaves an empty last entry to skip.
 */
const wide = files.split("\n").filter((path) => path && isChanged(path));
if (wide.length && !writes) {
  console.error(`${wide.join("\n")}\n\n${wide.length} files have comments that are wider than the code: npm run fix`);
  process.exit(1);
}

function isChanged(path: string): boolean {
  const source = readFileSync(path, "utf8");
  // Spares a file without long lines the parsing. The long line may be code, so the comparison at
  // the end decides.
  if (!source.split("\n").some((line) => line.length > COMMENT_WIDTH)) return false;
  let text = source;
  // Goes from the last comment to the first, because the positions belong to `source`, and a
  // replacement in `text` shifts what follows it.
  for (const { start, end } of blocksOf(path, source).reverse()) {
    const indent = source.slice(source.lastIndexOf("\n", start - 1) + 1, start);
    text = text.slice(0, start) + wrapComment(source.slice(start, end), indent) + text.slice(end);
  }
  if (text !== source && writes) writeFileSync(path, text);
  return text !== source;
}

/** Returns the comments without code on the same line. Consecutive line comments are one. */
function blocksOf(path: string, source: string): { start: number; end: number }[] {
  const blocks: { start: number; end: number; isLine: boolean }[] = [];
  for (const { type, start, end } of parseSync(path, source).comments) {
    const isAlone = /(^|\n)[ \t]*$/.test(source.slice(0, start).slice(-200)) && /^[ \t]*(\n|$)/.test(source.slice(end));
    if (!isAlone) continue;
    const before = blocks.at(-1);
    const isLine = type === "Line";
    // Exactly one line break may separate the two, so an empty line starts a new block.
    if (isLine && before?.isLine && /^\n[ \t]*$/.test(source.slice(before.end, start))) before.end = end;
    else blocks.push({ start, end, isLine });
  }
  return blocks;
}
