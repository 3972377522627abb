import type { ShownDiagnostic } from "./describeDiagnostics.ts";

export interface InstructionSegment {
  readonly text: string;
  readonly offset: number;
  /** Whether this marks a position between two characters, and its text isn't part of the instruction. */
  readonly isCaret: boolean;
  readonly diagnostics: readonly ShownDiagnostic[];
}

/** Splits an instruction where its diagnostics start and end. Diagnostics of length 0 become a caret. */
export function segmentInstruction(text: string, diagnostics: readonly ShownDiagnostic[]): InstructionSegment[] {
  const ends = diagnostics.flatMap(({ range }) => (range ? [range.start, range.end] : []));
  const offsets = [...new Set([0, text.length, ...ends])].sort((first, second) => first - second);
  return offsets.flatMap((offset, index) => {
    const open = diagnostics.filter(({ range }) => range && range.start <= offset && offset < range.end);
    const carets = diagnostics.filter(({ range }) => range?.start === offset && range.end === offset);
    const next = offsets[index + 1];
    return [
      ...(carets.length ? [{ text: "▏", offset, isCaret: true, diagnostics: [...open, ...carets] }] : []),
      ...(next === undefined ? [] : [{ text: text.slice(offset, next), offset, isCaret: false, diagnostics: open }]),
    ];
  });
}
