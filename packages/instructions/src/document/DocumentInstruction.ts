import type { DocumentPath, Placeholder } from "./DocumentFile.ts";

/** The placeholder's content for the piece that begins at `s`. */
export type PlaceholderData = Placeholder["content"] & { readonly s: DocumentPath };

/**
 * The pieces of a section that have changed, as users see them who may read it ("open") and as all other users do
 * ("closed").
 */
export interface PlaceholderUpdate {
  readonly iO: readonly PlaceholderData[];
  readonly iC: readonly PlaceholderData[];
}

/** One change of a text: `length` characters at `p` give way to `text`. */
export interface TextChange {
  readonly p: number;
  readonly length: number;
  readonly text: string;
}

/**
 * One change of a `DocumentFile`. One that changes secured content names the section and brings its new placeholder.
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
