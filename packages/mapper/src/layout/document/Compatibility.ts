import type { DocumentNode } from "@zorvy/zizove";

/** What files without a word about it were written for. */
const OLDEST_MODE = 12;

/** The rules of layout that a file's settings choose, mostly because the program that wrote it had them. */
export interface Compatibility {
  /** The generation of those rules: 15 in new files, 14 or less in older ones. */
  readonly mode: number;
  /** Whether the spaces of two paragraphs add up; otherwise the larger one counts. */
  readonly addsSpaces: boolean;
  /** Whether a line in a justified paragraph is widened in front of a line break, too. */
  readonly justifiesBeforeBreak: boolean;
  /** Whether the mark behind a page break goes to the next page. */
  readonly movesMarkBehindBreak: boolean;
  /** Whether even pages swap their left and right margins. */
  readonly mirrorsMargins: boolean;
  readonly hasGutterAtTop: boolean;
}

export function readCompatibility({ settings }: DocumentNode): Compatibility {
  const { compat = {}, mirrorMargins, gutterAtTop } = settings.unsupported ?? {};
  const named: { name?: string; val?: string }[] = compat.children ?? [];
  return {
    mode: Number(named.find(({ name }) => name === "compatibilityMode")?.val) || OLDEST_MODE,
    addsSpaces: isOn(compat.doNotUseHTMLParagraphAutoSpacing),
    justifiesBeforeBreak: !isOn(compat.doNotExpandShiftReturn),
    movesMarkBehindBreak: isOn(compat.splitPgBreakAndParaMark),
    mirrorsMargins: isOn(mirrorMargins),
    hasGutterAtTop: isOn(gutterAtTop),
  };
}

function isOn(element: { val?: boolean } | undefined): boolean {
  return element !== undefined && element.val !== false;
}
