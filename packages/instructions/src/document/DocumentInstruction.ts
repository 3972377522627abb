import type { DocumentPath, Placeholder } from "./DocumentFile.ts";

/** The content of the placeholder for the piece that begins at `s`. */
export type PlaceholderData = Placeholder["content"] & { readonly s: DocumentPath };

/** The changed pieces of a section: as seen by users who can read it ("open") and by all others ("closed"). */
export interface PlaceholderUpdate {
  readonly iO: readonly PlaceholderData[];
  readonly iC: readonly PlaceholderData[];
}

/** A change of a string: replaces `length` characters at `p` with `text`. */
export interface TextChange {
  readonly p: number;
  readonly length: number;
  readonly text: string;
}

/**
 * A change of a `DocumentFile`. If it affects secured content, it contains the ids of the section and its new
 * placeholders.
 */
export type DocumentInstruction = {
  readonly path: DocumentPath;
  readonly sIds?: readonly string[];
  readonly uPh?: PlaceholderUpdate;
} & (
  | { readonly t: "ue"; readonly prop: string; readonly v?: unknown; readonly merge?: boolean }
  | { readonly t: "ie"; readonly content: unknown; readonly sectionId?: string }
  | { readonly t: "de" | "me" | "rss" | "spe" }
  | { readonly t: "une"; readonly childrenCount?: number }
  | { readonly t: "spt"; readonly p: number }
  | { readonly t: "unt"; readonly oldTextLength?: number }
  | { readonly t: "is"; readonly p: number; readonly text: string }
  | { readonly t: "ds"; readonly p: number; readonly length: number }
  | { readonly t: "delta"; readonly changes: readonly TextChange[] }
);

export type InstructionOf<Kind> = DocumentInstruction & { readonly t: Kind };
