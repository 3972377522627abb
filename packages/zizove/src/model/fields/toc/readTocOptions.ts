import type { EvaluationScope } from "../EvaluationScope.ts";
import { createSwitchDiagnostic, type FieldDiagnosticCode } from "../FieldDiagnostic.ts";
import { FieldNotEvaluatedError } from "../FieldNotEvaluatedError.ts";
import type { FieldNode, SwitchNode } from "../FieldSyntax.ts";
import { isCachedFormatting, isGeneralFormat } from "../formatting/applySwitch.ts";

/** The first and last of consecutive heading levels, from 1 to 9. */
export type LevelRange = readonly [from: number, to: number];

/** The options of a table of contents. */
export interface TocOptions {
  readonly headingLevels: LevelRange;
  /** The levels for paragraphs with certain styles, by the names of the styles in lowercase. */
  readonly styleLevels: ReadonlyMap<string, number>;
  /** Whether to list paragraphs with heading styles, and those with an outline level. */
  readonly useHeadingStyles: boolean;
  readonly useOutlineLevel: boolean;
  /** Whether entries are links to their headings. */
  readonly hyperlink: boolean;
  /** The levels whose entries have no page number. */
  readonly excludedPageLevels: LevelRange | undefined;
  /** The separator before the page number. `undefined` for a tab. */
  readonly pageSeparator: string | undefined;
  readonly preserveTabs: boolean;
  readonly preserveLineBreaks: boolean;
}

const isOn = (text: string | undefined): true | undefined => (text === undefined ? true : undefined);

/** Parses the argument of each switch. Returns `undefined` if it is invalid. */
const readers = {
  o: parseLevelRange,
  t: readStyleLevels,
  n: parseLevelRange,
  p: (text: string | undefined) => (text && /^[^\r\n\u0085\u2028\u2029\f]$/u.test(text) ? text : undefined),
  w: isOn,
  x: isOn,
  u: isOn,
  h: isOn,
  /** Only relevant for the web view of other programs. */
  z: isOn,
};

type Letter = keyof typeof readers;
type Read = { [Code in Letter]?: NonNullable<ReturnType<(typeof readers)[Code]>> };

const messages: { readonly [Code in FieldDiagnosticCode]?: string } = {
  unsupportedSwitch: "Unsupported TOC switch",
  missingSwitchArgument: "TOC switch requires an argument",
  unexpectedSwitchArgument: "TOC switch does not accept an argument",
  invalidSwitchArgument: "Invalid TOC switch argument",
  unsupportedFormattingArgument: "TOC formatting argument is not supported in this evaluation mode",
};

/** Reads the switches of a TOC field. Throws a `FieldNotEvaluatedError` for an unsupported or invalid switch. */
export function readTocOptions({ switches }: FieldNode, scope: EvaluationScope): TocOptions {
  const read: Record<string, unknown> = {};
  for (const node of switches) {
    const code = node.code.toLowerCase();
    const text = node.argument?.text;
    if (code === "*" && scope.options?.preserveCachedFormatting && isCachedFormatting(text)) {
      scope.reportDiagnostic(createSwitchDiagnostic("cachedResultFormatting", "warning", node, "TOC"));
      continue;
    }
    const value = isLetter(code) ? readers[code](text) : undefined;
    if (value === undefined) throw refuse(node, scope);
    if (code === "z")
      scope.reportDiagnostic(createSwitchDiagnostic("presentationSwitchIgnored", "warning", node, "TOC"));
    // If a switch occurs several times, the first one applies.
    read[code] ??= value;
  }
  const { o, t, n, p, w, x, u, h }: Read = read;
  return {
    headingLevels: o ?? [1, 9],
    styleLevels: t ?? new Map(),
    useHeadingStyles: o !== undefined || !(u || t?.size),
    useOutlineLevel: u === true,
    hyperlink: h === true,
    excludedPageLevels: n,
    pageSeparator: p,
    preserveTabs: w === true,
    preserveLineBreaks: x === true,
  };
}

function isLetter(code: string): code is Letter {
  return Object.hasOwn(readers, code);
}

/** Parses levels such as "1-3". Without an argument, returns all levels. */
export function parseLevelRange(text = "1-9"): LevelRange | undefined {
  const levels = /^([1-9])-([1-9])$/.exec(text);
  return levels && levels[1]! <= levels[2]! ? [Number(levels[1]), Number(levels[2])] : undefined;
}

/** Parses a list such as "Chapter,1,Section,2". */
function readStyleLevels(text: string | undefined): Map<string, number> | undefined {
  const items = text?.replace(/[,;]\s*$/, "").split(/[,;]/) ?? [];
  if (!items.length || items.length % 2) return undefined;
  const levels = new Map<string, number>();
  for (let index = 0; index < items.length; index += 2) {
    const name = items[index]!.trim().toLowerCase();
    const level = items[index + 1]!.trim();
    if (!name || !/^[1-9]$/.test(level)) return undefined;
    levels.set(name, Number(level));
  }
  return levels;
}

function refuse(node: SwitchNode, { reportDiagnostic }: EvaluationScope): FieldNotEvaluatedError {
  const code = failureOf(node.code.toLowerCase(), node.argument?.text);
  reportDiagnostic(createSwitchDiagnostic(code, "error", node, "TOC"));
  const additional = { code: node.code, argument: node.argument?.text, position: node.start };
  return new FieldNotEvaluatedError(code, messages[code]!, { additional });
}

function failureOf(code: string, argument: string | undefined): FieldDiagnosticCode {
  if (code !== "*" && !isLetter(code)) return "unsupportedSwitch";
  if (argument === undefined) return "missingSwitchArgument";
  if (code === "*") return isGeneralFormat(argument) ? "unsupportedFormattingArgument" : "invalidSwitchArgument";
  return readers[code as Letter] === isOn ? "unexpectedSwitchArgument" : "invalidSwitchArgument";
}
