import type { DocumentNode } from "@zorvy/zizove";

/** The compatibility mode of files that don't specify one. */
const OLDEST_MODE = 12;

/** The layout rules that a file selects, usually to match the program that wrote it. */
export interface CompatibilityRules {
  /** The version of the layout rules: 15 in new files, 14 or less in older ones. */
  readonly mode: number;
  /** Whether the spacing between two paragraphs is the sum of both values. Otherwise it is the larger one. */
  readonly addsSpaces: boolean;
  /** The automatic spacing above and below a paragraph in pixels: 14 points, or 5 if the file asks for a fixed one. */
  readonly automaticSpace: number;
  /** Whether lines before a line break are justified, too. */
  readonly justifiesBeforeBreak: boolean;
  /** Whether the paragraph mark after a page break moves to the next page. */
  readonly movesMarkAfterBreak: boolean;
  /** Whether even pages swap their left and right margins. */
  readonly mirrorsMargins: boolean;
  readonly hasGutterAtTop: boolean;
}

export function readCompatibilityRules({ settings }: DocumentNode): CompatibilityRules {
  const { compat = {}, mirrorMargins, gutterAtTop } = settings.unsupported ?? {};
  const named: { name?: string; val?: string }[] = compat.children ?? [];
  const hasFixedSpacing = isOn(compat.doNotUseHTMLParagraphAutoSpacing);
  return {
    mode: Number(named.find(({ name }) => name === "compatibilityMode")?.val) || OLDEST_MODE,
    addsSpaces: hasFixedSpacing,
    automaticSpace: ((hasFixedSpacing ? 5 : 14) * 4) / 3,
    justifiesBeforeBreak: !isOn(compat.doNotExpandShiftReturn),
    movesMarkAfterBreak: isOn(compat.splitPgBreakAndParaMark),
    mirrorsMargins: isOn(mirrorMargins),
    hasGutterAtTop: isOn(gutterAtTop),
  };
}

function isOn(element: { val?: boolean } | undefined): boolean {
  return element !== undefined && element.val !== false;
}
